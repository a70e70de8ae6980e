/*
 * Gives stock tests a running demo server, the address its clients need, and the organization's
 * stock state to check against.
 */
import { onTestFinished } from "vitest";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { DEMO, DEMO_STAFF } from "../demo/demoRestaurant.ts";
import { stock } from "../server/stock/stockState.ts";
import { startDemoServer } from "./syncedDevices.ts";

/** The demo server, with its owner signed in for the back-office clients. */
export async function startStockServer() {
  const server = await startDemoServer();
  const { organizationId } = DEMO;
  setCurrentBackendSession(server.issueSession({ organizationId, userId: DEMO_STAFF.owner.id }));
  // The session is shared by the whole module, so the next test would otherwise start signed in.
  onTestFinished(clearCurrentBackendSession);
  return { server, api: { apiBaseUrl: server.url }, state: stock(server.organization(organizationId)) };
}
