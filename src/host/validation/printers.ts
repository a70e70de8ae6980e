/*
 * Checks printer names, serial ports, Bluetooth addresses and network targets before they are used
 * for printing. A network target is trimmed, its port checked, its name resolved if it is not
 * already an IP, and the resulting address must be private. Callers must connect to the returned
 * address, not to the name.
 */
import { lookup } from "node:dns/promises";
import { isIP, isIPv4 } from "node:net";
import { hasControlCharacter, isFilledText } from "./text.ts";

const MAX_PRINTER_NAME_LENGTH = 256;
const MAX_HOST_LENGTH = 253;
const DEFAULT_PRINT_PORT = 9100;
/**
 * The back-reference makes every separator equal the first, so "0A:1B-2C:3D:4E:5F" fails.
 */
const MAC = /^[0-9a-f]{2}([:-])(?:[0-9a-f]{2}\1){4}[0-9a-f]{2}$/i;

export function assertPrinterName(name: unknown): string {
  if (!isFilledText(name)) throw new Error("Falta el nombre de la impresora.");
  if (name.length > MAX_PRINTER_NAME_LENGTH || hasControlCharacter(name)) {
    throw new Error("Nombre de impresora invalido.");
  }
  return name;
}

/** Gives the address in its normal form, "AA:BB:CC:DD:EE:FF". */
export function assertBluetoothMac(mac: unknown): string {
  const digits = typeof mac === "string" && MAC.test(mac) ? mac.replace(/[:-]/g, "") : "";
  // Matches the empty text left by a malformed address as well as twelve zeros, so one test
  // refuses both.
  if (/^0*$/.test(digits)) throw new Error("MAC Bluetooth invalida.");
  return formatMac(digits);
}

export function formatMac(digits: string): string {
  // Adds a colon after each pair but the last: "0a1b2c" would give "0A:1B:2C".
  return digits.toUpperCase().replace(/..(?!$)/g, "$&:");
}

export function assertComPort(port: string): string {
  if (!/^COM\d{1,3}$/.test(port)) throw new Error("Puerto COM invalido.");
  return port;
}

export function assertPort(port: unknown): number {
  // Only an absent port gets the default; 0 and the text "9100" are refused.
  if (port === undefined || port === null) return DEFAULT_PRINT_PORT;
  if (typeof port !== "number" || !Number.isInteger(port) || port < 1 || port > 65535) {
    throw new Error("Puerto invalido.");
  }
  return port;
}

/** The private ranges of RFC 1918, loopback and link-local. */
function isPrivateIPv4(address: string): boolean {
  if (!isIPv4(address)) return false;
  const [first, second = 0] = address.split(".").map(Number);
  return (
    first === 10 ||
    first === 127 ||
    (first === 172 && second >= 16 && second <= 31) ||
    (first === 192 && second === 168) ||
    (first === 169 && second === 254)
  );
}

export function assertPrivateIPv4(address: string): string {
  if (!isPrivateIPv4(address)) {
    throw new Error("Solo se puede imprimir a impresoras de la red local (IPv4 privada).");
  }
  return address;
}

type NameLookup = (name: string) => Promise<string>;

/**
 * Asks for IPv4 because any IPv6 answer would be refused afterwards.
 */
const defaultLookup: NameLookup = async (name) => (await lookup(name, { family: 4 })).address;

/** Looks a name up once; printing goes to exactly this address, so a second answer can't redirect it. */
export async function resolvePrintTarget(
  host: unknown,
  port: unknown,
  lookUp: NameLookup = defaultLookup,
): Promise<{ address: string; port: number }> {
  if (!isFilledText(host) || host.length > MAX_HOST_LENGTH) throw new Error("Falta el host.");
  const name = host.trim();
  // Checked before the lookup, so a bad port costs no DNS query.
  const validPort = assertPort(port);
  // An IPv6 literal skips the lookup too, then fails the private IPv4 check.
  const address = isIP(name) ? name : await resolveName(name, lookUp);
  return { address: assertPrivateIPv4(address), port: validPort };
}

async function resolveName(name: string, lookUp: NameLookup): Promise<string> {
  try {
    // The await keeps a rejected lookup inside this try; without it the caller would get the raw
    // error.
    return await lookUp(name);
  } catch {
    throw new Error(`No se pudo resolver "${name}".`);
  }
}
