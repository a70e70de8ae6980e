import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import * as read from "#src/lib/readers.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { jsonRequest, platformFetch } from "#src/store/api/http.ts";
import type { AgentPrintAck, AgentPrintJob } from "../rules/jobs/agentJobs.ts";

/** No other poll starts while a request hangs, and a kitchen is waiting. */
const REQUEST_TIMEOUT_MS = 10_000;

const textOrAbsent = read.textOr(undefined);

/** The next job of the server's queue, or null when it has none. */
export function pollAgentJob(accessToken: string): Promise<AgentPrintJob | null> {
  return withFetchTimeout(async (signal) => {
    const response = await post("/v1/print/agent/poll", accessToken, {}, signal);
    if (!response.ok) throw new Error(`agent poll failed: ${response.status}`);
    return readJob(read.recordOrEmpty(await response.json()).job);
  }, REQUEST_TIMEOUT_MS);
}

/** Tells whether the server accepted the acknowledgement; a refusal is not an error. */
export function acknowledgeAgentJob(accessToken: string, ack: AgentPrintAck): Promise<boolean> {
  return withFetchTimeout(async (signal) => {
    const response = await post("/v1/print/agent/ack", accessToken, ack, signal);
    return response.ok;
  }, REQUEST_TIMEOUT_MS);
}

/** Not through the admin API core: a background poll must never ask the cashier for a PIN. */
function post(path: string, accessToken: string, body: unknown, signal: AbortSignal): Promise<Response> {
  const headers = { authorization: `Bearer ${accessToken}`, "ngrok-skip-browser-warning": "true" };
  return platformFetch(getDarvoApiBaseUrl() + path, { ...jsonRequest("POST", body, headers), signal });
}

function readJob(job: unknown): AgentPrintJob | null {
  if (!read.isRecord(job)) return null;
  return {
    ...job,
    jobId: textOrAbsent(job.jobId),
    printerId: textOrAbsent(job.printerId),
    printerAddress: textOrAbsent(job.printerAddress),
  };
}
