import { canRoleAccessTab } from "#src/identity/rules/roleAccess.ts";

export interface PostLoginBluetoothRequest {
  userId: string;
  role: string;
  branchId: string | null | undefined;
}

type Listener = (request: PostLoginBluetoothRequest & { branchId: string }) => void;

let subscribed: Listener | null = null;

export function canRolePrint(role: string): boolean {
  return canRoleAccessTab(role, "tables") || canRoleAccessTab(role, "pedidos");
}

/** There is one listener at a time: a new one replaces the last. */
export function subscribePostLoginBluetoothSetup(listener: Listener): () => void {
  subscribed = listener;
  return () => {
    if (subscribed === listener) subscribed = null;
  };
}

/** Invites an employee who has just signed in, and who prints, to pair the branch's printers. */
export function requestPostLoginBluetoothSetup({ userId, role, branchId }: PostLoginBluetoothRequest): void {
  if (branchId && canRolePrint(role)) subscribed?.({ userId, role, branchId });
}
