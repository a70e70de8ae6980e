import { onTestFinished } from "vitest";
import type { Json } from "./http/input.ts";
import { type StandInServer, startStandInServer } from "./standInServer.ts";

/** A server that stops when the running test ends. */
export async function startTestServer(options?: Parameters<typeof startStandInServer>[0]) {
  const server = await startStandInServer(options);
  onTestFinished(server.stop);
  return server;
}

/** A bare HTTP call, so that the server's tests don't lean on the clients they are there to test. */
export async function call<Body = Json>(
  server: StandInServer,
  request: `${string} /${string}`,
  { token, body }: { token?: string; body?: unknown } = {},
): Promise<{ status: number; body: Body }> {
  const [method, path] = request.split(" ");
  const response = await fetch(`${server.url}${path}`, {
    method,
    headers: { "content-type": "application/json", ...(token && { authorization: `Bearer ${token}` }) },
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  return { status: response.status, body: (await response.json()) as Body };
}
