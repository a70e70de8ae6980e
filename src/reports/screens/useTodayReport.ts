import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { loadTodayReport } from "../data/reportLoaders.ts";
import { EMPTY_TODAY_REPORT } from "../rules/builders/todayReport.ts";

const loadReport = async () => loadTodayReport(await getLocalDatabase());

/** This device's day, loaded on every focus. The report is the empty one until the status is "ready". */
export function useTodayReport({
  fallbackError,
  enabled = true,
}: {
  fallbackError: string;
  enabled?: boolean;
}) {
  const { state, data, refresh, refreshing } = useLoad(enabled ? loadReport : null, [], { fallbackError });
  return {
    status: state.status,
    report: data ?? EMPTY_TODAY_REPORT,
    error: state.status === "error" ? state.error : null,
    refresh,
    refreshing,
  };
}
