import { canRoleAccessTab } from "#src/identity/rules/roleAccess.ts";
import type { Role } from "#src/identity/rules/roles.ts";

type BluetoothSetupRequest = { userId: string; role: Role; branchId: string };
type Listener = (request: BluetoothSetupRequest) => void;

let listener: Listener | null = null;

/**
 * Makes `next` the one listener, until the function that it answers is called.
 * @public
 */
export function subscribePostLoginBluetoothSetup(next: Listener): () => void {
  listener = next;
  return () => {
    if (listener === next) listener = null;
  };
}

/** Only an employee who takes orders has tickets to print. */
export function requestPostLoginBluetoothSetup(signedIn: {
  userId: string;
  role: Role;
  branchId: string | null;
}): void {
  const { userId, role, branchId } = signedIn;
  const takesOrders = canRoleAccessTab(role, "tables") || canRoleAccessTab(role, "pedidos");
  if (branchId && takesOrders) listener?.({ userId, role, branchId });
}
