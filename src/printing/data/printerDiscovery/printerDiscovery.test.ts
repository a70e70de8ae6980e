/*
 * Exercises the network scan and the Bluetooth search against in-memory facilities, with no real
 * connections. The network tests run on fake time: they start a search, let all timers run out and
 * only then await the result. The Bluetooth tests vary one default facility, and a last table
 * checks how a device is taken for a printer.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { isLikelyPrinterDevice } from "../../rules/bluetooth/discoveredDevices.ts";
import { type BluetoothFacility, listBluetoothDevices } from "./bluetoothSearch.ts";
import { detectLocalIp, discoverLanPrinters, type TcpFacility } from "./lanScan.ts";

/** A network where the given hosts answer after that many milliseconds, and the others never say a word. */
function silentNetwork(answerAfterMs: Record<string, number>) {
  // Must come before the search starts, so that its time-outs are fake ones too; real timers
  // return when the test ends.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const connections = { open: 0, mostAtOnce: 0 };
  const tcp: TcpFacility = {
    connect({ host }, { onConnect }) {
      // Counts a connection from connect until destroy, so the peak shows how many were open
      // together.
      connections.mostAtOnce = Math.max(connections.mostAtOnce, ++connections.open);
      if (host in answerAfterMs) setTimeout(onConnect, answerAfterMs[host], "192.168.1.7");
      return { destroy: () => void connections.open-- };
    },
  };
  return { tcp, connections };
}

describe("the network scan", () => {
  it("probes the whole subnet a few hosts at a time, and lists the open ones by number", async () => {
    // The .9 host answers at 500 ms, inside the default limit of 600, and long after .10. It is
    // still expected first, as the sort compares numbers; as plain text, .10 would precede .9.
    const { tcp, connections } = silentNetwork({ "192.168.1.10": 1, "192.168.1.9": 500, "192.168.1.254": 1 });
    const onProgress = vi.fn();
    const scan = discoverLanPrinters({ tcp, localIp: "192.168.1.7", onProgress });
    // Silent hosts report no failure either, so only the scan's own guard ends them, after 600 +
    // 250 = 850 ms of fake time.
    await vi.runAllTimersAsync();

    expect(await scan).toEqual(["192.168.1.9:9100", "192.168.1.10:9100", "192.168.1.254:9100"]);
    expect(onProgress).toHaveBeenLastCalledWith({ scanned: 254, total: 254 });
    // Zero open means each connection was destroyed, and 24 is the scan's default concurrency.
    expect(connections).toEqual({ open: 0, mostAtOnce: 24 });
    // An address with a port does not fit the IPv4 pattern, so there are no hosts to probe and the
    // scan rejects.
    await expect(discoverLanPrinters({ tcp, localIp: "192.168.1.7:80" })).rejects.toThrow(
      "determinar la red local",
    );
  });

  it.each([
    [{ "8.8.8.8": 1 }, "192.168.1.7"],
    [{}, null],
  ])("learns the local address from the first resolver that answers: %j", async (answers, expected) => {
    const detected = detectLocalIp(silentNetwork(answers).tcp);
    await vi.runAllTimersAsync();
    expect(await detected).toBe(expected);
  });
});

describe("the Bluetooth search", () => {
  // Cancelling rejects by default, so the searches that succeed also show that this rejection is
  // swallowed.
  const facility = (changes: Partial<BluetoothFacility> = {}): BluetoothFacility => ({
    isEnabled: async () => true,
    listPaired: async () => [{ address: "A", name: "Bocina" }, { address: "B" }],
    discover: async () => [
      { address: "C", name: "Audífonos" },
      { address: "B", name: " RPP02 " },
    ],
    cancelDiscovery: vi.fn(() => Promise.reject(new Error("not running"))),
    ...changes,
  });

  it("merges paired and discovered devices, printers first", async () => {
    // B is paired without a name and takes the trimmed one from the discovery, yet stays bonded. A
    // precedes C because it is bonded; by name, "Audífonos" would come first.
    expect(await listBluetoothDevices({ bluetooth: facility() })).toEqual([
      { address: "B", name: "RPP02", bonded: true, likelyPrinter: true },
      { address: "A", name: "Bocina", bonded: true, likelyPrinter: false },
      { address: "C", name: "Audífonos", bonded: false, likelyPrinter: false },
    ]);
  });

  it("keeps the paired devices when the discovery fails, and still cancels it", async () => {
    const bluetooth = facility({ discover: () => Promise.reject(new Error("busy")) });
    // With no discovery to name it, B goes by its address.
    expect(await listBluetoothDevices({ bluetooth })).toMatchObject([{ name: "B" }, { name: "Bocina" }]);
    expect(bluetooth.cancelDiscovery).toHaveBeenCalledOnce();
  });

  it("says why it cannot search", async () => {
    await expect(listBluetoothDevices()).rejects.toThrow("build nativo reciente");
    const bluetooth = facility({ isEnabled: async () => false });
    await expect(listBluetoothDevices({ bluetooth })).rejects.toThrow("Enciende el Bluetooth");
  });

  // Either the name or the class can be enough, while "BlueTooth58" and "Posada" show that merely
  // containing similar letters is not. The class comes as a number or as an object.
  it.each([
    ["POS-58", undefined, true],
    ["BlueTooth58", undefined, false],
    ["BLTH-58", undefined, true],
    ["Posada", 0x0200, false],
    ["", 0x40680, true],
    ["", { majorClass: 0x0600 }, true],
  ])("takes %j of class %j for a printer: %s", (name, deviceClass, expected) => {
    expect(isLikelyPrinterDevice(name, deviceClass)).toBe(expected);
  });
});
