/*
 * Lets a person try out raw printing, the Bluetooth listing and the save dialog, and reports each
 * outcome in a message box. The boxes all pass through `show`, which ties them to the host's
 * window and gives back the index of the pressed button. Only the printer choice uses that index;
 * the notices ignore it.
 */
import { type Host, requireWindow } from "../app/host.ts";
import { messageOf } from "../errors.ts";
import { saveFile } from "../files/saveFile.ts";
import { listBluetoothPrinters } from "../printing/bluetooth.ts";
import { buildTestTicket } from "../printing/testTicket.ts";
import { listPrinters, printRaw } from "../printing/windowsQueue.ts";
import type { MessageBox } from "../shell/dialogs.ts";
import { parseSaveFileInput } from "../validation/files.ts";

const MAX_PRINTER_BUTTONS = 12;

export async function printTestTicket(host: Host): Promise<void> {
  const printers = await listPrinters(requireWindow(host));
  if (printers.length === 0) return inform(host, "No hay impresoras instaladas en Windows.");

  const name = await choosePrinter(
    host,
    printers.map((printer) => printer.name),
  );
  // Undefined means the person cancelled, so nothing is printed and no further box appears.
  if (name === undefined) return;
  try {
    await printRaw(host.printPrograms, name, buildTestTicket().toString("base64"));
    await inform(host, `Ticket enviado a "${name}".`);
  } catch (error) {
    await reportFailure(host, `No se pudo imprimir en "${name}".`, error);
  }
}

/**
 * The dialog answers with a button index that is also an index into `shown`. With 3 printers, 0 to
 * 2 are names and 3 is "Cancelar", for which `shown[3]` is undefined. With 20 printers, 12 are
 * shown, "Cancelar" has index 12, and the detail tells of the limit.
 */
async function choosePrinter(host: Host, names: string[]): Promise<string | undefined> {
  const shown = names.slice(0, MAX_PRINTER_BUTTONS);
  const choice = await show(host, {
    type: "question",
    title: "Imprimir ticket de prueba",
    message: "Elige la impresora para el ticket de prueba ESC/POS (RAW).",
    ...(names.length > shown.length && {
      detail: `Se muestran las primeras ${shown.length} de ${names.length}.`,
    }),
    buttons: [...shown, "Cancelar"],
    defaultId: shown.length,
    cancelId: shown.length,
  });
  return shown[choice];
}

export async function logBluetoothPrinters(host: Host): Promise<void> {
  try {
    const printers = await listBluetoothPrinters(host.printPrograms);
    console.log(`[tolmar] impresoras Bluetooth (${printers.length}): ${JSON.stringify(printers)}`);
    // With no printers the joined text is empty, so the detail falls back to the sentence below.
    const lines = printers.map(({ name, mac, port }) => `${name}  ${mac}  ${port}`);
    await show(host, {
      type: "info",
      message: `Puertos Bluetooth (SPP) salientes: ${printers.length}`,
      detail: lines.join("\n") || "No hay dispositivos emparejados con puerto COM saliente.",
    });
  } catch (error) {
    console.error("[tolmar] no se pudo listar Bluetooth:", error);
    await reportFailure(host, "No se pudo listar Bluetooth.", error);
  }
}

export async function testSaveAs(host: Host): Promise<void> {
  try {
    // The sample goes through the input parser first, so this tries the validation as well as the
    // dialog, and a rejected input ends in the same catch.
    const input = parseSaveFileInput({
      suggestedName: "prueba-tolmar.txt",
      mimeType: "text/plain",
      base64: Buffer.from("Prueba de Guardar como de Tolmar Escritorio").toString("base64"),
    });
    const result = await saveFile(host.shell, requireWindow(host), input);
    // A cancelled dialog comes back as a result and not as an error.
    await inform(host, result.saved ? `Guardado en ${result.path}` : "Guardado cancelado.");
  } catch (error) {
    await reportFailure(host, "No se pudo guardar.", error);
  }
}

async function inform(host: Host, message: string): Promise<void> {
  await show(host, { type: "info", message });
}

async function reportFailure(host: Host, message: string, error: unknown): Promise<void> {
  await show(host, { type: "error", message, detail: messageOf(error) });
}

/**
 * The window is looked up for each box, so one shown after a long print job uses the window the
 * host has by then.
 */
function show(host: Host, box: MessageBox): Promise<number> {
  return host.shell.dialogs.showMessage(requireWindow(host), box);
}
