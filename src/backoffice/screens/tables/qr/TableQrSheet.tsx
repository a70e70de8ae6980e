/*
 * Shows the QR code of one table and offers its image for sharing and its link for copying. The
 * picture is drawn on the device from `url`, and the same Base64 string feeds both the preview and
 * the shared file.
 */
import { useMemo } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import styles from "../tables.module.css";
import { drawQrPng } from "./drawQrPng.ts";
import { QrSheet } from "./QrSheet.tsx";
import { shareAdminTableQrImage } from "./tableQrShare.ts";
import type { TableQr } from "./useQrCodes.ts";
import { useShareNotice } from "./useShareNotice.ts";

export function TableQrSheet({ table, branchName, url, onClose }: TableQr & { onClose(): void }) {
  // Each change of the notice or busy state renders again; the memo avoids encoding and painting
  // the code anew while the link is the same.
  const base64 = useMemo(() => drawQrPng(url), [url]);
  const { notice, copy, share, sharing } = useShareNotice();
  const shareImage = () =>
    share(() => shareAdminTableQrImage({ branchName, tableNumber: table.number, base64 }));
  const copyLink = () => copy(url, "Liga copiada al portapapeles.");

  const actions = (
    <>
      <Button icon="download" label="Compartir imagen" busy={sharing} onPress={shareImage} />
      <Button variant="secondary" icon="copy" label="Copiar liga" onPress={copyLink} />
    </>
  );
  // `branchName` is empty when the branch was not found. Filtering drops it along with its
  // separator, so "" and "Terraza" give "Terraza".
  return (
    <QrSheet
      title={`Mesa ${table.number}`}
      subtitle={[branchName, table.roomName].filter(Boolean).join(" · ")}
      notice={notice}
      actions={actions}
      onClose={onClose}
    >
      <div className={styles.qrCard}>
        <img alt={`Código QR de la mesa ${table.number}`} src={`data:image/png;base64,${base64}`} />
      </div>
      <Muted align="center">Escanealo para abrir la carta de esta mesa. Imprimelo y pegalo en la mesa.</Muted>
    </QrSheet>
  );
}
