/*
 * Shows the QR links of a branch as CSV text, with their number and file name, and offers to copy
 * or share them. The batch arrives finished from `useQrCodes`; nothing is requested here.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { MetricTile } from "#src/ui/display/Figures.tsx";
import { Grid } from "#src/ui/layout/Stack.tsx";
import { formatQrCsvFilename } from "../../../rules/adminTableRules.ts";
import styles from "../tables.module.css";
import { QrSheet } from "./QrSheet.tsx";
import { shareAdminTableQrCsv } from "./tableQrShare.ts";
import type { BranchQr } from "./useQrCodes.ts";
import { useShareNotice } from "./useShareNotice.ts";

export function BranchQrSheet({ branchName, batch, onClose, ...opened }: BranchQr & { onClose(): void }) {
  const { csv, links } = batch;
  // `shareAdminTableQrCsv` builds its name with the same function, so the name on screen matches
  // the shared file.
  const fileName = formatQrCsvFilename(branchName);
  // `opened.notice` is just the starting line; the `notice` returned here replaces it after a copy
  // or a share.
  const { notice, copy, share, sharing } = useShareNotice(opened.notice);
  const copyCsv = () => copy(csv, `${fileName} copiado al portapapeles.`);
  const shareCsv = () =>
    share(() => shareAdminTableQrCsv({ branchName, csv }), "No se pudo compartir el CSV");

  const actions = (
    <>
      <Button variant="secondary" icon="copy" label="Copiar CSV" onPress={copyCsv} />
      <Button icon="download" label="Compartir CSV" busy={sharing} onPress={shareCsv} />
    </>
  );
  // The fallback text is for display; copying and sharing use `csv` itself.
  return (
    <QrSheet title="QR de mesas" subtitle={branchName} notice={notice} actions={actions} onClose={onClose}>
      <Grid columns="1fr 3fr">
        <MetricTile label="Links" value={links.length} />
        <MetricTile label="Archivo" value={fileName} />
      </Grid>
      <pre className={styles.csv}>{csv || "Sin links generados."}</pre>
    </QrSheet>
  );
}
