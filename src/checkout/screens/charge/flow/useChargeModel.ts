import { useCallback, useRef, useState } from "react";
import { createLock } from "#src/lib/createLock.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useFocusEffect } from "#src/ui/navigation/screenHooks.ts";
import { loadChargeBill } from "../../../data/charge/loadChargeBill.ts";
import type { ChargeBill } from "../../../rules/charge/chargeBill.ts";
import {
  billLoaded,
  type ChargeState,
  type ChargeTransition,
  INITIAL_CHARGE_STATE,
  loadFailed,
} from "../../../rules/charge/chargeState.ts";

interface Reload {
  /** Skips customers, gift cards and promotions. */
  keepOptions?: boolean;
  /** Applied together with the loaded bill, so that the screen changes once. */
  andThen?: ChargeTransition;
}

export interface ChargeModel {
  state: ChargeState;
  bill: ChargeBill | null;
  apply(transition: ChargeTransition): void;
  /** Never rejects: a failure becomes the load state. */
  reload(options?: Reload): Promise<void>;
}

/** The screen's state, with its bill loaded whenever the screen gains the focus. */
export function useChargeModel(orderId: string | undefined): ChargeModel {
  const [state, apply] = useState(INITIAL_CHARGE_STATE);
  // An action and the terminal poll can reload at once; in turn, the newer bill always lands last.
  const [inTurn] = useState(createLock);
  const lastBill = useRef<ChargeBill | null>(null);

  const reload = useCallback(
    ({ keepOptions, andThen }: Reload = {}) =>
      inTurn(async () => {
        if (!getCurrentLocalSession()) return;
        try {
          const options = keepOptions ? lastBill.current?.engagementOptions : undefined;
          lastBill.current = orderId
            ? await loadChargeBill(await getLocalDatabase(), orderId, options)
            : null;
          apply(billLoaded(lastBill.current));
        } catch (error) {
          apply(loadFailed(errorMessage(error, "No se pudo cargar la cuenta.")));
        }
        if (andThen) apply(andThen);
      }),
    [orderId, inTurn],
  );
  useFocusEffect(useCallback(() => void reload(), [reload]));

  return { state, bill: state.load.status === "ready" ? state.load.bill : null, apply, reload };
}
