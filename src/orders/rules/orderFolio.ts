/** The name staff give an order: "007", or the end of its id when it has no folio. */
export function formatOrderFolio(folio: number | null | undefined, orderId: string): string {
  if (typeof folio === "number" && Number.isFinite(folio) && folio > 0) {
    return String(Math.floor(folio)).padStart(3, "0");
  }
  return orderId.slice(-4).toUpperCase();
}

export function nextOrderFolio(largest: number | null | undefined): number {
  const used = typeof largest === "number" && Number.isFinite(largest) ? Math.floor(largest) : 0;
  return Math.max(0, used) + 1;
}

/** The end of the order's id: the one number that it has on every device, since each counts its own folios. */
export function billNumber(orderId: string): string {
  return `#${orderId.slice(-4).toUpperCase()}`;
}
