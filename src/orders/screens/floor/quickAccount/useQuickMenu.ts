import { useEffect } from "react";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { useIsFocused } from "#src/ui/navigation/screenHooks.ts";
import { loadPosMenuCatalog } from "../../../data/lines/menuCatalog.ts";

const loadCatalog = async () => loadPosMenuCatalog(await getLocalDatabase());

/** Read when a table is selected, so that the menu opens at once, and again each time it comes into view. */
export function useQuickMenu({ hasTable, menuOpen }: { hasTable: boolean; menuOpen: boolean }) {
  const { data, reload, update } = useLoad(hasTable ? loadCatalog : null, [], {
    onFocus: false,
    keepDataOnError: true,
  });
  const isInView = useIsFocused() && menuOpen;
  useEffect(() => {
    if (isInView) void reload();
  }, [isInView, reload]);

  /** What has been withdrawn since the menu opened keeps its place: its neighbour would come up under the finger. */
  async function markWithdrawn(): Promise<void> {
    const onSale = await loadCatalog().catch(() => null);
    const ids = onSale && new Set(onSale.items.map(({ id }) => id));
    if (!ids) return;
    update(
      (open) => open && { ...open, items: open.items.map((item) => ({ ...item, active: ids.has(item.id) })) },
    );
  }

  return { catalog: data ?? null, markWithdrawn };
}
