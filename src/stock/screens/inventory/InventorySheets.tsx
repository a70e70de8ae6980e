/*
 * Turns the sheet value chosen on the inventory screen into the matching form or list and wires
 * its outcome back to the shared load. The saving forms report a notice through onSaved, while the
 * purchase history takes just onClose, because it reaches load.changed through the inventory it is
 * given.
 */
import type {
  AdminInventoryItem,
  AdminStockHealth,
  ManualMovementType,
} from "../../rules/inventory/adminInventoryRecords.ts";
import { itemToForm, zeroedItemForm } from "../../rules/inventory/articleForm.ts";
import { newMovementForm } from "../../rules/inventory/movementForm.ts";
import { ItemFormSheetView } from "../articles/ItemFormSheetView.tsx";
import { saveArticle } from "./articleActions.ts";
import { MovementSheet } from "./MovementSheet.tsx";
import { NewPurchaseSheet } from "./NewPurchaseSheet.tsx";
import { PurchaseHistorySheet } from "./PurchaseHistorySheet.tsx";
import { ShortageSheet } from "./shortages.tsx";
import type { Inventory } from "./useInventory.ts";

/**
 * An article sheet with an item edits that item; without one it creates a new article. A kind
 * added here needs its own case in InventorySheets.
 */
export type InventorySheet =
  | { kind: "article"; item?: AdminInventoryItem }
  | { kind: "movement"; type: ManualMovementType; item?: AdminInventoryItem }
  | { kind: "purchase" }
  | { kind: "history" }
  | { kind: "shortages"; health: AdminStockHealth };

interface InventorySheetsProps {
  sheet: InventorySheet;
  inventory: Inventory;
  onClose(): void;
}

export function InventorySheets({ sheet, inventory, onClose }: InventorySheetsProps) {
  const { load, branches, units, unitsError, defaultBranchId } = inventory;

  // Closes first and does not wait for the reload, so the sheet is gone while the lists are
  // fetched again. The notice may be empty: the movement and purchase forms send "" when closed
  // after a failed save, just to get the reload.
  function onSaved(notice: string): void {
    onClose();
    void load.changed(notice);
  }

  switch (sheet.kind) {
    // saveArticle gets the item as it was when the sheet opened, the base that its merge needs. A
    // rejected save skips onSaved, so the sheet is not closed and the rejection goes to the form
    // view.
    case "article":
      return (
        <ItemFormSheetView
          {...{ branches, units, unitsError, onClose }}
          item={sheet.item}
          initial={
            sheet.item ? itemToForm(sheet.item) : zeroedItemForm(defaultBranchId, units[0]?.code ?? "")
          }
          onSave={(form) => saveArticle(inventory, sheet.item, form).then(onSaved)}
        />
      );
    case "movement":
      return (
        <MovementSheet
          {...{ inventory, onSaved, onClose }}
          initial={newMovementForm(sheet.type, sheet.item)}
        />
      );
    case "purchase":
      return <NewPurchaseSheet {...{ inventory, onSaved, onClose }} />;
    case "history":
      return <PurchaseHistorySheet inventory={inventory} onClose={onClose} />;
    // Takes admin.branches and not the reachable ones, because the figures cover every branch.
    case "shortages":
      return <ShortageSheet health={sheet.health} branches={inventory.admin.branches} onClose={onClose} />;
  }
}
