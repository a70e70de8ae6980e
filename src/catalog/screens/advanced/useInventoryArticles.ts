import { useState } from "react";
import { listWholeAdminInventory } from "#src/stock/api/adminInventoryClient.ts";
import type { AdminInventoryItem } from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import type { PinSessionProvider } from "#src/store/rules/sessions.ts";

export type InventoryArticles = ReturnType<typeof useInventoryArticles>;

/** The articles that the ingredient picker offers; null until they have been read once. */
export function useInventoryArticles(requestPinSession: PinSessionProvider) {
  const [items, setItems] = useState<AdminInventoryItem[] | null>(null);

  /** An earlier list serves until the new one is here, since somebody may have registered an article. */
  async function load(): Promise<void> {
    try {
      setItems(await listWholeAdminInventory({ requestPinSession }));
    } catch (error) {
      if (!items) throw error;
    }
  }

  return { items, load };
}
