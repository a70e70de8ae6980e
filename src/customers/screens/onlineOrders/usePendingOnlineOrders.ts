import type { DependencyList } from "react";
import { platformFetch } from "#src/store/api/http.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { loadOperatingBranchId } from "#src/store/workspace/deviceSettings.ts";
import { type Load, type LoadOptions, useLoad } from "#src/ui/hooks/useLoad.ts";
import { loadPendingCustomerOrders } from "../../api/customerOrdersClient.ts";
import { requireStaffSession } from "../../api/staffApi.ts";
import type { PublicCustomerOrder } from "../../rules/publicOrders.ts";

const POLL_MS = 30_000;
const PIN_NEEDED = "Para ver los pedidos online, vuelve a ingresar tu PIN con conexión a internet.";

/**
 * What the panel of online orders lists. A failed reload leaves the last list beside its error, since the customers on
 * it still wait.
 */
export function usePendingOnlineOrders(
  enabled: boolean,
  deps: DependencyList,
  options?: Pick<LoadOptions, "onFocus">,
): Load<PublicCustomerOrder[]> {
  const load = async () => {
    // Without a session nothing would be asked, and an empty list would say too much.
    await requireStaffSession(PIN_NEEDED);
    const branchId = await loadOperatingBranchId(await getLocalDatabase());
    return loadPendingCustomerOrders(platformFetch, branchId);
  };
  return useLoad(enabled ? load : null, deps, {
    ...options,
    everyMs: POLL_MS,
    keepDataOnError: true,
    fallbackError: "No se pudieron cargar pedidos externos.",
  });
}
