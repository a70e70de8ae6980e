import { useEffect } from "react";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { useIsFocused } from "#src/ui/navigation/screenHooks.ts";
import { loadPosMenuCatalog } from "../../../data/lines/menuCatalog.ts";

const loadCatalog = async () => loadPosMenuCatalog(await getLocalDatabase());

/** Read when a table is selected, so that the menu opens at once, and again each time it comes into view. */
export function useQuickMenu({ hasTable, menuOpen }: { hasTable: boolean; menuOpen: boolean }) {
  const { data, reload } = useLoad(hasTable ? loadCatalog : null, [], {
    onFocus: false,
    keepDataOnError: true,
  });
  const isInView = useIsFocused() && menuOpen;
  useEffect(() => {
    if (isInView) void reload();
  }, [isInView, reload]);
  return { catalog: data ?? null, reload };
}
