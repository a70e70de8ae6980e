import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { type AdminPrinterRecord, createAdminPrinter } from "../../../api/adminPrinterClient.ts";
import { createPrinter } from "../../../data/printerAdmin.ts";
import { printerFormToInput } from "../../../rules/printers/newPrinterForm.ts";
import type { PrinterFormValues } from "../../../rules/printers/printerForm.ts";

/**
 * Gives the save of one sheet: on the server, which assigns the id, and then on this device. The server
 * cannot tell a repeat and no screen deletes a printer, so values that it has accepted are not sent again.
 */
export function createPrinterRegistration(api: AdminApiOptions) {
  const accepted = new Map<string, AdminPrinterRecord>();

  return async (form: PrinterFormValues, authorizedByUserId: string): Promise<void> => {
    const input = printerFormToInput(form);
    const request = JSON.stringify(input);
    const record = accepted.get(request) ?? (await createAdminPrinter(input, api));
    accepted.set(request, record);

    const { id, station, preparationAreaId } = record;
    await createPrinter(await getLocalDatabase(), {
      ...form,
      id,
      station,
      preparationAreaId,
      authorizedByUserId,
    });
  };
}
