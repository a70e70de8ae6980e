/*
 * Presents what is short in stock, first as a summary card with a count per kind of shortage, then
 * as a sheet with an entry per article. Both read the same AdminStockHealth and take their colours
 * and words from LOOKS. Counts, missing amounts and costs arrive ready made; the code here picks,
 * rounds and formats them.
 */
import { formatCurrency } from "#src/lib/money.ts";
import { roundHalfUp } from "#src/lib/numbers.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { MetricTile } from "#src/ui/display/Figures.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Grid } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import type { Tone } from "#src/ui/theme/tokens.ts";
import {
  type AdminStockHealth,
  type AdminStockHealthItem,
  SHORTAGES,
  type Shortage,
} from "../../rules/inventory/adminInventoryRecords.ts";
import { formatQuantity } from "../../rules/stockTexts.ts";
import { BranchHint } from "../BranchHint.tsx";
import { Entry, EntryList } from "../Entry.tsx";

/**
 * label names the state of one article in the sheet, while counted follows a number on the card,
 * as in "2 agotados". Being a full Record, it fails to type-check if a Shortage is added without
 * its look.
 */
const LOOKS: Record<Shortage, { tone: Tone; label: string; counted: string }> = {
  negativo: { tone: "danger", label: "Falto registrar", counted: "en negativo" },
  agotado: { tone: "danger", label: "Agotado", counted: "agotados" },
  bajo_minimo: { tone: "warning", label: "Bajo minimo", counted: "bajo minimo" },
};

/**
 * Rounds to whole cents before formatting, so 1250.5 cents are shown as 1251.
 */
const formatCost = (cents: number) => formatCurrency(roundHalfUp(cents));

/** Draws nothing while nothing is short. */
export function ShortageCard({ health, onOpen }: { health: AdminStockHealth; onOpen(): unknown }) {
  const { counts, incompleteCost, refillCostCents } = health;
  // Keeps the order of SHORTAGES. With counts of 2 for negativo, 0 for agotado and 3 for
  // bajo_minimo, two pills remain: "2 en negativo" and "3 bajo minimo".
  const present = SHORTAGES.filter((shortage) => counts[shortage] > 0);
  if (present.length === 0) return null;
  // An incomplete cost hides the sum, because articles without a cost would make it look too low.
  // The note on negatives appears only when there are some, since their remedy is a missing entry
  // in the records and not another purchase.
  return (
    <ListCard accessibilityLabel="Faltantes">
      <ListRow
        icon="warning"
        tone="warning"
        title="Faltantes"
        subtitle={
          incompleteCost
            ? "El costo de reposicion esta incompleto: hay articulos sin costo."
            : `Reponer todo cuesta ${formatCost(refillCostCents)}.`
        }
        right={present.map((shortage) => (
          <Pill
            key={shortage}
            tone={LOOKS[shortage].tone}
          >{`${counts[shortage]} ${LOOKS[shortage].counted}`}</Pill>
        ))}
        actions={<Button variant="secondary" size="sm" label="Ver" onPress={onOpen} />}
      >
        {counts.negativo > 0 && (
          <Muted size={12}>
            Comprar mas no arregla un negativo: significa que se vendio lo que el sistema no sabia que
            existia. Falta capturar una compra o un ajuste de entrada.
          </Muted>
        )}
      </ListRow>
    </ListCard>
  );
}

interface ShortageSheetProps {
  /** Of every branch, whichever ones the user works at. */
  health: AdminStockHealth;
  /**
   * Has to include branches beyond the user's own, because the items may belong to them.
   */
  branches: readonly { id: string; name: string }[];
  onClose(): unknown;
}

/**
 * The subtitle promises an order, yet nothing is sorted here: the items are drawn as they come, so
 * health has to hold the most urgent first and, within a group, the dearest to refill first.
 */
export function ShortageSheet({ health: { items }, branches, onClose }: ShortageSheetProps) {
  return (
    <AdaptiveSheet
      title="Faltantes"
      subtitle="Lo mas urgente arriba. Dentro de cada grupo, lo mas caro de reponer primero."
      maxWidth={560}
      footer={<Button full variant="secondary" label="Cerrar" onPress={onClose} />}
      onClose={onClose}
    >
      <EntryList empty="Nada bajo minimo, agotado ni en negativo.">
        {items.map((item) => (
          <ShortEntry key={item.id} item={item} branches={branches} />
        ))}
      </EntryList>
    </AdaptiveSheet>
  );
}

/**
 * A refill cost of null means that none is known and reads "Sin costo", while 0 is a real amount
 * and is formatted as money. The test is against null for that reason; a plain truth test would
 * mix the two.
 */
function ShortEntry({
  item,
  branches,
}: Pick<ShortageSheetProps, "branches"> & { item: AdminStockHealthItem }) {
  const { tone, label } = LOOKS[item.shortage];
  // Stock and missing amount are both given in the item's own unit.
  const inUnits = (quantity: number) => `${formatQuantity(quantity)} ${item.unitCode}`;
  return (
    <Entry
      title={item.name}
      subtitle={item.kind === "sub_recipe" ? "Se produce por lote" : "Ingrediente"}
      right={
        <>
          <Pill tone={tone}>{label}</Pill>
          <BranchHint branches={branches} branchId={item.branchId} />
        </>
      }
    >
      <Grid columns={3} gap={8}>
        <MetricTile label="Stock" value={inUnits(item.stockQuantity)} />
        <MetricTile label="Falta" value={inUnits(item.missingQuantity)} />
        <MetricTile
          label="Reponer"
          value={item.refillCostCents === null ? "Sin costo" : formatCost(item.refillCostCents)}
        />
      </Grid>
    </Entry>
  );
}
