/*
 * Registers a printer through the admin API and checks the reply field by field before returning
 * it as a record. A fault in a required field rejects the call with a message that names the
 * field.
 */
import * as read from "#src/lib/readers.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { FIELD_NAMING_REPLY_MESSAGES, readAdminApi } from "#src/store/api/adminReplies.ts";
import { DEFAULT_PRINTER_COLUMNS, DEFAULT_PRINTER_PAPER_WIDTH_MM } from "#src/store/rules/paperProfiles.ts";
import type { PrinterFormValues } from "../rules/printers/printerForm.ts";
import { readPrinterConnection } from "../rules/printers/printerRules.ts";

/**
 * The order of the fields decides which fault is reported when there are several, so `station` has
 * to stay first. Identity, name and address must be non-empty. The others fall back: without them
 * a printer has no preparation area, a "lan" connection and the default paper width and columns.
 */
const adminPrinter = read.record({
  station: read.oneOf(["kitchen", "bar", "cashier"]),
  id: read.nonEmptyText,
  organizationId: read.nonEmptyText,
  branchId: read.nonEmptyText,
  name: read.nonEmptyText,
  address: read.nonEmptyText,
  preparationAreaId: read.textOrNull,
  connection: read.map(read.textOrNull, readPrinterConnection),
  paperWidthMm: read.numberOr<number>(DEFAULT_PRINTER_PAPER_WIDTH_MM),
  charsPerLine: read.numberOr<number>(DEFAULT_PRINTER_COLUMNS),
});

export type AdminPrinterRecord = read.Result<typeof adminPrinter>;

/** Not idempotent: every call that reaches the server registers one more printer. */
export function createAdminPrinter(
  input: PrinterFormValues,
  options?: AdminApiOptions,
): Promise<AdminPrinterRecord> {
  // The caller's options are spread first, so they cannot replace the path, the method or the
  // body.
  return readAdminApi(
    adminPrinter,
    {
      ...options,
      path: "/v1/admin/hardware/printers",
      method: "POST",
      body: input,
      lookFirst: "las impresoras después de volver a entrar con tu PIN",
    },
    FIELD_NAMING_REPLY_MESSAGES,
  );
}
