import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { readFile, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { DESK_FILE } from "./folders.ts";

/** What a device needs to join the restaurant. */
export interface Admission {
  apiUrl: string;
  sourcesUrl?: string;
  pairingCode: string;
}

/** The first launcher runs the restaurant; later ones ask at its desk for a place in it. */
export async function openDesk(admit: () => Admission): Promise<void> {
  const path = `/${randomUUID()}`;
  const desk = createServer((request, response) => {
    if (request.url === path) response.end(JSON.stringify(admit()));
    else response.writeHead(404).end();
  });
  await once(desk.listen(0, "127.0.0.1"), "listening");
  await writeFile(DESK_FILE, `http://127.0.0.1:${(desk.address() as AddressInfo).port}${path}`);
}

/** Null when no other launcher is running. */
export async function askRunningDesk(): Promise<Admission | null> {
  try {
    const reply = await fetch(await readFile(DESK_FILE, "utf8"), { signal: AbortSignal.timeout(2000) });
    return reply.ok ? await reply.json() : null;
  } catch {
    return null;
  }
}
