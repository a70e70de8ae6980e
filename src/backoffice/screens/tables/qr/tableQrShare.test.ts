/*
 * Checks what both share functions offer, using a fake share sheet that records each offer.
 */
import { expect, test } from "vitest";
import { shareAdminTableQrCsv, shareAdminTableQrImage } from "./tableQrShare.ts";

test("without a host, files go to the share sheet as they are, or fail when there is none", async () => {
  const offers: ShareData[] = [];
  const sharing = { canShare: () => true, share: async (offer: ShareData = {}) => void offers.push(offer) };
  const csv = { branchName: "Sucursal Centro", csv: "zona" };
  const image = { branchName: "Terraza Ñandú #2", tableNumber: "A-1", base64: "iVA=" };

  expect(await shareAdminTableQrCsv({ ...csv, sharing })).toBe("shared");
  await shareAdminTableQrImage({ ...image, sharing });
  // Neither value leaves anything usable for a file name, so fallback words take their place,
  // while the title keeps the raw "##".
  await shareAdminTableQrImage({ ...image, branchName: "", tableNumber: "##", sharing });

  // Sizes are in bytes: "zona" has 4, so no byte order mark was added, and "iVA=" decodes to 2.
  expect(offers.map(({ title, files }) => [title, files?.[0]?.name, files?.[0]?.size])).toEqual([
    ["QR de mesas - Sucursal Centro", "qr-mesas-sucursal-centro.csv", 4],
    ["QR mesa A-1", "qr-terraza-nandu-2-mesa-a-1.png", 2],
    ["QR mesa ##", "qr-sucursal-mesa-mesa.png", 2],
  ]);
  await expect(shareAdminTableQrCsv({ ...csv, sharing: {} })).rejects.toThrow(
    "no permite compartir archivos",
  );
});
