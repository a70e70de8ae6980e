/*
 * Lets the user assign a customer to the order, or none, from a horizontal strip of tiles. The
 * scroll position is turned into a slot number, and only the tiles around that slot are rendered,
 * while width and padding stand in for the rest. A press calls charge.assignCustomer, and the
 * active tile follows the customer id on the order.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { cx } from "#src/ui/classNames.ts";
import edges from "#src/ui/layout/scrollEdges.module.css";
import { describeCustomer } from "../../../rules/charge/customerDetail.ts";
import { ChoiceTile } from "../ChoiceTile.tsx";
import type { LoadedCharge } from "../flow/useCharge.ts";
import styles from "./CustomerCard.module.css";
import { ReviewCard } from "./ReviewCard.tsx";

const TILE_WIDTH = 132;
/**
 * A slot is a tile plus its spacing, 140 pixels. Scroll offset, total width and padding all count
 * in slots, so the spacing in the styles has to agree with the 8 here.
 */
const SLOT_WIDTH = TILE_WIDTH + 8;
/** Drawn on each side of the scroll position: more than the widest card shows. */
const TILES_IN_REACH = 12;

export function CustomerCard({ charge }: { charge: LoadedCharge }) {
  if (charge.bill.engagementOptions.customers.length === 0) return null;
  return (
    <ReviewCard title="Cliente y lealtad">
      <CustomerStrip charge={charge} />
    </ReviewCard>
  );
}

/** A restaurant can have thousands of customers, so only those near the visible ones are drawn. */
function CustomerStrip({ charge }: { charge: LoadedCharge }) {
  const { order, engagementOptions } = charge.bill;
  // The leading null is the "Sin cliente" choice at slot 0, so the first customer sits at slot 1.
  const choices = [null, ...engagementOptions.customers];
  // An order without a customer matches slot 0. An id that is not in the list gives -1, which
  // marks no tile as active.
  const chosen = choices.findIndex((customer) => (customer?.id ?? null) === order.customer_id);
  // Fixed at mount, so assigning another customer later does not move the strip under the user's
  // finger. It starts one slot early to keep the left neighbour in view; the maximum turns both -1
  // and 0 into slot 0.
  const [openingSlot] = useState(Math.max(0, chosen - 1));
  const [scrolledSlot, setScrolledSlot] = useState(openingSlot);
  const strip = useRef<HTMLDivElement>(null);
  // A layout effect runs before the browser paints, so the strip does not flash at its start
  // before jumping to the chosen customer.
  useLayoutEffect(() => {
    strip.current?.scrollTo({ left: openingSlot * SLOT_WIDTH });
  }, [openingSlot]);

  // At slot 29 this is 17: slots 17 to 40 are drawn behind 2380 pixels of padding. Neighbours for
  // describeCustomer are read from the full list by first + offset, so tiles at the edge of the
  // window get theirs too.
  const first = Math.max(0, scrolledSlot - TILES_IN_REACH);
  return (
    <div
      ref={strip}
      className={cx(styles.strip, edges.fadedWhereMore)}
      onScroll={(event) => setScrolledSlot(Math.floor(event.currentTarget.scrollLeft / SLOT_WIDTH))}
    >
      <div
        className={styles.tiles}
        style={{ width: choices.length * SLOT_WIDTH, paddingLeft: first * SLOT_WIDTH }}
      >
        {choices.slice(first, scrolledSlot + TILES_IN_REACH).map((customer, offset) => (
          <ChoiceTile
            key={customer?.id ?? ""}
            label={customer?.name ?? "Sin cliente"}
            detail={
              customer !== null &&
              describeCustomer(customer, [choices[first + offset - 1], choices[first + offset + 1]])
            }
            active={first + offset === chosen}
            disabled={charge.busy}
            style={{ width: TILE_WIDTH }}
            onPress={() => charge.assignCustomer(order.id, customer?.id ?? null)}
          />
        ))}
      </div>
    </div>
  );
}
