import { DEFAULT_ESC_POS_PORT } from "../../rules/printers/printerRules.ts";

const PUBLIC_RESOLVERS = ["1.1.1.1", "8.8.8.8"];
const DNS_PORT = 53;
const RESOLVER_TIMEOUT_MS = 1500;
/** How long after its time-out a connection that has reported nothing is given up. */
const GUARD_MS = 250;
const HOSTS_PER_SUBNET = 254;
const IPV4 = /^((?:\d{1,3}\.){3})\d{1,3}$/;

interface Target {
  host: string;
  port: number;
  timeoutMs: number;
}

/** TCP connections, on the devices that offer them to the page. */
export interface TcpFacility {
  /** `onFailure` reports an error or the time-out. */
  connect(
    target: Target,
    events: { onConnect(localAddress?: string): void; onFailure(): void },
  ): { destroy(): void };
}

export interface LanScanProgress {
  scanned: number;
  total: number;
}

interface LanScan {
  tcp?: TcpFacility;
  localIp: string;
  onProgress?(progress: LanScanProgress): void;
  port?: number;
  timeoutMs?: number;
  concurrency?: number;
}

type Probe = { open: boolean; localAddress?: string };

/** The local end of an outgoing connection tells which network the device is on. No data is sent. */
export async function detectLocalIp(tcp?: TcpFacility): Promise<string | null> {
  const facility = requireTcp(tcp);
  for (const host of PUBLIC_RESOLVERS) {
    const { localAddress } = await probePort(facility, {
      host,
      port: DNS_PORT,
      timeoutMs: RESOLVER_TIMEOUT_MS,
    });
    if (localAddress) return localAddress;
  }
  return null;
}

/** The "host:port" of every host of the device's subnet that accepts a connection. */
export async function discoverLanPrinters(scan: LanScan): Promise<string[]> {
  const { port = DEFAULT_ESC_POS_PORT, timeoutMs = 600, concurrency = 24 } = scan;
  const tcp = requireTcp(scan.tcp);
  const hosts = buildSubnetHosts(scan.localIp);
  if (hosts.length === 0) throw new Error("No se pudo determinar la red local; captura la IP manualmente.");

  const unclaimed = hosts.values();
  const found: string[] = [];
  let scanned = 0;
  async function work(): Promise<void> {
    for (const host of unclaimed) {
      const { open } = await probePort(tcp, { host, port, timeoutMs });
      if (open) found.push(`${host}:${port}`);
      scanned += 1;
      scan.onProgress?.({ scanned, total: hosts.length });
    }
  }
  await Promise.all(Array.from({ length: Math.min(concurrency, hosts.length) }, work));
  return found.sort((left, right) => left.localeCompare(right, undefined, { numeric: true }));
}

function buildSubnetHosts(address: string): string[] {
  const prefix = IPV4.exec(address.trim())?.[1];
  return prefix ? Array.from({ length: HOSTS_PER_SUBNET }, (_, index) => `${prefix}${index + 1}`) : [];
}

async function probePort(tcp: TcpFacility, target: Target): Promise<Probe> {
  const { promise: firstAnswer, resolve } = Promise.withResolvers<Probe>();
  const onFailure = () => resolve({ open: false });
  const connection = tcp.connect(target, {
    onConnect: (localAddress) => resolve({ open: true, localAddress }),
    onFailure,
  });
  const guard = setTimeout(onFailure, target.timeoutMs + GUARD_MS);
  const probe = await firstAnswer;
  clearTimeout(guard);
  try {
    connection.destroy();
  } catch {
    // The answer stands, whatever becomes of the connection.
  }
  return probe;
}

function requireTcp(tcp: TcpFacility | undefined): TcpFacility {
  if (!tcp) throw new Error("Buscar impresoras en la red requiere un build nativo de Tolmar.");
  return tcp;
}
