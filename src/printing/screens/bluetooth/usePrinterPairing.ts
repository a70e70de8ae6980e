/*
 * Keeps the pairing state of a list of printers by printer id and runs the pairing of one of them.
 * Calling pair marks the printer busy, waits for the readiness check and then records done or
 * failed; isBusy and isDone are worked out from those states on each render.
 */
import { useState } from "react";
import { ensureBluetoothPrinterReady } from "../../data/bluetoothReadiness.ts";
import type { BluetoothPrinter } from "../../data/printerAdmin.ts";
import { normalizeBluetoothMac } from "../../rules/bluetooth/bluetoothPairing.ts";

export type PairingState = { status: "idle" | "busy" | "done" } | { status: "failed"; message: string };

export function usePrinterPairing(printers: readonly BluetoothPrinter[]) {
  const [states, setStates] = useState<Record<string, PairingState>>({});
  // A printer that was never tried has no entry and counts as idle.
  const stateOf = ({ id }: BluetoothPrinter): PairingState => states[id] ?? { status: "idle" };

  // Merges into the current state instead of the one seen at render, because pair calls it again
  // after an await, when the rendered copy may be out of date.
  function mark(marked: readonly BluetoothPrinter[], state: PairingState) {
    setStates((current) => ({ ...current, ...Object.fromEntries(marked.map(({ id }) => [id, state])) }));
  }

  async function pair(printer: BluetoothPrinter) {
    mark([printer], { status: "busy" });
    const { ok, message } = await ensureBluetoothPrinterReady(printer.address);
    // One machine may be registered once for each station that it serves.
    const mac = normalizeBluetoothMac(printer.address);
    // Addresses are compared in normalized form, so two spellings of one MAC match. If A and B
    // share a machine, pairing A marks both as done, while a failure stays on A, the row that was
    // pressed.
    const sameMachine = printers.filter(({ address }) => normalizeBluetoothMac(address) === mac);
    if (ok) mark(sameMachine, { status: "done" });
    else mark([printer], { status: "failed", message });
  }

  return {
    stateOf,
    pair,
    isBusy: printers.some((printer) => stateOf(printer).status === "busy"),
    isDone: printers.every((printer) => stateOf(printer).status === "done"),
  };
}
