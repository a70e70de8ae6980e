import type { DependencyList } from "react";
import { platformFetch } from "#src/store/api/http.ts";
import { type Load, type LoadOptions, useLoad } from "#src/ui/hooks/useLoad.ts";
import { loadPendingCustomerOrders } from "../../api/customerOrdersClient.ts";
import { requireStaffSession } from "../../api/staffApi.ts";
import type { PublicCustomerOrder } from "../../rules/publicOrders.ts";

const POLL_MS = 30_000;
const PIN_NEEDED = "Para ver los pedidos online, vuelve a ingresar tu PIN con conexión a internet.";

/**
 * What the panel of online orders lists. A failed reload leaves the last list beside its error, since the customers on
 * it still wait. It waits itself while the branch is null, which its screen has yet to load.
 */
export function usePendingOnlineOrders(
  findBranchId: (() => Promise<string | null | undefined>) | null,
  deps: DependencyList,
  options?: Pick<LoadOptions, "onFocus">,
): Load<PublicCustomerOrder[]> {
  const load = async () => {
    // Without a session nothing would be asked, and an empty list would say too much.
    await requireStaffSession(PIN_NEEDED);
    return loadPendingCustomerOrders(platformFetch, await findBranchId?.());
  };
  return useLoad(findBranchId && load, deps, {
    ...options,
    everyMs: POLL_MS,
    keepDataOnError: true,
    fallbackError: "No se pudieron cargar pedidos externos.",
  });
}
