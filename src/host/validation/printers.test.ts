/*
 * Checks that print targets stay on private IPv4 addresses and that Bluetooth addresses are
 * normalized. A fake lookup replaces DNS, so the cases need no network.
 */
import { describe, expect, it } from "vitest";
import { assertBluetoothMac, resolvePrintTarget } from "./printers.ts";

const NOT_LOCAL = "Solo se puede imprimir a impresoras de la red local (IPv4 privada).";

/**
 * Knows one private and one public name; any other rejects, as an unknown host would.
 */
async function lookUp(name: string): Promise<string> {
  const address = { cocina: "10.0.0.7", "evil.test": "8.8.8.8" }[name];
  if (!address) throw new Error("ENOTFOUND");
  return address;
}

describe("resolvePrintTarget", () => {
  // Covers trimming, the default port for undefined and null, and both ends of the port range.
  it.each([
    [" 192.168.1.50 ", undefined, { address: "192.168.1.50", port: 9100 }],
    ["172.31.0.1", 65535, { address: "172.31.0.1", port: 65535 }],
    ["169.254.3.4", null, { address: "169.254.3.4", port: 9100 }],
    ["cocina", 1, { address: "10.0.0.7", port: 1 }],
  ])("accepts %j", async (host, port, target) => {
    expect(await resolvePrintTarget(host, port, lookUp)).toEqual(target);
  });

  it.each([
    ["172.32.0.1", 9100, NOT_LOCAL],
    ["::1", 9100, NOT_LOCAL],
    ["evil.test", 9100, NOT_LOCAL],
    ["barra", 9100, 'No se pudo resolver "barra".'],
    ["a".repeat(254), 9100, "Falta el host."],
    ["10.0.0.1", "9100", "Puerto invalido."],
    ["10.0.0.1", 0, "Puerto invalido."],
    ["10.0.0.1", 65536, "Puerto invalido."],
  ])("refuses %j with the port %j", async (host, port, message) => {
    await expect(resolvePrintTarget(host, port, lookUp)).rejects.toThrow(message);
  });
});

it("assertBluetoothMac gives the normal form, and refuses mixed separators and the incoming port's zeros", () => {
  expect(assertBluetoothMac("0a-1b-2c-3d-4e-5f")).toBe("0A:1B:2C:3D:4E:5F");
  for (const mac of ["0A:1B-2C:3D:4E:5F", "00:00:00:00:00:00", "0A1B2C3D4E5F", 7]) {
    expect(() => assertBluetoothMac(mac)).toThrow("MAC Bluetooth invalida.");
  }
});
