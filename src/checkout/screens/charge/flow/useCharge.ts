import type { ChargeBill } from "../../../rules/charge/chargeBill.ts";
import type { ChargeSelection } from "../../../rules/charge/chargeSelection.ts";
import { useChargeActions } from "./useChargeActions.ts";
import { useChargeModel } from "./useChargeModel.ts";
import { useTerminalPoll } from "./useTerminalPoll.ts";

export type Charge = ReturnType<typeof useCharge>;

/** The charge of a bill that has been loaded: what the steps and their cards are given. */
export type LoadedCharge = Charge & { bill: ChargeBill; selection: ChargeSelection };

export function useCharge(orderId: string | undefined) {
  const model = useChargeModel(orderId);
  const actions = useChargeActions(model);
  const poll = useTerminalPoll(model);
  return { ...model, ...actions, ...poll };
}
