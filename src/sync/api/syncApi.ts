/*
 * Talks to the sync endpoints of the backend and gives typed results. Every request passes through
 * `send`, which returns only successful responses and turns the others into a `BackendApiError`,
 * after acting on a refused session or a revoked device. Reads share `getJson`, which adds the
 * time limit and parses the body, and the readers of `replyReaders.ts` then shape it. Most calls
 * take the tokens from their caller, while the overview and the resolving of a conflict wait for
 * the current session.
 */
import { DEVICE_REVOKED_CODE } from "#src/identity/rules/revocation.ts";
import { withFetchTimeout } from "#src/lib/fetchTimeout.ts";
import * as read from "#src/lib/readers.ts";
import { appVersionHeaders } from "#src/store/api/appVersion.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import {
  type HttpFunction,
  jsonRequest,
  platformFetch,
  readJsonBody,
  requireJsonBody,
  serverErrorCode,
  serverMessage,
} from "#src/store/api/http.ts";
import { authorizationOf } from "#src/store/rules/sessions.ts";
import { announceAccessNews } from "#src/store/session/accessNews.ts";
import {
  dropRefusedBackendSession,
  waitForCurrentBackendSession,
} from "#src/store/session/backendSession.ts";
import { getStoreGeneration } from "#src/store/workspace/storeGeneration.ts";
import { PUSH_FAILED } from "../rules/pushReceipts.ts";
import type {
  BackendSyncOverview,
  MaterializedRecord,
  MaterializedRecordsPage,
  SyncConflict,
  SyncConflictResolution,
  SyncEvent,
  SyncPushEvent,
  SyncPushReply,
  SyncPushRequest,
  SyncWorkspaceSnapshot,
  TableLayoutUpdate,
} from "../rules/wire.ts";
import {
  pushReply,
  readConflict,
  readConflicts,
  readRecordsPage,
  readRemoteStatus,
  readWorkspaceSnapshot,
} from "./replyReaders.ts";

const READ_FAILED = "No se pudo consultar sync.";
const UNAUTHORIZED = 401;

export type SyncCaller = { accessToken: string; tokenType: string; fetchImpl?: HttpFunction };

/** `after` resumes a sequence of pages and wins over `since`; with neither, one page is all there is. */
type RecordsQuery = { aggregateTypes?: readonly string[]; since?: string | null; after?: string | null };

/**
 * Resolves only if the reply holds a list of receipts. A 200 without one fails with the same text
 * as a refused push, so the caller does not take it for an answer about its events.
 */
export function postSyncEvents(caller: SyncCaller, events: SyncEvent[]): Promise<SyncPushReply> {
  const body: SyncPushRequest = { events: events.map(toPushEvent) };
  // The body is read inside the callback, so the time limit covers it as well as the wait for the
  // response.
  return withFetchTimeout(async (signal) => {
    const request = { ...jsonRequest("POST", body, versionedHeaders(caller)), signal };
    const response = await send(caller, "/events", request, PUSH_FAILED);
    return read.reply(pushReply, await readJsonBody(response), PUSH_FAILED);
  });
}

/**
 * Success is the status alone: the body of the reply is not read.
 */
export async function putTableLayouts(caller: SyncCaller, updates: TableLayoutUpdate[]): Promise<void> {
  const request = jsonRequest("PUT", { updates }, { authorization: authorizationOf(caller) });
  await withFetchTimeout((signal) =>
    send(caller, "/dining-tables/layout", { ...request, signal }, PUSH_FAILED),
  );
}

export async function loadBackendSyncOverview(fetchImpl?: HttpFunction): Promise<BackendSyncOverview> {
  const session = await waitForCurrentBackendSession();
  // Having no session is a result here, not an error, unlike in `resolveBackendSyncConflict`.
  if (!session) return { status: "skipped", reason: "missing_session" };
  const caller = { ...session, fetchImpl };
  // The four requests run side by side, and if one fails the whole overview fails.
  const [remoteStatus, conflicts, snapshot, materializedRecords] = await Promise.all([
    getJson(caller, "/status").then(readRemoteStatus),
    getJson(caller, "/conflicts").then(readConflicts),
    loadBackendWorkspaceSnapshot(caller),
    loadBackendMaterializedRecords(caller),
  ]);
  return { status: "ready", remoteStatus, conflicts, snapshot, materializedRecords };
}

async function loadBackendWorkspaceSnapshot(caller: SyncCaller): Promise<SyncWorkspaceSnapshot | null> {
  return readWorkspaceSnapshot(await getJson(caller, "/workspace-snapshot"));
}

