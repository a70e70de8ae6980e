/*
 * Gives the shapes of what a table action can choose from, and the check that stops an action the
 * employee may not take alone. The check passes the openers of the affected bills to the shared
 * authorization rule and turns its verdict into an error or a silent return.
 */
import type { AuditActor } from "#src/identity/rules/audit/auditEvent.ts";
import {
  assertSensitiveActionAuthorized,
  getTableActionAuthorization,
  type TableAction,
} from "#src/identity/rules/sensitiveActions.ts";
import type { OrderStatus } from "#src/store/rules/orderVocabulary.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import type { OrderRow } from "../orderRecords.ts";

export type TableActionWaiter = { id: string; displayName: string; role: UserRole };

export type TableActionTable = {
  id: string;
  number: string;
  seats: number;
  roomId: string;
  roomName: string;
};

export type TableActionOccupiedTable = TableActionTable & {
  orderId: string;
  status: OrderStatus;
  total: number;
  openedByUserId: string | null;
  openedByDisplayName: string | null;
};

export type TableActionOptions = {
  waiters: TableActionWaiter[];
  freeTables: TableActionTable[];
  occupiedTables: TableActionOccupiedTable[];
};

function pinRequiredMessage(action: TableAction): string {
  return action === "order.waiter.transfer"
    ? "Transferir una cuenta requiere el PIN de un gerente."
    : "Esta cuenta es de otro mesero. Pide el PIN de un gerente.";
}

/**
 * Pass every bill that the action touches, since the verdict depends on who opened them; a merge
 * has two.
 */
export function assertTableActionAllowed(
  action: TableAction,
  actor: Pick<AuditActor, "userId" | "role">,
  orders: readonly Pick<OrderRow, "opened_by_user_id">[],
): void {
  const openers = orders.map((order) => ({ openedByUserId: order.opened_by_user_id }));
  const authorization = getTableActionAuthorization(action, actor.role, actor.userId, openers);
  if (authorization === "requires_manager_pin") throw new Error(pinRequiredMessage(action));
  // A PIN can solve the case above, so it gets its own message. A forbidden action is left to the
  // shared assertion for its error.
  if (authorization === "forbidden") assertSensitiveActionAuthorized(actor.role, { action });
}
