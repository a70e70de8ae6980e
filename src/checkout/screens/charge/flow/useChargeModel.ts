import { useCallback, useEffect, useRef, useState } from "react";
import { createLock } from "#src/lib/createLock.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { billNumber } from "#src/orders/rules/orderFolio.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useFocusEffect } from "#src/ui/navigation/screenHooks.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { loadChargeBill } from "../../../data/charge/loadChargeBill.ts";
import { recoverUnrecordedCharge } from "../../../data/terminals/chargeOnTerminal.ts";
import type { ChargeBill } from "../../../rules/charge/chargeBill.ts";
import {
  actionErrorShown,
  billLoaded,
  type ChargeState,
  type ChargeTransition,
  checkoutNoticeShown,
  INITIAL_CHARGE_STATE,
  loadFailed,
  noticesCleared,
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
  /** Shows what went wrong. A cashier who has left the bill by then reads it in a dialog, under the bill's name. */
  report(trouble: string, onScreen: ChargeTransition): void;
  /** What became of a payment that stands, if there is anything to tell. */
  reportAftermath(trouble: string): void;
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
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const report = useCallback(
    (trouble: string, onScreen: ChargeTransition) => {
      if (isOpen.current) return apply(onScreen);
      const bill = `Cuenta ${orderId ? billNumber(orderId) : ""}`;
      void showAlert([lastBill.current?.holder, bill].filter(Boolean).join(" · "), trouble);
    },
    [orderId],
  );
  const reportAftermath = useCallback(
    (trouble: string) => {
      if (trouble) report(trouble, checkoutNoticeShown(trouble));
    },
    [report],
  );

  useFocusEffect(
    useCallback(() => {
      // Only on opening: later the cashier may be about to confirm again, which would then be a new charge.
      if (orderId && !lastBill.current) void inTurn(() => recoverCharge(orderId, apply));
      void reload();
      return () => apply(noticesCleared);
    }, [orderId, inTurn, reload]),
  );

  const bill = state.load.status === "ready" ? state.load.bill : null;
  return { state, bill, apply, reload, report, reportAftermath };
}

async function recoverCharge(orderId: string, apply: ChargeModel["apply"]): Promise<void> {
  const userId = getCurrentLocalSession()?.userId;
  if (!userId) return;
  try {
    await recoverUnrecordedCharge(await getLocalDatabase(), orderId, userId);
  } catch (error) {
    apply(actionErrorShown(errorMessage(error, "No se pudo registrar el pago.")));
  }
}
