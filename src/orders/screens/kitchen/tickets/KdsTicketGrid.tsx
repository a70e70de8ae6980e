/*
 * Lays the tickets out in columns that follow the window's width and animates the cards when some
 * have left. After each render it measures the cards, compares their places with those of the
 * render before and hands both to the animation. Ticket ids serve as keys, so a remaining card
 * keeps its element and can be matched between the two measurements.
 */
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { sumBy } from "#src/lib/numbers.ts";
import { KDS_GRID_GAP, resolveKdsColumns } from "#src/ui/layout/metrics.ts";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Grid } from "#src/ui/layout/Stack.tsx";
import { useWindowSize } from "#src/ui/layout/viewport.ts";
import type { KdsTicket } from "../../../rules/kds/kdsTickets.ts";
import { animateCardChanges, type CardPlaces, measureCards } from "./cardMotion.ts";

interface KdsTicketGridProps {
  tickets: readonly KdsTicket[];
  children(ticket: KdsTicket): ReactNode;
}

export function KdsTicketGrid({ tickets, children: renderCard }: KdsTicketGridProps) {
  const columns = resolveKdsColumns(useWindowSize().width);
  const board = useRef<HTMLDivElement>(null);
  const places = useRef<CardPlaces>(new Map());

  // Has no dependency list on purpose of keeping the places current after every render. It runs
  // before the browser paints, so a moved card can be put back at its old place before it is seen
  // at the new one.
  useLayoutEffect(() => {
    if (!board.current) return;
    const before = places.current;
    places.current = measureCards(board.current.querySelectorAll<HTMLElement>("[data-card]"));
    animateCardChanges(board.current, before, places.current);
  });

  // The ref is still empty during the first render and filled in later ones.
  const opening = !board.current;
  // The relative position makes the board the origin for the copies of departed cards, and the
  // clipping cuts off their sideways exit.
  return (
    <div ref={board} style={{ position: "relative", overflowX: "clip" }}>
      <Grid columns={columns} gap={KDS_GRID_GAP} align="start">
        {tickets.map((ticket, place) => (
          <Settling
            key={ticket.id}
            data-card
            awaited={opening}
            layout={`${place} ${countDishes([ticket, ...tickets.slice(0, place - (place % columns))])}`}
          >
            {renderCard(ticket)}
          </Settling>
        ))}
      </Grid>
    </div>
  );
}

/** A dish that leaves moves the rest of its own card and the rows below, and a ticket all that come after it. */
function countDishes(tickets: readonly KdsTicket[]): number {
  // With three columns, the card at place 4 counts its own dishes and those of places 0 to 2, the
  // full row above. At two dishes each, its layout text is "4 8".
  return sumBy(tickets, ({ lines }) => lines.length);
}
