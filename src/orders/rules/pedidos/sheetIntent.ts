export type RouteParamValue = string | readonly string[] | null | undefined;

/**
 * A sheet intent is the route parameter with which a screen asks the orders tab to open a sheet.
 * Its value means nothing; the sheet opens whenever it changes.
 */
export function normalizeSheetIntent(value: RouteParamValue): string | null {
  const intent = typeof value === "string" ? value : value?.[0];
  return intent?.trim() ? intent : null;
}
