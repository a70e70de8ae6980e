/*
 * Shows the stock movements that match the filters, one row each, with a button for further pages.
 * The rows come from inventory.movements, already cut down to the branches the user can reach,
 * while paging goes by the server's own answer in load.data. The movement type gives a row its
 * label and colour.
 */
import { NextPageButton } from "#src/identity/screens/admin/NextPageButton.tsx";
import { formatDayMonth } from "#src/lib/dates.ts";
import { formatCurrency } from "#src/lib/money.ts";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Figure, RecordRow } from "#src/ui/display/RecordRow.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import type { Tone } from "#src/ui/theme/tokens.ts";
import {
  ADMIN_INVENTORY_MOVEMENT_TYPE_LABELS,
  type AdminInventoryMovement,
  type AdminInventoryMovementType,
} from "../../rules/inventory/adminInventoryRecords.ts";
import { formatQuantity } from "../../rules/stockTexts.ts";
import { EntryList } from "../Entry.tsx";
import type { Inventory } from "./useInventory.ts";

/**
 * Types left out, such as adjustment, fall back to "accent" in MovementEntry, so a new type can be
 * drawn without an entry here.
 */
const TONES: Partial<Record<AdminInventoryMovementType, Tone>> = {
  waste: "danger",
  purchase: "success",
  production_output: "success",
  sale: "warning",
  sale_consumption: "warning",
  production_input: "warning",
};

/**
 * The button hangs on the server's meta and not on the number of rows: after the branch filter a
 * page of 25 may leave 3 rows, or none, though more pages follow. fetchMovements carries the
 * current filters, so added pages match the first.
 */
export function MovementList({ inventory: { movements, load, fetchMovements } }: { inventory: Inventory }) {
  return (
    <Section title="Movimientos recientes">
      <EntryList empty="Sin movimientos en el filtro actual.">
        {movements.map((movement) => (
          <MovementEntry key={movement.id} movement={movement} />
        ))}
      </EntryList>
      {load.data?.movements.meta.hasNextPage && (
        <NextPageButton
          load={load}
          list="movements"
          fetchPage={fetchMovements}
          label="Cargar mas"
          busyLabel="Cargando..."
          failureTitle="No se pudo cargar mas movimientos"
        />
      )}
    </Section>
  );
}

/**
 * The quantity is a signed change and not a stock level, and the cost is that of one unit, not of
 * the whole movement. An empty or absent reason becomes "Sin motivo".
 */
function MovementEntry({ movement }: { movement: AdminInventoryMovement }) {
  const { movementType: type, reason, occurredAt } = movement;
  return (
    <RecordRow
      name={movement.ingredientName}
      detail={`${reason || "Sin motivo"} · ${formatDayMonth(occurredAt)}`}
      status={<Pill tone={TONES[type] ?? "accent"}>{ADMIN_INVENTORY_MOVEMENT_TYPE_LABELS[type]}</Pill>}
      figures={
        <>
          <Figure
            label="Cantidad"
            value={`${formatQuantity(movement.quantityDelta)} ${movement.unit_code}`}
          />
          <Figure label="Costo" value={formatCurrency(movement.unitCostCents)} />
        </>
      }
    />
  );
}
