/*
 * Decides how a line of the account is changed or removed, and holds the one cancellation being
 * filled in. The removal action of the line picks the path: a refusal, a cancellation to fill in,
 * or a quantity of zero written at once. A cancellation is confirmed only after its line, reason
 * and answer have been checked, and is written inside the authorization. Writes go through the
 * account's run, which turns a failure into a message or a dialog, and the order is loaded again
 * after each of them.
 */
import { useState } from "react";
import { cancelOrderLineWithReason } from "../../../data/lines/lineCancellation.ts";
import { updateOrderLineQuantity } from "../../../data/orderEdits.ts";
import { activeLinesOf } from "../../../rules/order/orderCapture.ts";
import type { OrderDetails, OrderLine } from "../../../rules/orderRecords.ts";
import { getOrderLineRemovalAction } from "../../../rules/orderStatusRules.ts";
import { linePinTexts, type OrderAccount } from "./useOrderAccount.ts";

/** `wasPrepared` is null until the waiter has answered. */
export type Cancellation = { lineId: string; reason: string; wasPrepared: boolean | null };

export type AccountLines = ReturnType<typeof useAccountLines>;

/** An unsent line is changed or deleted on the spot; a sent one is cancelled with a reason. */
export function useAccountLines(
  order: OrderDetails,
  account: OrderAccount,
  onNotice: (text: string) => void,
) {
  const { load, run, setMessage } = account;
  const [cancellation, setCancellation] = useState<Cancellation | null>(null);
  // Looked up again at each render, so it is undefined while no cancellation is open, and also
  // once a reload no longer brings the line.
  const cancelTarget = order.lines.find((line) => line.id === cancellation?.lineId);

  function closeSheet(): void {
    setCancellation(null);
    account.close();
  }

  /** With its last line the sheet goes too, and what it would have said is told on the screen. */
  function closeWithoutLines(done: string): void {
    // `order` is the one from the render in which the action began, so it still counts the line
    // just removed: 1 means that none is left, while 2 keeps the sheet open.
    if (activeLinesOf(order).length !== 1) return;
    closeSheet();
    onNotice(done);
  }

  function remove(line: OrderLine): unknown {
    const action = getOrderLineRemovalAction(line);
    if (action === "locked") {
      return setMessage("Esta línea ya tiene pago aplicado o esta cancelada. Revisala desde Cobrar.");
    }
    if (action === "cancel_with_authorization") {
      setMessage("");
      return setCancellation({ lineId: line.id, reason: "", wasPrepared: null });
    }
    return run(`line:${line.id}`, "No se pudo eliminar el producto.", async (db) => {
      await updateOrderLineQuantity(db, line.id, 0);
      await load.reloadOrder();
      const done = "Producto eliminado de la cuenta.";
      setMessage(done);
      closeWithoutLines(done);
    });
  }

  function changeQuantity(line: OrderLine, quantity: number): unknown {
    // Stepping down from 1 gives 0 and takes the removal path, so a sent line asks for a reason
    // instead of being set to zero.
    if (quantity <= 0) return remove(line);
    return run(`line:${line.id}`, "No se pudo actualizar la cantidad.", async (db) => {
      await updateOrderLineQuantity(db, line.id, quantity);
      await load.reloadOrder();
    });
  }

  function confirmCancellation(): unknown {
    if (!cancellation) return;
    const { lineId, reason, wasPrepared } = cancellation;
    // The order can change while the reason is being written, so the rule is asked again: a line
    // that has become "locked" since then is refused here.
    if (!cancelTarget || getOrderLineRemovalAction(cancelTarget) !== "cancel_with_authorization") {
      return setMessage("Este producto ya no se puede cancelar desde esta cuenta.");
    }
    if (!reason.trim()) return setMessage("Escribe el motivo de la cancelación antes de continuar.");
    // Compared with null because false is a valid answer.
    if (wasPrepared === null) return setMessage("Indica si el producto ya se había preparado.");

    const { name, quantity, unitPrice } = cancelTarget;
    return run(`cancel:${lineId}`, "No se pudo cancelar la línea.", async (db) => {
      const cancelled = await account.authorization.run(
        { action: "order.line.cancel", amount: quantity * unitPrice, ...linePinTexts(name) },
        (_, authorizedByUserId) =>
          cancelOrderLineWithReason(db, { lineId, reason, wasPrepared, authorizedByUserId }),
      );
      // Without a result the cancellation stays open with what was filled in, and nothing is
      // reported.
      if (!cancelled) return;
      setCancellation(null);
      await load.loadAll();
      const done = "Producto cancelado y auditado.";
      // Not awaited, so the busy key does not wait for a printer. The message is set before the
      // first wait inside it; if the sheet then closes and clears that text, a later kitchen
      // success is not added to it.
      void account.reportWithNotice(done, lineId, "CANCELADO");
      closeWithoutLines(done);
    });
  }

  return {
    remove,
    changeQuantity,
    cancellation,
    cancelTarget,
    setCancellation,
    confirmCancellation,
    closeSheet,
  };
}
