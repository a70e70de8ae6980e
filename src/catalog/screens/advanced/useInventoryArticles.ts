import { useState } from "react";
import { listWholeAdminInventory } from "#src/stock/api/adminInventoryClient.ts";
import type { AdminInventoryItem } from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import type { PinSessionProvider } from "#src/store/rules/sessions.ts";

export type InventoryArticles = ReturnType<typeof useInventoryArticles>;

/** The articles that the ingredient picker offers: `items` is null until `load` has succeeded, once. */
export function useInventoryArticles(requestPinSession: PinSessionProvider) {
  const [items, setItems] = useState<AdminInventoryItem[] | null>(null);

  async function load(): Promise<void> {
    if (items) return;
    setItems(await listWholeAdminInventory({ requestPinSession }));
  }

  return { items, load };
}
