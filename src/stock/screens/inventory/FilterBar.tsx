/*
 * Draws the search field and the two filter switches of the inventory lists. The text being typed
 * belongs to the parent and comes back through onType, while the applied filters live in
 * useInventory. A switch takes effect at once through filter, but the text waits for the button or
 * for submit, both of which run apply.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { Grid, Row } from "#src/ui/layout/Stack.tsx";
import { ADMIN_INVENTORY_ITEM_STATUS_LABELS } from "../../rules/inventory/adminInventoryRecords.ts";
import type { Inventory, InventoryFilters } from "./useInventory.ts";

/**
 * The order here is the order of the segments. The as const keeps the values literal, so that
 * onChange hands filter a status and not a plain string.
 */
const STATUSES = (["active", "low_stock", "inactive", "all"] as const).map((value) => ({
  value,
  label: ADMIN_INVENTORY_ITEM_STATUS_LABELS[value],
}));

const MOVEMENT_TYPES: { value: InventoryFilters["movementType"]; label: string }[] = [
  { value: "all", label: "Movs." },
  { value: "adjustment", label: "Ajustes" },
  { value: "waste", label: "Mermas" },
  { value: "purchase", label: "Compras" },
];

interface FilterBarProps {
  inventory: Inventory;
  /** The search as it is being typed; it counts only once it is applied. */
  typed: string;
  onType(text: string): unknown;
}

export function FilterBar({ inventory: { filters, filter, load }, typed, onType }: FilterBarProps) {
  // Applying with nothing new still reloads: with "leche" applied, " leche " trims to the same
  // search, which would leave the load key in useInventory unchanged, so load.refresh is called
  // instead of filter.
  function apply(): void {
    if (typed.trim() === filters.search) void load.refresh();
    else filter({ search: typed.trim() });
  }

  return (
    <>
      <Row>
        <SearchField
          accessibilityLabel="Buscar artículo"
          placeholder="Nombre, merma o motivo"
          value={typed}
          onChangeText={onType}
          onSubmit={apply}
          style={{ flex: 1 }}
        />
        <Button variant="secondary" icon="filter" label="Aplicar filtros" onPress={apply} />
      </Row>
      <Grid minWidth={360}>
        <SegmentedControl
          accessibilityLabel="Estado del artículo"
          options={STATUSES}
          value={filters.status}
          onChange={(status) => filter({ status })}
        />
        <SegmentedControl
          accessibilityLabel="Tipo de movimiento"
          options={MOVEMENT_TYPES}
          value={filters.movementType}
          onChange={(movementType) => filter({ movementType })}
        />
      </Grid>
    </>
  );
}
