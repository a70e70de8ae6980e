import type { BackendSession, LocalSession } from "#src/store/rules/sessions.ts";
import { getCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { acknowledgeAgentJob, pollAgentJob } from "../api/printAgentApi.ts";
import type { AgentPrintAck, AgentPrintJob } from "../rules/jobs/agentJobs.ts";
import { buildAgentTicketEscPos } from "../rules/jobs/agentTicket.ts";
import { sendLanEscPos } from "./printTransports.ts";

const POLL_INTERVAL_MS = 4000;

export interface LanPrintAgentDeps {
  poll(accessToken: string): Promise<AgentPrintJob | null>;
  /** Resolves to whether the server accepted it. */
  ack(accessToken: string, ack: AgentPrintAck): Promise<boolean>;
  print(printerAddress: string, bytes: Uint8Array): Promise<void>;
  getLocalSession(): LocalSession | null;
  getBackendSession(): BackendSession | null;
  isActive(): boolean;
}

type AgentTickResult = "skipped" | "empty" | "printed" | "error";
type PrintResult = Pick<AgentPrintAck, "success" | "code">;

export const DEFAULT_AGENT_DEPS: LanPrintAgentDeps = {
  poll: pollAgentJob,
  ack: acknowledgeAgentJob,
  print: sendLanEscPos,
  getLocalSession: getCurrentLocalSession,
  getBackendSession: getCurrentBackendSession,
  isActive: () => true,
};

let timer: ReturnType<typeof setInterval> | undefined;
let isTicking = false;

/** Jobs that printed without the server hearing of it, and which it will therefore hand out again. */
const unacknowledgedJobIds = new Set<string>();

export function canRunLanPrintAgent(platform: string, hasDesktopBridge: boolean): boolean {
  return platform !== "web" || hasDesktopBridge;
}

/** Starts printing the kitchen tickets that the server queues for online orders. */
export function startLanPrintAgent(deps: LanPrintAgentDeps = DEFAULT_AGENT_DEPS): void {
  timer ??= setInterval(() => void tickUnlessBusy(deps), POLL_INTERVAL_MS);
}

/** A tick in flight runs to its end, and a restarted agent waits for it. */
export function stopLanPrintAgent(): void {
  clearInterval(timer);
  timer = undefined;
}

/** One round of poll, print and acknowledge. Rejects when the server cannot be reached. */
export async function runAgentTick(deps: LanPrintAgentDeps): Promise<AgentTickResult> {
  if (deps.getLocalSession()?.role !== "cashier" || !deps.isActive()) return "skipped";
  const accessToken = deps.getBackendSession()?.accessToken;
  if (!accessToken) return "skipped";

  const job = await deps.poll(accessToken);
  if (!job) return "empty";

  const { jobId, printerId } = job;
  const result = await printOnce(job, deps);
  const accepted = await deps.ack(accessToken, { jobId, ...(printerId && { printerId }), ...result });
  if (accepted && jobId) unacknowledgedJobIds.delete(jobId);
  return result.success ? "printed" : "error";
}

async function tickUnlessBusy(deps: LanPrintAgentDeps): Promise<void> {
  if (isTicking) return;
  isTicking = true;
  // Being offline is ordinary here: the server keeps the queue and the next tick asks again.
  await runAgentTick(deps).catch(() => undefined);
  isTicking = false;
}

async function printOnce(job: AgentPrintJob, deps: LanPrintAgentDeps): Promise<PrintResult> {
  if (job.jobId && unacknowledgedJobIds.has(job.jobId)) return { success: true };
  if (!job.printerAddress) return { success: false, code: "NO_PRINTER" };
  try {
    await deps.print(job.printerAddress, buildAgentTicketEscPos(job.payload, job.ticketSettings, job));
  } catch {
    return { success: false, code: "EX_BADPORT" };
  }
  if (job.jobId) unacknowledgedJobIds.add(job.jobId);
  return { success: true };
}