export async function loadBackendMaterializedRecordsPage(
  request: SyncCaller & RecordsQuery,
): Promise<MaterializedRecordsPage> {
  return readRecordsPage(await getJson(request, `/materialized-records${toQueryString(request)}`));
}

/**
 * Gives the records of a single page and drops `hasMore` and `nextAfter`. Whoever must read on
 * needs `loadBackendMaterializedRecordsPage`.
 */
export async function loadBackendMaterializedRecords(
  request: SyncCaller & RecordsQuery,
): Promise<MaterializedRecord[]> {
  return (await loadBackendMaterializedRecordsPage(request)).records;
}

export async function resolveBackendSyncConflict(
  conflictId: string,
  status: SyncConflictResolution,
  fetchImpl?: HttpFunction,
): Promise<SyncConflict> {
  const session = await waitForCurrentBackendSession();
  if (!session) throw new Error("No hay una sesión activa.");
  // Encoding keeps an id such as "a/b" in one part of the path, as "a%2Fb".
  const path = `/conflicts/${encodeURIComponent(conflictId)}/resolve`;
  const request = jsonRequest("POST", { status }, { authorization: authorizationOf(session) });
  const response = await send({ ...session, fetchImpl }, path, request, READ_FAILED);
  return readConflict(await requireJsonBody(response));
}

function getJson(caller: SyncCaller, path: string): Promise<unknown> {
  return withFetchTimeout(async (signal) => {
    const response = await send(caller, path, { headers: versionedHeaders(caller), signal }, READ_FAILED);
    return requireJsonBody(response);
  });
}

/**
 * `path` starts with a slash and follows `/v1/sync`. `failure` is the text used when the server
 * gives no message of its own.
 */
async function send(
  caller: SyncCaller,
  path: string,
  request: RequestInit,
  failure: string,
): Promise<Response> {
  // The default also applies when `fetchImpl` is passed as undefined, as the calls that take the
  // current session may do.
  const { fetchImpl = platformFetch } = caller;
  // Read before the request goes out, to compare with the value once the reply is in. If it was 4
  // then and is 5 now, a revocation is not announced, though the error is still thrown.
  const generation = getStoreGeneration();
  const response = await fetchImpl(`${getDarvoApiBaseUrl()}/v1/sync${path}`, request);
  if (response.ok) return response;

  const { status } = response;
  // The server may end a session before its time; the next run then goes on with the device's token.
  if (status === UNAUTHORIZED) dropRefusedBackendSession(caller.accessToken);
  // Read once and used for both the message and the code. An empty body is no obstacle: a 503 then
  // gives the failure text followed by "Código 503".
  const body = await readJsonBody(response);
  const message = serverMessage(body, `${failure} Código ${status}`);
  const code = serverErrorCode(body);
  // A late refusal says nothing about a device that has been paired again since.
  const isRevoked = code === DEVICE_REVOKED_CODE && generation === getStoreGeneration();
  if (isRevoked) announceAccessNews({ kind: "deviceRevoked" });
  throw new BackendApiError(message, status, code);
}

function versionedHeaders(caller: SyncCaller): Record<string, string> {
  return { authorization: authorizationOf(caller), ...appVersionHeaders() };
}

/**
 * Repeats `aggregateType` for each type, so "order" and " payment " give
 * "?aggregateType=order&aggregateType=payment". Without any parameter the result is empty, with no
 * lone question mark.
 */
function toQueryString({ aggregateTypes = [], since, after }: RecordsQuery): string {
  const types = aggregateTypes.map((type) => type.trim()).filter((type) => type !== "");
  const parameters = types.map((type) => `aggregateType=${encodeURIComponent(type)}`);
  // An empty `after` counts as none, so `since` is used.
  if (after) parameters.push(`after=${encodeURIComponent(after)}`);
  else if (since) parameters.push(`since=${encodeURIComponent(since)}`);
  return parameters.length > 0 ? `?${parameters.join("&")}` : "";
}

/**
 * Copies the fields by name, so anything else that an event carries on the device stays out of the
 * request.
 */
function toPushEvent(event: SyncEvent): SyncPushEvent {
  return {
    branchId: event.branchId,
    aggregateType: event.aggregateType,
    aggregateId: event.aggregateId,
    eventType: event.eventType,
    eventVersion: event.eventVersion,
    payload: event.payload,
    occurredAt: event.occurredAt,
    idempotencyKey: event.idempotencyKey,
  };
}
