import { wholeAmount } from "#src/lib/numbers.ts";
import { isManagerRole, ROLE_LABELS, type UserRole } from "#src/store/rules/roles.ts";

/** A discount of more cents than this needs a manager. */
const DISCOUNT_ELEVATION_THRESHOLD = 10_000;
/** A cash movement of more cents than this needs a manager. */
const CASH_MOVEMENT_ELEVATION_THRESHOLD = 50_000;

type RoleGroup = readonly UserRole[];

const OWNER_ONLY: RoleGroup = ["owner"];
const ADMINISTRATORS: RoleGroup = [...OWNER_ONLY, "admin"];
const MANAGERS: RoleGroup = [...ADMINISTRATORS, "manager"];
const CASH_STAFF: RoleGroup = [...MANAGERS, "cashier"];
const DINE_IN_ORDER_TAKERS: RoleGroup = [...MANAGERS, "server"];
const ORDER_TAKERS: RoleGroup = [...CASH_STAFF, "server"];
const ALL_STAFF: RoleGroup = [...ORDER_TAKERS, "kitchen", "kitchen_manager"];

const ROLES_BY_ACTION = {
  "order.discount.apply": ORDER_TAKERS,
  "order.line.discount.apply": ORDER_TAKERS,
  "order.payment.register": ORDER_TAKERS,
  "order.table.move": DINE_IN_ORDER_TAKERS,
  "order.merge": DINE_IN_ORDER_TAKERS,
  "cash.shift.open": CASH_STAFF,
  "cash.shift.close": CASH_STAFF,
  "cash.movement.create": CASH_STAFF,
  "user.create": ADMINISTRATORS,
  "user.role.update": ADMINISTRATORS,
  "user.pin.update": ADMINISTRATORS,
  "user.access.block": ADMINISTRATORS,
  "user.access.unblock": ADMINISTRATORS,
  "branch.configure": ADMINISTRATORS,
  "branch.delete": ADMINISTRATORS,
  "staff.clock.manage": ALL_STAFF,
  "account.delete": OWNER_ONLY,
  "order.line.cancel": MANAGERS,
  "order.line.correct": MANAGERS,
  "order.cancel": MANAGERS,
  "order.price.change": MANAGERS,
  "order.payment.cancel": MANAGERS,
  "order.payment.refund": MANAGERS,
  "order.reopen": MANAGERS,
  "print.job.requeue": MANAGERS,
  "audit.export": MANAGERS,
  "staff.report.view": MANAGERS,
  "admin.web.access": MANAGERS,
  "order.waiter.transfer": MANAGERS,
  "cash.shift.stale_continue": MANAGERS,
  "cash.day.close": MANAGERS,
  "cash.register.configure": MANAGERS,
  "cash.register.delete": MANAGERS,
  "cash.drawer.configure": MANAGERS,
  "cash.drawer.open": MANAGERS,
  "payment.terminal.configure": MANAGERS,
  "payment.terminal.delete": MANAGERS,
  "printer.configure": MANAGERS,
  "printer.delete": MANAGERS,
  "engagement.configure": MANAGERS,
  "engagement.gift_card.issue": MANAGERS,
  "engagement.gift_card.void": MANAGERS,
  "table.layout.update": MANAGERS,
  "room.configure": MANAGERS,
  "room.delete": MANAGERS,
  "table.configure": MANAGERS,
  "table.delete": MANAGERS,
  "configuration.update": MANAGERS,
  "record.delete": MANAGERS,
  "device.access.block": MANAGERS,
  "device.access.unblock": MANAGERS,
  "device.link.create": MANAGERS,
} satisfies Record<string, RoleGroup>;

export type SensitiveAction = keyof typeof ROLES_BY_ACTION;

/** Above these amounts the action is left to managers. */
const ELEVATION_THRESHOLDS: Partial<Record<SensitiveAction, number>> = {
  "order.discount.apply": DISCOUNT_ELEVATION_THRESHOLD,
  "order.line.discount.apply": DISCOUNT_ELEVATION_THRESHOLD,
  "cash.movement.create": CASH_MOVEMENT_ELEVATION_THRESHOLD,
};

export interface SensitiveActionRequest {
  action: SensitiveAction;
  /** Cents. Only discounts and cash movements depend on it. */
  amount?: number | null;
}

/** Who may perform the action, or authorize it with a PIN. Nobody may perform an unknown one. */
function getRequiredRolesForSensitiveAction({ action, amount }: SensitiveActionRequest): RoleGroup {
  if (!Object.hasOwn(ROLES_BY_ACTION, action)) return [];
  const threshold = ELEVATION_THRESHOLDS[action] ?? Number.POSITIVE_INFINITY;
  return wholeAmount(amount) > threshold ? MANAGERS : ROLES_BY_ACTION[action];
}

export function canAuthorizeSensitiveAction(role: UserRole, request: SensitiveActionRequest): boolean {
  return getRequiredRolesForSensitiveAction(request).includes(role);
}

export function assertSensitiveActionAuthorized(role: UserRole, request: SensitiveActionRequest): void {
  if (canAuthorizeSensitiveAction(role, request)) return;
  const labels = getRequiredRolesForSensitiveAction(request).map((required) => ROLE_LABELS[required]);
  const alternatives = labels.join(", ").replace(/, (?=[^,]*$)/, " o ");
  throw new Error(`Esta acción requiere autorización de ${alternatives}.`);
}

/** Who may take takeout and delivery orders. */
export function canEnterOrders(role: UserRole): boolean {
  return ORDER_TAKERS.includes(role);
}

/** Who may open tables or be handed one: every order taker but the cashier. */
export function canEnterDineInOrders(role: UserRole): boolean {
  return DINE_IN_ORDER_TAKERS.includes(role);
}

export type TableAction = Extract<
  SensitiveAction,
  "order.table.move" | "order.merge" | "order.waiter.transfer"
>;
export type TableActionAuthorization = "forbidden" | "allowed" | "requires_manager_pin";

/** A waiter moves or merges only their own orders alone, and never hands a table over without a manager. */
export function getTableActionAuthorization(
  action: TableAction,
  role: UserRole,
  userId: string,
  orders: readonly { openedByUserId?: string | null }[],
): TableActionAuthorization {
  if (!canEnterDineInOrders(role)) return "forbidden";
  if (isManagerRole(role)) return "allowed";
  if (action === "order.waiter.transfer") return "requires_manager_pin";
  return orders.every((order) => order.openedByUserId === userId) ? "allowed" : "requires_manager_pin";
}
