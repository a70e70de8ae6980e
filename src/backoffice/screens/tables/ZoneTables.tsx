/*
 * Draws the tables of one zone as a grid of cards, with buttons to add a table and edit the zone.
 * It holds no state: each press goes to a callback of the parent, and the busy state is asked for
 * by table id. An empty zone gets a card with a second way to add its first table.
 */
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Grid, Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { Tone } from "#src/ui/theme/tokens.ts";
import type { AdminTable } from "../../api/adminTableReplies.ts";
import { ADMIN_TABLE_STATUS_LABELS, type AdminTableStatus } from "../../rules/adminTableRules.ts";
import { tableMonogram } from "../../rules/tableMonogram.ts";
import styles from "./tables.module.css";

/**
 * The `Record` type makes a status without a tone a compile error. "reserved" and "bill" share a
 * tone, so the label in the pill is what tells them apart.
 */
const STATUS_TONES: Record<AdminTableStatus, Tone> = {
  free: "success",
  reserved: "warning",
  disabled: "neutral",
  occupied: "accent",
  bill: "warning",
};

/**
 * What a single card needs. `ZoneTables` passes these through without using them itself.
 */
interface TableActions {
  isBusy(tableId: string): boolean;
  onEdit(table: AdminTable): unknown;
  onShowQr(table: AdminTable): unknown;
}

interface ZoneTablesProps extends TableActions {
  tables: AdminTable[];
  onAdd(): unknown;
  onEditZone(): unknown;
}

/**
 * `actions` collects the props not named here, which are the members of `TableActions`. A member
 * added to that interface reaches the cards without a change in this function.
 */
export function ZoneTables({ tables, onAdd, onEditZone, ...actions }: ZoneTablesProps) {
  return (
    <>
      <Row wrap>
        <Button icon="plus" label="Agregar mesa" onPress={onAdd} />
        <Button variant="secondary" icon="edit" label="Editar zona" onPress={onEditZone} />
      </Row>
      {tables.length === 0 && (
        <EmptyCard message="Esta zona todavía no tiene mesas.">
          <Button variant="secondary" label="Agregar la primera mesa" onPress={onAdd} />
        </EmptyCard>
      )}
      <Grid minWidth={230}>
        {tables.map((table) => (
          <TableCard key={table.id} table={table} {...actions} />
        ))}
      </Grid>
    </>
  );
}

function TableCard({ table, isBusy, onEdit, onShowQr }: TableActions & { table: AdminTable }) {
  // Any status but "ready" is shown as pending. This affects the pill alone: the QR button stays
  // usable, and what a press does depends on the table's `qrUrl`, not on this flag.
  const qrReady = table.qrStatus === "ready";
  // The monogram tile is hidden from screen readers because the full number follows as text and is
  // in the card's label.
  return (
    <Card accessibilityLabel={`Mesa ${table.number}`}>
      <Row gap={12}>
        <span aria-hidden className={styles.tile} data-shape={table.layout.shape}>
          <Text size={16} weight={800} lines={1}>
            {tableMonogram(table.number)}
          </Text>
        </span>
        <Stack gap={1} grow>
          <Text size={15} weight={700} lines={2}>
            Mesa {table.number}
          </Text>
          <Muted>{table.seats} asientos</Muted>
        </Stack>
      </Row>
      <Row wrap gap={6}>
        <Pill tone={STATUS_TONES[table.status]}>{ADMIN_TABLE_STATUS_LABELS[table.status]}</Pill>
        <Pill tone={qrReady ? "success" : "warning"}>{qrReady ? "QR listo" : "QR pendiente"}</Pill>
      </Row>
      <Row equal>
        <Button variant="secondary" size="sm" icon="edit" label="Editar" onPress={() => onEdit(table)} />
        <Button
          variant="secondary"
          size="sm"
          icon="qr"
          label="QR"
          busy={isBusy(table.id)}
          onPress={() => onShowQr(table)}
        />
      </Row>
    </Card>
  );
}
