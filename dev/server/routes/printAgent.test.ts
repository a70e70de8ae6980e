/*
 * Checks through HTTP who is handed a print job and what a second acknowledgement does.
 * `queueAgentJob` returns the very object the routes change, so the test reads `job.status`
 * without another request.
 */
import { expect, it } from "vitest";
import { DEMO, DEMO_STAFF } from "../../demo/demoRestaurant.ts";
import { seedDemoRestaurant } from "../../demo/seedDemo.ts";
import { call, startTestServer } from "../testClient.ts";
import { queueAgentJob } from "./printAgent.ts";

it("hands a branch's jobs to its cashiers, and lets the first acknowledgement stand", async () => {
  const server = await startTestServer();
  seedDemoRestaurant(server);
  const { organizationId, branchId } = DEMO;
  const tokenOf = ({ id }: { id: string }) => server.issueSession({ organizationId, userId: id }).accessToken;
  const token = tokenOf(DEMO_STAFF.cashier);
  // Queued first on purpose: polling takes the first free job, so a poll that ignored branches
  // would return this one.
  queueAgentJob(server.organization(organizationId), "another_branch", {});
  const job = queueAgentJob(server.organization(organizationId), branchId, { printerAddress: "caja" });

  const refused = await call(server, "POST /v1/print/agent/poll", { token: tokenOf(DEMO_STAFF.server) });
  const polled = await call(server, "POST /v1/print/agent/poll", { token });
  expect([refused.status, polled.body]).toEqual([403, { job: { jobId: job.id, printerAddress: "caja" } }]);

  // The order matters: the later failure must still get a 200 and leave "printed" in place.
  for (const success of [true, false]) {
    const { status } = await call(server, "POST /v1/print/agent/ack", {
      token,
      body: { jobId: job.id, success },
    });
    expect([status, job.status]).toEqual([200, "printed"]);
  }
});
