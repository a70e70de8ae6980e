import { onTestFinished } from "vitest";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { DEMO, DEMO_STAFF } from "../demo/demoRestaurant.ts";
import { seedDemoRestaurant } from "../demo/seedDemo.ts";
import { startTestServer } from "../server/testClient.ts";

/** The demo restaurant's back office, with an employee signed in; `api` is the options of a client call. */
export async function openDemoBackOffice(role: keyof typeof DEMO_STAFF = "owner") {
  const server = await startTestServer();
  seedDemoRestaurant(server);
  const session = server.issueSession({ organizationId: DEMO.organizationId, userId: DEMO_STAFF[role].id });
  setCurrentBackendSession(session);
  onTestFinished(clearCurrentBackendSession);
  return { server, organization: server.organization(DEMO.organizationId), api: { apiBaseUrl: server.url } };
}

/** Client options whose server answers with whatever `reply` gives for a path; a thrown error is a lost connection. */
export function answering(reply: (path: string) => unknown): AdminApiOptions & { paths: string[] } {
  const apiBaseUrl = "http://127.0.0.1";
  const paths: string[] = [];
  const expiresAt = "2999-01-01T00:00:00.000Z";
  setCurrentBackendSession({ accessToken: "token", tokenType: "Bearer", expiresAt, userRole: "owner" });
  onTestFinished(clearCurrentBackendSession);
  return {
    apiBaseUrl,
    paths,
    async fetchImpl(url) {
      const path = url.slice(apiBaseUrl.length);
      paths.push(path);
      return Response.json(reply(path));
    },
  };
}
