/*
 * Draws the status chips and the room tabs of the tables tab. It keeps no state of its own:
 * counts, active filter and chosen room are read from the tab object, and a press calls that
 * object's setters.
 */
import { Chip, TabPill } from "#src/ui/controls/Chip.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import styles from "./FloorFilters.module.css";
import type { TablesTab } from "./useTablesTab.ts";

/**
 * Each filter is also a key of room.counts and the argument of setFilter, so as const must keep
 * the literal types.
 */
const STATUS_CHIPS = [
  { filter: "all", label: "Todas", dotColor: "ink1" },
  { filter: "free", label: "Libres", dotColor: "ink4" },
  { filter: "occupied", label: "Ocupadas", dotColor: "accent" },
  { filter: "bill", label: "Cuenta", dotColor: "warning" },
  { filter: "reserved", label: "Reservas", dotColor: "success" },
] as const;

export function FloorFilters({ tab }: { tab: TablesTab }) {
  const { layout, room, wide } = tab;
  // A narrow screen needs at least one table as well: two rooms without tables show tabs only when
  // wide.
  const showsRooms = layout.rooms.length > 0 && (wide || layout.tables.length > 0);
  return (
    <div className={styles.filters} data-covered={tab.account.menuOpen}>
      <Row scroll gap={6} role="group" aria-label="Estado" className={styles.chips}>
        {STATUS_CHIPS.map(({ filter, ...chip }) => (
          <Chip
            key={filter}
            {...chip}
            count={room.counts[filter]}
            active={filter === tab.filter}
            onPress={() => tab.setFilter(filter)}
          />
        ))}
      </Row>
      {showsRooms && (
        <Row scroll gap={6} role="tablist" aria-label="Zonas" className={styles.rooms}>
          {layout.rooms.map(({ id, name, count }) => (
            <TabPill
              key={id}
              label={name}
              count={count}
              active={id === room.roomId}
              onPress={() => tab.setRoomId(id)}
            />
          ))}
        </Row>
      )}
    </div>
  );
}
