/*
 * Covers the Bluetooth setup rules: which printers need pairing, how a failed pairing is worded
 * and what the setup prompt asks. The cases are plain data, with no Bluetooth device involved.
 */
import { expect, it } from "vitest";
import {
  BLUETOOTH_PAIRING_HINT,
  describeBluetoothPairingFailure,
  filterBluetoothPrintersNeedingSetup,
  isBluetoothMacBonded,
  isValidBluetoothMac,
} from "./bluetoothPairing.ts";
import type { BluetoothSetupNeed } from "./bluetoothSetupError.ts";
import { buildBluetoothSetupPrompt } from "./bluetoothSetupPrompt.ts";

it("finds the printers that still need pairing, however their addresses are written", () => {
  // Colons, hyphens and letter case may be mixed, but five or seven pairs are refused, as is null.
  expect(
    ["aa:BB-cc:DD-ee:0F", "AA:BB:CC:DD:EE", "AA:BB:CC:DD:EE:FF:00", null].map(isValidBluetoothMac),
  ).toEqual([true, false, false, false]);
  // Two blank addresses must not count as a match.
  expect(isBluetoothMacBonded([""], " ")).toBe(false);

  const [bonded, unbonded] = [{ address: "aa-bb-cc-dd-ee-01" }, { address: "AA:BB:CC:DD:EE:02" }];
  const printers = [bonded, unbonded, { ...unbonded, connection: "lan" }, { address: "caja" }];
  const state = { permissionGranted: true, enabled: true, bondedAddresses: ["AA:BB:CC:DD:EE:01"] };
  // The first printer matches its bonded address despite hyphens and lower case. The LAN printer
  // and the one whose address is no MAC are left out.
  expect(filterBluetoothPrintersNeedingSetup(printers, state)).toEqual([unbonded]);
  // With Bluetooth off, even the bonded printer needs setup.
  expect(filterBluetoothPrintersNeedingSetup(printers, { ...state, enabled: false })).toEqual([
    bonded,
    unbonded,
  ]);
});

// Failures are recognized by error name or by text, some keep their own message, and a value that
// says nothing gets the general sentence with the hint.
it.each([
  [Object.assign(new Error("disabled"), { name: "BluetoothPermissionError" }), "Autoriza el permiso"],
  [Object.assign(new Error(), { name: "BluetoothPairingTimeoutError" }), "Se agotó el tiempo"],
  ["Bluetooth NOT_ENABLED", "está apagado"],
  [new Error("Requiere un Build Nativo"), "Requiere un Build Nativo"],
  [42, `No se pudo vincular la impresora. ${BLUETOOTH_PAIRING_HINT}`],
])("words the pairing failure %s", (failure, sentence) => {
  expect(describeBluetoothPairingFailure(failure)).toContain(sentence);
});

// The title names a specific problem only when all printers share it; mixed reasons get the
// general title and wording.
it.each<[BluetoothSetupNeed["reason"][], string, string]>([
  [["not_paired"], "La impresora A no está vinculada con este equipo", "Vincúlala aquí"],
  [["not_paired", "not_paired", "not_paired"], "Impresoras sin vincular", "Las impresoras A, B y C no están"],
  [["disabled", "disabled"], "Bluetooth apagado", "imprimir en A y B. Enciéndelo"],
  [["permission"], "Falta el permiso de Bluetooth", "imprimir en A. Autorízalo"],
  [["permission", "disabled"], "Impresoras sin vincular", "imprimir en A y B. Prepáralo"],
])("asks about printers that are %j", (reasons, title, phrase) => {
  // Names the printers A, B and C by position, so the phrases can check how the names are joined.
  const groups = reasons.map((reason, index) => ({
    reason,
    printerName: "ABC".charAt(index),
    printerAddress: "",
    jobIds: [],
  }));
  expect(buildBluetoothSetupPrompt(groups)).toEqual({ title, message: expect.stringContaining(phrase) });
});
