import { useEffect } from "react";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { loadPosMenuCatalog } from "../../../data/lines/menuCatalog.ts";

const loadCatalog = async () => loadPosMenuCatalog(await getLocalDatabase());

/** Read when a table is selected, so that the menu opens at once, and again behind it each time it opens. */
export function useQuickMenu({ hasTable, menuOpen }: { hasTable: boolean; menuOpen: boolean }) {
  const { data, reload } = useLoad(hasTable ? loadCatalog : null, [], {
    onFocus: false,
    keepDataOnError: true,
  });
  useEffect(() => {
    if (menuOpen) void reload();
  }, [menuOpen, reload]);
  return data ?? null;
}
