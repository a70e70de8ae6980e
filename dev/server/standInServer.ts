import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { getRequestListener } from "@hono/node-server";
import { createApp } from "./app.ts";
import { type Controls, createControls } from "./controls.ts";
import { createFaults, describeCall, type Faults } from "./http/faults.ts";
import { publishEdits } from "./organization/publishEdits.ts";
import type { ServerSettings, ServerState } from "./state.ts";
import { loadState, saveState } from "./stateFile.ts";

const HOST = "127.0.0.1";
const REQUESTS_KEPT = 5000;

type StandInOptions = Partial<ServerSettings> & {
  /** A free one when absent. */
  port?: number;
  /** Where the state outlives the process. Without it the state lasts as long as the server object. */
  stateFile?: string;
};

export type StandInServer = Controls & {
  url: string;
  port: number;
  state: ServerState;
  /** May be changed while the server runs. */
  settings: ServerSettings;
  faults: Faults;
  /** The latest calls as "METHOD /path?query", oldest first. */
  requests: string[];
  /** Cuts every connection and refuses new ones, as a lost internet connection would. */
  stop(): Promise<void>;
  /** Listens again on the same port, with the same state. */
  start(): Promise<void>;
};

/** Starts the stand-in for the back-office server in this process, on the loopback address only. */
export async function startStandInServer(options: StandInOptions = {}): Promise<StandInServer> {
  const { stateFile, pageSize = 500, verbatimEcho = false, plain = false, onMail = () => {} } = options;
  const state = loadState(stateFile);
  const settings = { pageSize, verbatimEcho, plain, onMail };
  const { faults, strike } = createFaults();
  const requests: string[] = [];

  function commit(): void {
    for (const organization of state.organizations) publishEdits(organization);
    if (stateFile) saveState(stateFile, state);
  }

  const app = createApp({
    state,
    settings,
    commit,
    intercept(c, next) {
      if (requests.push(describeCall(c)) > REQUESTS_KEPT) requests.shift();
      return strike(c, next);
    },
  });
  const listener = await listen(
    getRequestListener(app.fetch, { overrideGlobalObjects: false }),
    options.port,
  );
  return { ...createControls(state, commit), ...listener, state, settings, faults, requests };
}

async function listen(handle: ReturnType<typeof getRequestListener>, wantedPort = 0) {
  const server = createServer((request, response) => {
    // A kept connection would die unseen at `stop` and fail a client's first call after `start`.
    response.shouldKeepAlive = false;
    void handle(request, response);
  });
  await once(server.listen(wantedPort, HOST), "listening");
  const { port } = server.address() as AddressInfo;
  return {
    url: `http://${HOST}:${port}`,
    port,
    async start() {
      if (!server.listening) await once(server.listen(port, HOST), "listening");
    },
    async stop() {
      if (!server.listening) return;
      const closed = once(server.close(), "close");
      server.closeAllConnections();
      await closed;
    },
  };
}
