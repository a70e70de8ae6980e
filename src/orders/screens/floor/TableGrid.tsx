/*
 * Lays the given tables out as cards in columns computed from the measured width of the section.
 * The window's width sets the gap, and both widths go into the column count, so the cards follow
 * the space that is left beside a side panel.
 */
import { useRef } from "react";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { useElementSize } from "#src/ui/hooks/useElementSize.ts";
import { isTabletWidth, resolveGridCardWidth, resolveTableGridColumns } from "#src/ui/layout/metrics.ts";
import { Grid } from "#src/ui/layout/Stack.tsx";
import { useWindowSize } from "#src/ui/layout/viewport.ts";
import type { TableLayoutTable } from "../../rules/floor/tableLayout.ts";
import { TableCard } from "./TableCard.tsx";

interface TableGridProps {
  tables: readonly TableLayoutTable[];
  selectedId: string | undefined;
  nowMs: number;
  onPress(tableId: string): void;
}

/**
 * The rest object holds nowMs and onPress, which go unchanged to each card.
 */
export function TableGrid({ tables, selectedId, ...shared }: TableGridProps) {
  const area = useRef<HTMLElement>(null);
  const { width } = useElementSize(area);
  const windowWidth = useWindowSize().width;
  const gap = isTabletWidth(windowWidth) ? 14 : 10;
  const columns = resolveTableGridColumns(width, windowWidth, gap);

  // The section is drawn even without a width, because the ref needs an element to measure; the
  // cards wait until the width is above 0. Bills are reduced to their number to keep the memoized
  // card's props comparable.
  return (
    <section ref={area} aria-label="Plano de mesas">
      {tables.length === 0 && (
        <EmptyPanel
          icon="filter"
          title="Sin mesas para este filtro"
          message="Toca Todas para ver el plano completo."
        />
      )}
      {width > 0 && (
        <Grid gap={gap} columns={`repeat(${columns}, ${resolveGridCardWidth(width, columns, gap)}px)`}>
          {tables.map(({ bills, ...table }) => (
            <TableCard
              key={table.id}
              {...table}
              {...shared}
              billCount={bills.length}
              selected={table.id === selectedId}
            />
          ))}
        </Grid>
      )}
    </section>
  );
}
