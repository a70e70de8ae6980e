/*
 * Turns presses on a ticket card into changes in the local database. All actions run through one
 * wrapper that marks the card busy, checks whether its lines were corrected, makes the change,
 * reloads the board locally and then asks for a sync. The returned function is called per ticket
 * and builds that card's handlers together with its busy state.
 */
import { useState } from "react";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import {
  markKitchenTicketLineReady,
  recallKitchenTicket,
  updateKitchenTicketStatus,
} from "../../data/kitchen/kitchenTickets.ts";
import { markOrderLineServed, wereCorrected } from "../../data/kitchen/serving.ts";
import { directKdsAlertEvent } from "../../rules/kds/alertEvents.ts";
import { type KdsTicket, splitMergedLineId } from "../../rules/kds/kdsTickets.ts";
import type { KdsNotice, KitchenAlerts } from "./useKitchenAlerts.ts";
import type { KitchenBoard } from "./useKitchenBoard.ts";

const TICKET_CHANGED: KdsNotice = { message: "La comanda cambió. Revísala.", tone: "warning" };

/** Gives each card its buttons' actions and what it is busy with. */
export function useTicketActions(board: KitchenBoard, alerts: KitchenAlerts, onRecalled: () => void) {
  const [working, setWorking] = useState<{ ticketId: string; lineId?: string } | null>(null);

  return (ticket: KdsTicket) => {
    // Raises a single event directly, without waiting for the board's watch to notice the change.
    const announce = (type: "ready" | "recall") => alerts.raise([directKdsAlertEvent(type, ticket)]);

    async function act(
      change: (db: LocalDatabase) => Promise<unknown>,
      { lineId, suppressAlerts = true }: { lineId?: string; suppressAlerts?: boolean } = {},
    ): Promise<void> {
      setWorking({ ticketId: ticket.id, lineId });
      try {
        const db = await getLocalDatabase();
        // The change was meant for the lines on screen, so it is skipped if they have been
        // corrected. The reload below still follows and brings the current lines onto the card.
        if (await wereCorrected(db, ticket.lines)) alerts.setNotice(TICKET_CHANGED);
        else await change(db);
        // Going without the network shows the local change at once, and a running pull cannot
        // cause this reload to be dropped.
        await board.reload({ network: false, suppressAlerts });
        requestSync("kds");
      } catch {
        // The card stays as it was, and its button can be pressed again.
      } finally {
        // Also runs after a failure, which is what makes the buttons available again.
        setWorking(null);
      }
    }

    async function markReady(db: LocalDatabase): Promise<void> {
      await updateKitchenTicketStatus(db, ticket.id, "ready");
      // Comes after the write, so a failed update makes no sound.
      announce("ready");
    }

    async function markServed(db: LocalDatabase): Promise<void> {
      await updateKitchenTicketStatus(db, ticket.id, "served");
      alerts.setNotice({ message: "Comanda marcada como servida.", tone: "success" });
    }

    async function recall(db: LocalDatabase): Promise<void> {
      await recallKitchenTicket(db, ticket.id);
      announce("recall");
      onRecalled();
    }

    async function markLineReady(db: LocalDatabase, lineId: string): Promise<void> {
      const result = await markKitchenTicketLineReady(db, ticket.id, lineId);
      // Marking one line doesn't always announce the ticket: only a result with the status "ready"
      // does, and a missing result stays silent.
      if (result?.status === "ready") announce("ready");
    }

    const busy = working?.ticketId === ticket.id;
    return {
      busy,
      busyLineId: busy ? working.lineId : undefined,
      onCooking: () => act((db) => updateKitchenTicketStatus(db, ticket.id, "cooking")),
      onReady: () => act(markReady),
      onServed: () => act(markServed),
      // The only action whose reload leaves alerts on; the others rely on the default that
      // suppresses them.
      onRecall: () => act(recall, { suppressAlerts: false }),
      // The line's id goes to the wrapper as well, so the card can tell which of its lines is
      // busy.
      onLineReady: (lineId: string) => act((db) => markLineReady(db, lineId), { lineId }),
      onLineServed: (lineId: string) => act((db) => markLinesServed(db, lineId), { lineId }),
    };
  };
}

async function markLinesServed(db: LocalDatabase, mergedLineId: string): Promise<void> {
  // One line on a card can stand for several order lines. They are marked one after another, and a
  // failure ends the loop and reaches the wrapper's catch.
  for (const lineId of splitMergedLineId(mergedLineId)) await markOrderLineServed(db, lineId);
}
