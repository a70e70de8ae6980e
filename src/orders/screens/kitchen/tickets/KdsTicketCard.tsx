/*
 * Draws one kitchen ticket: a header with its age and status, its lines, and a footer button for
 * the next step. The ticket's status picks that step from a table, which also names the handler to
 * call. The card changes nothing itself; presses go to the parent, and the new status comes back
 * in the ticket. It is memoized with its own comparison, so a new prop that affects the drawing
 * must be added there too.
 */
import { memo } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Display, Mono, Text } from "#src/ui/display/Text.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Row, Spacer } from "#src/ui/layout/Stack.tsx";
import { useIsTablet } from "#src/ui/layout/viewport.ts";
import type { KdsTicket } from "../../../rules/kds/kdsTickets.ts";
import { getKdsTicketStatusMeta } from "../../../rules/kds/statusMeta.ts";
import { describeKdsTicket, kdsAgePill } from "../../../rules/kds/ticketCard.ts";
import { resolveKdsCardSizes } from "./cardSizes.ts";
import { KdsStatusPill } from "./KdsStatusPill.tsx";
import styles from "./KdsTicketCard.module.css";
import { KdsNote, KdsTicketLine } from "./KdsTicketLine.tsx";

interface KdsTicketCardProps {
  ticket: KdsTicket;
  nowMs: number;
  fontScale: number;
  /**
   * Also true while a single line is being changed, so the footer shows its spinner then as well.
   */
  busy: boolean;
  /**
   * Picks the line whose button is blocked. Undefined when the whole ticket is being changed.
   */
  busyLineId?: string;
  onCooking(): unknown;
  onReady(): unknown;
  onServed(): unknown;
  onRecall(): unknown;
  onLineReady(lineId: string): unknown;
  onLineServed(lineId: string): unknown;
}

/**
 * Keyed by ticket status. Each action is the name of a handler prop, and the const assertion keeps
 * those names literal so that they can index the handlers with type checking.
 */
const NEXT_STEPS = {
  new: { label: "Empezar", variant: "ink", action: "onCooking" },
  cooking: { label: "Marcar todo listo", variant: "primary", action: "onReady" },
  ready: { label: "Marcar servido", variant: "ink", action: "onServed" },
  served: { label: "Regresar a listo", variant: "secondary", action: "onRecall" },
} as const;

export const KdsTicketCard = memo(function KdsTicketCard({
  ticket,
  nowMs,
  fontScale,
  busy,
  busyLineId,
  ...actions
}: KdsTicketCardProps) {
  const sizes = resolveKdsCardSizes(useIsTablet(), fontScale);
  const { title, number, waiter, pickup } = describeKdsTicket(ticket);
  // A danger tone does more than color the pill: it also marks the card as late for the
  // stylesheet. With other tones the attribute is left out altogether.
  const age = kdsAgePill(ticket, nowMs);
  // Only the label and variant are spread into the button; the action is taken out first because
  // it is a key, not a button prop.
  const { action, ...step } = NEXT_STEPS[ticket.status];

  return (
    <article className={styles.card} aria-label={title} data-late={age.tone === "danger" || undefined}>
      <header className={styles.header}>
        <Row>
          <Display as="h2" size={sizes.title}>
            {title}
          </Display>
          <Mono size={sizes.number} color="ink3" style={{ flex: "none" }}>
            {number}
          </Mono>
          <Spacer />
          <Pill size="md" tone={age.tone}>
            {age.label}
          </Pill>
        </Row>
        {pickup && (
          <Text size={sizes.quantity} weight={700}>
            {pickup}
          </Text>
        )}
        <Row gap={6} wrap>
          <KdsStatusPill {...getKdsTicketStatusMeta(ticket.status)} />
          {waiter && <Pill>{waiter}</Pill>}
        </Row>
        {ticket.customerNote && <KdsNote>{`Cliente: ${ticket.customerNote}`}</KdsNote>}
      </header>
      <ul className={styles.lines}>
        {ticket.lines.map((line) => (
          <KdsTicketLine
            key={line.id}
            line={line}
            ticketStatus={ticket.status}
            sizes={sizes}
            busy={line.id === busyLineId}
            onReady={() => actions.onLineReady(line.id)}
            onServed={() => actions.onLineServed(line.id)}
          />
        ))}
      </ul>
      <footer className={styles.footer}>
        {busy ? (
          <Spinner size={24} color="accent" />
        ) : (
          // It is new after a press here, and takes the next one at once. A colleague's press has to settle.
          <Settling awaited layout={ticket.status} className={styles.next}>
            <Button {...step} full className={styles.step} onPress={actions[action]} />
          </Settling>
        )}
      </footer>
    </article>
  );
}, drawsTheSame);

/**
 * Every reload and every tick of the clock reaches all the cards, and changes few. The actions are not
 * compared: they must depend on nothing but the card's ticket.
 */
function drawsTheSame(before: KdsTicketCardProps, after: KdsTicketCardProps): boolean {
  // Reloaded tickets are new objects even when nothing in them has changed, so identity alone
  // would redraw every card. The text comparison runs only when identity fails, and depends on the
  // order of keys.
  const sameText = (left: unknown, right: unknown) =>
    left === right || JSON.stringify(left) === JSON.stringify(right);
  // The time is compared through the age pill it produces: a tick that leaves label and tone as
  // they were draws nothing, although nowMs differs.
  return (
    before.busy === after.busy &&
    before.busyLineId === after.busyLineId &&
    before.fontScale === after.fontScale &&
    sameText(before.ticket, after.ticket) &&
    sameText(kdsAgePill(before.ticket, before.nowMs), kdsAgePill(after.ticket, after.nowMs))
  );
}
