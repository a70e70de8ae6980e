/*
 * Prepares the values of a new printer's form and cleans them for sending. `newPrinterForm` and a
 * change of branch can share `placeInBranch`, which keeps area and station in step.
 * `printerFormToInput` comes last and removes what the chosen station doesn't need. Each function
 * returns new values and leaves its arguments alone.
 */
import { isBlank } from "#src/lib/formValidation.ts";
import { singleSpaced } from "#src/lib/text.ts";
import { DEFAULT_PRINTER_COLUMNS, DEFAULT_PRINTER_PAPER_WIDTH_MM } from "#src/store/rules/paperProfiles.ts";
import type { WorkspacePreparationArea } from "#src/store/rules/workspace.ts";
import type { PrinterFormValues } from "./printerForm.ts";
import { normalizePrinterAddress, type PrinterStation } from "./printerRules.ts";

type Areas = readonly WorkspacePreparationArea[];

/**
 * The order of `areas` is kept and `sortOrder` isn't read, so the caller's order decides which
 * area comes first.
 */
export function activeAreasOf(areas: Areas, branchId: string): WorkspacePreparationArea[] {
  return areas.filter((area) => area.active && area.branchId === branchId);
}

/**
 * "kitchen" is only the fallback station: if the first active area is a bar, the form starts as a
 * bar printer.
 */
export function newPrinterForm(areas: Areas, branchId: string, hasDesktop: boolean): PrinterFormValues {
  return {
    ...placeInBranch(areas, branchId, "kitchen"),
    name: "",
    connection: hasDesktop ? "lan" : "bluetooth",
    address: "",
    paperWidthMm: DEFAULT_PRINTER_PAPER_WIDTH_MM,
    charsPerLine: DEFAULT_PRINTER_COLUMNS,
  };
}

/** The branch's first area comes with its own station: a bar's tickets go to `bar` printers only. */
export function placeInBranch(areas: Areas, branchId: string, station: PrinterStation) {
  const [area] = activeAreasOf(areas, branchId);
  // The cashier gets the area's id as well, but keeps its own station; `printerFormToInput` drops
  // the id later.
  return {
    branchId,
    preparationAreaId: area?.id ?? null,
    station: station === "cashier" ? station : (area?.station ?? station),
  };
}

/** What picking a found printer changes. A name that was typed is kept. */
export function pickedPrinterChanges(
  form: PrinterFormValues,
  address: string,
  suggestedName?: string,
): Partial<PrinterFormValues> {
  return suggestedName && isBlank(form.name) ? { address, name: suggestedName } : { address };
}

/**
 * The area is taken out first and put back only if it applies. Spreading a falsy value adds
 * nothing, so the key is then absent rather than null.
 */
export function printerFormToInput({ preparationAreaId, ...form }: PrinterFormValues): PrinterFormValues {
  return {
    ...form,
    name: singleSpaced(form.name),
    address: normalizePrinterAddress(form),
    ...(form.station !== "cashier" && preparationAreaId && { preparationAreaId }),
  };
}
