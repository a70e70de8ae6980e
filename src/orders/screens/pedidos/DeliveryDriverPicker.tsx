/*
 * Asks who takes a delivery out. The current user, when among the options, comes first in a row of
 * their own, followed by the other employees, and a footer button leaves without a driver. These
 * choices all end in the same `onSelect`, with a user id or with null. While `busy` is set, a
 * spinner takes the place of the list and the footer button is gone, so no second choice can be
 * made meanwhile.
 */
import type { DeliveryDriverOption } from "#src/customers/rules/customerRecords.ts";
import { roleLabel } from "#src/store/rules/roles.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Avatar, initialsOf } from "#src/ui/display/Avatar.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";

interface DriverListProps {
  options: readonly DeliveryDriverOption[];
  currentUserId: string | null;
  /** Null sends the delivery out without a driver. */
  onSelect(driverUserId: string | null): void;
}

interface DeliveryDriverPickerProps extends DriverListProps {
  visible: boolean;
  busy?: boolean;
  onClose(): void;
}

/**
 * `list` collects what `DriverList` needs and is passed to it unchanged; the footer button takes
 * its `onSelect` from there as well.
 */
export function DeliveryDriverPicker({ visible, busy = false, onClose, ...list }: DeliveryDriverPickerProps) {
  return (
    <AdaptiveSheet
      closeButton
      visible={visible}
      title="¿Quién la lleva?"
      subtitle="Asigna el repartidor para la salida a domicilio."
      footer={
        !busy && (
          <Button
            full
            variant="link"
            label="Salir sin asignar repartidor"
            onPress={() => list.onSelect(null)}
          />
        )
      }
      onClose={onClose}
    >
      {busy ? (
        <Row justify="center" padding={32}>
          <Spinner size={28} color="accent" />
        </Row>
      ) : (
        <DriverList {...list} />
      )}
    </AdaptiveSheet>
  );
}

function DriverList({ options, currentUserId, onSelect }: DriverListProps) {
  // With no options the footer button is still there, so the delivery can go out without a driver.
  if (options.length === 0) return <Muted align="center">No hay empleados disponibles para asignar.</Muted>;
  // Stays undefined when the user is not among the options or `currentUserId` is null, and then
  // the "Yo la llevo" row is left out.
  const me = options.find(({ id }) => id === currentUserId);
  // Comparing the objects works because `me` comes out of the same array. Options a, b and c with
  // the user b give b on top and a, c below; without `me`, nothing is filtered out.
  const others = options.filter((option) => option !== me);
  return (
    <ListCard>
      {me && (
        <ListRow
          selected
          left={<Avatar initials={initialsOf(me.displayName)} />}
          title="Yo la llevo"
          subtitle={me.displayName}
          onPress={() => onSelect(me.id)}
        />
      )}
      {others.map(({ id, displayName, role }) => (
        <ListRow
          key={id}
          left={<Avatar initials={initialsOf(displayName)} tone="ink" />}
          title={displayName}
          subtitle={roleLabel(role)}
          onPress={() => onSelect(id)}
        />
      ))}
    </ListCard>
  );
}
