/*
 * Builds an error report and posts it to the support endpoint with the session's authorization.
 * The message, the stack and the context pass through the redaction helpers before they enter the
 * body; ids, severity, fingerprint and time go in as they are. The sender splits the transport
 * details from the rest of the request, and only that rest reaches the builder.
 */
import { nowIso } from "#src/lib/dates.ts";
import { normalizeBaseUrl } from "#src/store/api/baseUrl.ts";
import { type HttpFunction, jsonRequest, platformFetch } from "#src/store/api/http.ts";
import { authorizationOf, type BackendSession } from "#src/store/rules/sessions.ts";
import { sanitizeErrorContext, sanitizeErrorReportText } from "./redaction.ts";

export interface ReportOptions {
  severity?: "error" | "fatal";
  /** The server groups reports by it. */
  fingerprint?: string | null;
  /**
   * Spread after the built-in app, workspace and localSession entries, so a key with one of those
   * names replaces that entry.
   */
  context?: Record<string, unknown>;
}

interface AppInfo {
  name: string;
  version: string;
  runtimeVersion: string | null;
  platform: string;
  appOwnership: string | null;
}

export interface WorkspaceIds {
  organizationId: string;
  deviceId?: string | null;
  branchId?: string | null;
}

interface ReportInput extends ReportOptions {
  error: unknown;
  occurredAt?: string;
  app: AppInfo;
  workspace?: WorkspaceIds | null;
  localSession?: { userId: string; role: string } | null;
}

interface ReportRequest extends ReportInput {
  apiBaseUrl: string;
  session: BackendSession;
  fetchImpl?: HttpFunction;
}

interface AppErrorReport {
  source: "app";
  severity: "error" | "fatal";
  message: string;
  stack: string | null;
  fingerprint: string | null;
  occurredAt: string;
  organizationId: string | null;
  userId: string | null;
  deviceId: string | null;
  context: unknown;
}

/**
 * Accepts any thrown value: one that isn't an Error becomes its string form and has no stack. An
 * empty string therefore gives the message "Error sin mensaje." and a null stack. The
 * organization, user and device ids are top-level fields, while the branch and the role travel
 * inside the context.
 */
function buildAppErrorReport({ error, app, workspace, localSession, ...input }: ReportInput): AppErrorReport {
  const { message, stack } = error instanceof Error ? error : { message: String(error), stack: undefined };
  return {
    source: "app",
    severity: input.severity ?? "error",
    message: sanitizeErrorReportText(message) || "Error sin mensaje.",
    stack: stack ? sanitizeErrorReportText(stack) : null,
    fingerprint: input.fingerprint ?? null,
    occurredAt: input.occurredAt ?? nowIso(),
    organizationId: workspace?.organizationId ?? null,
    userId: localSession?.userId ?? null,
    deviceId: workspace?.deviceId ?? null,
    context: sanitizeErrorContext({
      app,
      workspace: workspace ? { branchId: workspace.branchId } : null,
      localSession: localSession ? { role: localSession.role } : null,
      ...input.context,
    }),
  };
}

export async function sendDarvoAppErrorReport(request: ReportRequest): Promise<void> {
  const { apiBaseUrl, session, fetchImpl = platformFetch, ...input } = request;
  const response = await fetchImpl(
    `${normalizeBaseUrl(apiBaseUrl)}/v1/support/error-reports`,
    jsonRequest("POST", buildAppErrorReport(input), { authorization: authorizationOf(session) }),
  );
  // Any status outside 200 to 299 rejects, and so does a failed fetch, so the caller decides
  // whether a lost report matters.
  if (!response.ok) throw new Error(`No se pudo reportar el error a soporte (${response.status}).`);
}
