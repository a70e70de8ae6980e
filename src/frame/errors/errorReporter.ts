import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { buildSetting } from "#src/store/buildSettings.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { loadLocalWorkspace } from "#src/store/workspace/loadWorkspace.ts";
import { type GlobalErrorHook, pageErrorHook } from "#src/ui/globalErrorHook.ts";
import { PLATFORM } from "#src/ui/layout/insets.ts";
import { type ReportOptions, sendDarvoAppErrorReport, type WorkspaceIds } from "./errorReport.ts";

async function loadWorkspaceIds(): Promise<WorkspaceIds | null> {
  const workspace = await loadLocalWorkspace(await getLocalDatabase());
  if (!workspace) return null;
  const { organization, device } = workspace;
  return { organizationId: organization.id, deviceId: device?.id, branchId: device?.branchId };
}

/** Sends nothing without a backend session; rejects when sending fails. */
export async function reportDarvoAppError(error: unknown, options: ReportOptions = {}): Promise<void> {
  const session = await waitForCurrentBackendSession();
  if (!session) return;
  // A broken database may be the very thing that is being reported.
  const workspace = await loadWorkspaceIds().catch(() => null);
  await sendDarvoAppErrorReport({
    ...options,
    apiBaseUrl: getDarvoApiBaseUrl(),
    session,
    error,
    workspace,
    localSession: getCurrentLocalSession(),
    app: {
      name: "Tolmar",
      version: buildSetting("VITE_APP_VERSION") || "unknown",
      runtimeVersion: null,
      platform: PLATFORM,
      appOwnership: null,
    },
  });
}

interface Installation {
  errorUtils?: GlobalErrorHook;
  report?: typeof reportDarvoAppError;
}

/** Answers whether there was a hook to install the reporter in. */
export function installDarvoGlobalErrorReporter(installation: Installation = {}): boolean {
  const { errorUtils = pageErrorHook, report = reportDarvoAppError } = installation;
  if (!errorUtils.setGlobalHandler) return false;

  const previousHandler = errorUtils.getGlobalHandler?.();
  errorUtils.setGlobalHandler((error, isFatal) => {
    const severity = isFatal ? "fatal" : "error";
    // Left to reject, a failed report would come back here as an error to report.
    report(error, {
      severity,
      fingerprint: `global.js.${severity}`,
      context: { isFatal: Boolean(isFatal) },
    }).catch(() => {});
    previousHandler?.(error, isFatal);
  });
  return true;
}
