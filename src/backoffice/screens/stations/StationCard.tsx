/*
 * Draws one kitchen or bar station with its state, its usage and the buttons to edit, toggle or
 * delete it. It holds no state: the station decides the look and the labels, and each press goes
 * to the caller.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Spacer, Stack } from "#src/ui/layout/Stack.tsx";
import {
  type AdminStation,
  describeStationUsage,
  isStationInUse,
  STATION_KIND_LABELS,
} from "../../rules/stations.ts";

interface StationCardProps {
  station: AdminStation;
  busy: boolean;
  /**
   * The callbacks may return anything, a promise included, because the card ignores the result.
   */
  onEdit(): unknown;
  onToggle(): unknown;
  onDelete(): unknown;
}

/**
 * While busy, the edit button carries the busy state and the other two are disabled, so a running
 * change blocks toggling and deleting.
 */
export function StationCard({ station, busy, onEdit, onToggle, onDelete }: StationCardProps) {
  const { name, active } = station;
  // The usage texts are shown whatever their content, while the hint about moving assignments
  // depends on isStationInUse.
  const { products, printers } = describeStationUsage(station);
  // The icon tells "bar" from every other kind, and its tone follows the active flag. That same
  // flag turns the toggle's label: an active station offers "Desactivar", an inactive one
  // "Reactivar".
  return (
    <Card accessibilityLabel={name}>
      <Row gap={12}>
        <IconTile name={station.station === "bar" ? "leaf" : "flame"} tone={active ? "accent" : "neutral"} />
        <Stack gap={1} grow>
          <Text size={15} weight={700} lines={1}>
            {name}
          </Text>
          <Muted>{STATION_KIND_LABELS[station.station]}</Muted>
        </Stack>
        <Pill tone={active ? "success" : "neutral"}>{active ? "Activa" : "Inactiva"}</Pill>
      </Row>
      <Row wrap gap={6}>
        <Pill>{products}</Pill>
        <Pill>{printers}</Pill>
      </Row>
      {isStationInUse(station) && (
        <Muted size={12}>Para eliminarla o desactivarla, mueve antes lo que tiene asignado.</Muted>
      )}
      <Row style={{ marginTop: "auto" }}>
        <Button variant="secondary" size="sm" icon="edit" label="Editar" busy={busy} onPress={onEdit} />
        <Button
          variant="secondary"
          size="sm"
          label={active ? "Desactivar" : "Reactivar"}
          disabled={busy}
          onPress={onToggle}
        />
        <Spacer />
        <IconButton
          icon="trash"
          variant="danger"
          accessibilityLabel={`Eliminar ${name}`}
          disabled={busy}
          onPress={onDelete}
        />
      </Row>
    </Card>
  );
}
