import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { joinSentences } from "../../rules/charge/chargeNotices.ts";
import { primaryStep } from "../../rules/charge/primaryStep.ts";
import { CashChange } from "./CashChange.tsx";
import styles from "./Charge.module.css";
import type { LoadedCharge } from "./flow/useCharge.ts";
import { PrintNotice } from "./PrintNotice.tsx";

/** Each step's button has a place of its own, so that two taps in one place never confirm a payment. */
export function ChargeBar({ charge }: { charge: LoadedCharge }) {
  const { state, bill, selection } = charge;
  const { caption, amount, label, enabled, action } = primaryStep(state, bill, selection);

  function advance() {
    if (!action) return charge.startPayment(bill, selection);
    return action.kind === "orderClose" ? charge.closeBill(bill, selection) : charge.run(action);
  }

  const resolveShift = (
    <Button
      variant="danger"
      size="sm"
      label="Resolver turno pendiente"
      onPress={() => router.push("/cash-gate")}
    />
  );
  return (
    <>
      <Notice tone="danger" action={resolveShift}>
        {state.staleShiftMessage}
      </Notice>
      <Messages charge={charge} />
      <div className={styles.bar} data-step={state.step.name}>
        <Stack gap={0} role="group" aria-label={caption}>
          <Muted>{caption}</Muted>
          <Display size={28}>{MXN(amount)}</Display>
        </Stack>
        <Button
          size="lg"
          className={styles.primary}
          label={label}
          disabled={charge.busy || !enabled}
          onPress={advance}
        />
        <div>
          <CashChange charge={charge} />
        </div>
      </div>
    </>
  );
}

/** Above the bar they are in sight wherever the step is scrolled to, and move none of its buttons. */
function Messages({ charge: { state, bill, selection } }: { charge: LoadedCharge }) {
  // An open editor shows what is wrong beside its own fields.
  const actionError = state.lineEditor || state.sheet ? null : state.actionError;
  const failure = joinSentences(actionError, state.checkoutNotice);
  return (
    <>
      <Notice tone="danger">{failure || bill.movedTo || selection.blockedReason}</Notice>
      <PrintNotice notice={state.printNotice} />
    </>
  );
}
