/*
 * Gives a short view of the active kitchen tickets, with a pill that leads to the kitchen screen.
 * The pill and the rows read the same array, in the order it arrives, and an empty one shows an
 * idle message. Each row works out its ticket's age when it renders and colours it by urgency.
 */
import type { KdsTicket } from "#src/orders/rules/kds/kdsTickets.ts";
import { URGENCY_TONES } from "#src/orders/rules/kds/ticketCard.ts";
import { kdsTicketAge } from "#src/orders/rules/kitchen/kitchenTiming.ts";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import styles from "./Home.module.css";

const TICKETS_SHOWN = 3;
const LINES_SHOWN = 2;

export function KitchenNowCard({ tickets }: { tickets: readonly KdsTicket[] }) {
  // The pill counts all tickets, not just the rows shown: with five tickets it reads "En vivo · 5"
  // above three rows.
  const live = (
    <Pressable
      className={styles.live}
      accessibilityLabel="Ir a Cocina"
      onPress={() => router.push("/(tabs)/kds")}
    >
      <Pill dot tone="success">{`En vivo · ${tickets.length}`}</Pill>
    </Pressable>
  );
  return (
    <TitledCard title="Ahora en cocina" className={styles.kitchen} right={live}>
      {tickets.length === 0 && (
        <Stack align="center" padding="8px 0">
          <div className={styles.idleKitchenIcon}>
            <IconTile name="flame" tone="neutral" size={52} />
          </div>
          <Muted align="center">Sin comandas activas en este momento.</Muted>
        </Stack>
      )}
      {tickets.slice(0, TICKETS_SHOWN).map((ticket) => (
        <TicketRow key={ticket.id} ticket={ticket} />
      ))}
    </TitledCard>
  );
}

function TicketRow({ ticket }: { ticket: KdsTicket }) {
  // Further lines are left out without a hint: 2× Taco, 1× Sopa and 1× Flan become "2× Taco, 1×
  // Sopa".
  const dishes = ticket.lines.slice(0, LINES_SHOWN).map((line) => `${line.quantity}× ${line.kitchenName}`);
  // The clock is read during render and no timer runs here, so the elapsed label moves on only
  // when the row renders again.
  const age = kdsTicketAge({
    createdAtIso: ticket.createdAt,
    expectedReadyAtIso: ticket.expectedReadyAt,
    nowMs: Date.now(),
  });
  // A ticket without a table number is labelled as takeaway, and one without lines shows that
  // label alone.
  return (
    <Row gap={12} className={styles.ticket}>
      <Text grow size={13} color="ink2" lines={2}>
        <Text weight={700} color="ink1">
          {ticket.tableNumber ? `Mesa ${ticket.tableNumber}` : "Para llevar"}
        </Text>
        {dishes.length > 0 && ` · ${dishes.join(", ")}`}
      </Text>
      <Pill tone={URGENCY_TONES[age.urgency]}>{age.elapsedLabel}</Pill>
    </Row>
  );
}
