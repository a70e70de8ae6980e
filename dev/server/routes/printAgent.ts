import { createLocalId } from "#src/lib/ids.ts";
import { requireDevice, requireRole } from "../access/callers.ts";
import { isLive, isoFromNow } from "../expiry.ts";
import { requireById } from "../http/errors.ts";
import { flag, type Json, readBody, text, textOrNull } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import type { Organization } from "../organization/organization.ts";
import { defineSection } from "../organization/sections.ts";

/** Longer than a device takes to give up on a printer and on its acknowledgement. */
const LEASE_MS = 30_000;

interface AgentJob {
  id: string;
  branchId: string;
  /** What the device receives besides the job's id: `printerAddress`, `payload`, `charsPerLine`… */
  content: Json;
  status: "queued" | "printed" | "failed";
  code: string | null;
  /** While it lives the job is one device's; after that it is handed out again. */
  lease: { expiresAt: string } | null;
}

const agentJobs = defineSection("printAgentJobs", (): AgentJob[] => []);

/** For tests. Accepting an online order queues nothing here: that order prints on its own send. */
export function queueAgentJob(organization: Organization, branchId: string, content: Json): AgentJob {
  const job: AgentJob = {
    id: createLocalId("agentjob"),
    branchId,
    content,
    status: "queued",
    code: null,
    lease: null,
  };
  agentJobs(organization).push(job);
  return job;
}

export const printAgentRoutes = createRoutes();

printAgentRoutes.post("/v1/print/agent/poll", (c) => {
  const job = jobsOfCaller(c).find(({ status, lease }) => status === "queued" && !(lease && isLive(lease)));
  if (!job) return c.json({ job: null });
  job.lease = { expiresAt: isoFromNow(LEASE_MS) };
  return c.json({ job: { ...job.content, jobId: job.id } });
});

printAgentRoutes.post("/v1/print/agent/ack", async (c) => {
  const jobs = jobsOfCaller(c);
  const body = await readBody(c);
  const job = requireById(jobs, text(body, "jobId"), "El trabajo de impresión no existe.");
  const outcome = {
    status: flag(body, "success") ? "printed" : "failed",
    code: textOrNull(body, "code", null),
  };
  // The first answer stands, so that a repeated one changes nothing.
  if (job.status === "queued") Object.assign(job, outcome);
  return c.json({ ok: true });
});

function jobsOfCaller(c: RouteContext): AgentJob[] {
  const { organization } = requireRole(c, ["cashier"]);
  const { device } = requireDevice(c);
  return agentJobs(organization).filter(({ branchId }) => branchId === device.branchId);
}
