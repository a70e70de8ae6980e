import { useEffect, useRef, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { loadPublicOrderingCustomerOrders } from "../../api/publicOrderingClient.ts";
import type {
  PublicOrderingCustomerAccess,
  PublicOrderingCustomerOrder,
} from "../../rules/storefront/storefront.ts";

const FALLBACK_ERROR = "No se pudo cargar tu historial.";

/** The customer's orders, loaded for each new access and on request. Only the latest load counts. */
export function useOrderHistory(
  token: string,
  access: PublicOrderingCustomerAccess | null,
  onFailure: (failure: unknown, fallback: string) => void,
) {
  const [orders, setOrders] = useState<PublicOrderingCustomerOrder[]>([]);
  const [error, setError] = useState<string | null>(null);
  const [loading, setLoading] = useState(false);
  const latestLoad = useRef<symbol | null>(null);

  const reload = useStableCallback(async () => {
    const thisLoad = access && Symbol();
    latestLoad.current = thisLoad;
    setLoading(access !== null);
    if (!access) return setOrders([]);

    const [outcome] = await Promise.allSettled([loadPublicOrderingCustomerOrders(token, access)]);
    if (latestLoad.current !== thisLoad) return;
    latestLoad.current = null;
    setLoading(false);
    if (outcome.status === "fulfilled") {
      setOrders(outcome.value);
      setError(null);
    } else {
      setError(errorMessage(outcome.reason, FALLBACK_ERROR));
      onFailure(outcome.reason, FALLBACK_ERROR);
    }
  });

  useEffect(() => void reload(), [access, reload]);

  function putFirst(order: PublicOrderingCustomerOrder): void {
    setOrders((listed) => [order, ...listed.filter(({ id }) => id !== order.id)]);
    // An earlier failure would seem to be about this order.
    setError(null);
    // The orders that it left out would look lost, and a load that began before this one would take it off again.
    if (error || latestLoad.current) void reload();
  }

  return { orders, error, loading, reload, putFirst };
}
