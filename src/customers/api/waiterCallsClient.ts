/*
 * Lists the waiter calls that are still open, and claims or resolves a single one, over the staff
 * API. Every answer passes through the one lenient reader, so the rest of the app sees the same
 * shape from all three requests. The two changes also share the helper that builds a call's path.
 */
import * as read from "#src/lib/readers.ts";
import { platformFetch } from "#src/store/api/http.ts";
import { WAITER_CALL_STATUSES, type WaiterCall, type WaiterCallStatus } from "../rules/tableRequests.ts";
import { listIn } from "./lineReaders.ts";
import { createStaffApi } from "./staffApi.ts";
import { TABLE_REQUEST_FIELDS } from "./tableRequestReaders.ts";

const CALLS_PATH = "/v1/public-menu/waiter-calls";

const api = createStaffApi("llamadas de mesero");

const readCall = read.lenientRecord({
  ...TABLE_REQUEST_FIELDS,
  status: read.oneOfOr(WAITER_CALL_STATUSES, "open"),
  note: read.textOrNull,
  requesterLabel: read.textOrNull,
  claimedByUserId: read.textOrNull,
  claimedAt: read.textOrNull,
});

/** None without a backend session. */
export async function loadOpenWaiterCalls(http = platformFetch): Promise<WaiterCall[]> {
  const calls = listIn(await api.get(http, CALLS_PATH), "waiterCalls", readCall);
  // The list is narrowed here as well, so a call that arrives already claimed or resolved is never
  // shown as open.
  return calls.filter((call) => call.status === "open");
}

export async function claimWaiterCall(callId: string, http = platformFetch): Promise<WaiterCall> {
  return readCall(await api.send(http, "POST", `${callPath(callId)}/claim`, {}));
}

export async function resolveWaiterCall(
  callId: string,
  status: Exclude<WaiterCallStatus, "open">,
  http = platformFetch,
): Promise<WaiterCall> {
  return readCall(await api.send(http, "POST", `${callPath(callId)}/resolve`, { status }));
}

function callPath(callId: string): string {
  // Escaped so that an id cannot change the path: "a/b" becomes "a%2Fb".
  return `${CALLS_PATH}/${encodeURIComponent(callId)}`;
}
