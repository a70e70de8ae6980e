/*
 * Takes a table action from the choice of a target to its result on the screen. Opening loads the
 * options into the picker; selecting confirms a merge, checks the employee's authority, asks for a
 * PIN where needed, and writes to the database. Only after the write are a sync requested, the
 * picker closed and the screen updated. Loading and performing both go through the account's
 * `run`.
 */
import { useState } from "react";
import { requirePinnedLocalAuthorization } from "#src/identity/data/localAuthorization.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { requestSync } from "#src/store/syncScheduler.ts";
import { router } from "#src/ui/navigation/router.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import { mergeOrderIntoTable } from "../../../data/tables/mergeOrders.ts";
import { moveOrderToTable } from "../../../data/tables/moveOrder.ts";
import { loadTableActionOptions } from "../../../data/tables/tableActionReads.ts";
import { transferOrderToWaiter } from "../../../data/tables/transferOrder.ts";
import {
  mergeConfirmationBody,
  mergeConfirmationTitle,
  TABLE_ACTION_LABELS,
  TABLE_ACTION_PIN_REASONS,
  type TableActionKind,
  tableActionSuccessMessage,
} from "../../../rules/order/tableActionCopy.ts";
import {
  authorizationOfTableAction,
  buildTableActionSections,
  type TableActionPickerSection,
  type TableActionTarget,
} from "../../../rules/order/tableActionTargets.ts";
import type { OrderRow } from "../../../rules/orderRecords.ts";
import type { OrderAccount } from "../account/useOrderAccount.ts";

type Picker = { kind: TableActionKind; sections: TableActionPickerSection[]; sourceTableNumber: string };

type TableActionRequest = { kind: TableActionKind; order: OrderRow; target: TableActionTarget };

/** Moves the bill to a free table, merges it into another's, or hands it to another waiter. */
export function useTableActions(
  order: OrderRow,
  { load, run, authorization }: OrderAccount,
  { onDone, onNotice }: { onDone(): void; onNotice(text: string): void },
) {
  // Null while the sheet is closed. It is set only once the options have loaded, so a failed first
  // load opens nothing.
  const [picker, setPicker] = useState<Picker | null>(null);
  const close = () => setPicker(null);

  const open = (kind: TableActionKind) =>
    run("table-action", "No se pudieron cargar las opciones.", async (db) => {
      const options = await loadTableActionOptions(db);
      if (!options) throw new Error("No hay restaurante local configurado.");
      // A bill that isn't found among the occupied tables falls back to the table on the screen,
      // and without one to an empty number.
      const source = options.occupiedTables.find((table) => table.orderId === order.id) ?? load.table;
      const sections = buildTableActionSections(kind, options, order);
      setPicker({ kind, sections, sourceTableNumber: source?.number ?? "" });
    });

  async function select(target: TableActionTarget): Promise<void> {
    if (!picker) return;
    // Asked before `run`, so a refusal starts nothing and leaves the picker open for another
    // choice.
    if (picker.kind === "merge" && !(await confirmMerge(picker.sourceTableNumber, target.name))) return;
    const request = { kind: picker.kind, order, target };
    await run("table-action", "No se pudo completar la accion.", async (db) => {
      try {
        // False leaves the picker as it is, so after closing the PIN prompt the waiter can choose
        // again.
        if (await performAuthorized(db, request)) await showResult(request);
      } catch (error) {
        // Closes the picker on failure, then passes the error on to `run`, which was given the
        // fallback text.
        close();
        throw error;
      }
    });
  }

  function confirmMerge(source: string, target: string): Promise<boolean> {
    return askConfirmation({
      title: mergeConfirmationTitle(source, target),
      message: mergeConfirmationBody(source, target, load.otherBills.length > 0),
      confirmLabel: "Juntar",
    });
  }

  /** False when the PIN prompt was closed. */
  async function performAuthorized(db: LocalDatabase, request: TableActionRequest): Promise<boolean> {
    const { kind, target } = request;
    const employee = getCurrentLocalSession();
    if (!employee) return false;
    const verdict = authorizationOfTableAction(kind, employee, order, target);
    // Thrown rather than returned as false, so that it ends like a failed action, with the picker
    // closed.
    if (verdict === "forbidden") throw new Error("Tu rol no puede hacer esta acción.");
    // The employee's own id is recorded as the authorizer here; after a PIN it is the id of
    // whoever the PIN belongs to.
    if (verdict === "allowed") {
      await perform(db, request, employee.userId);
      return true;
    }
    const texts = { title: TABLE_ACTION_LABELS[kind], description: TABLE_ACTION_PIN_REASONS[kind] };
    return authorization.askPin(texts, async (authorizationPin) => {
      // Waiters may move and merge, so only this action's roles make the PIN a manager's.
      const action = "order.waiter.transfer";
      const manager = await requirePinnedLocalAuthorization(db, { action, authorizationPin });
      await perform(db, request, manager.userId);
    });
  }

  // A transferred bill stays on this screen, which takes the notice and reloads. After a move or a
  // merge the screen's address is out of date, so the route is replaced and carries the notice
  // along.
  async function showResult({ kind, target }: TableActionRequest): Promise<void> {
    const notice = tableActionSuccessMessage(kind, target.name);
    requestSync("table_action");
    close();
    onDone();
    if (kind === "transfer") {
      onNotice(notice);
      await load.loadAll();
    } else {
      // A target that has an order, as when bills are merged, gives its id to the new route;
      // otherwise the bill keeps its own.
      const orderId = target.order?.id ?? order.id;
      router.replace({ pathname: "/order", params: { tableId: target.id, orderId, notice } });
    }
  }

  return { picker, open, select, close };
}

/**
 * The meaning of `target.id` depends on the kind: a table for a move or a merge, a user for a
 * transfer.
 */
function perform(db: LocalDatabase, { kind, order, target }: TableActionRequest, authorizedByUserId: string) {
  switch (kind) {
    case "move":
      return moveOrderToTable(db, { orderId: order.id, targetTableId: target.id, authorizedByUserId });
    case "merge":
      return mergeOrderIntoTable(db, {
        sourceOrderId: order.id,
        targetTableId: target.id,
        authorizedByUserId,
      });
    case "transfer":
      return transferOrderToWaiter(db, { orderId: order.id, targetUserId: target.id, authorizedByUserId });
  }
}
