interface TableQr {
  /** The address of the public menu, ending in `/menu`. */
  publicMenuBaseUrl: string;
  organizationId: string;
  branchId: string;
  tableId: string;
  code: string;
}

/** What a table's QR code opens: the public menu of that table. */
export function buildTableQrPayload(qr: TableQr): { code: string; url: string } {
  const code = qr.code.trim();
  const base = qr.publicMenuBaseUrl.replace(/\/+$/, "");
  const path = [qr.organizationId, qr.branchId, qr.tableId].map(encodeComponent).join("/");
  return { code, url: `${base}/${path}?code=${encodeComponent(code)}` };
}

/** Half an emoji would make `encodeURIComponent` throw. */
function encodeComponent(text: string): string {
  return encodeURIComponent(text.toWellFormed());
}
