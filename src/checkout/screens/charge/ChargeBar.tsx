import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { primaryStep } from "../../rules/charge/primaryStep.ts";
import styles from "./Charge.module.css";
import type { LoadedCharge } from "./flow/useCharge.ts";

export function ChargeBar({ charge }: { charge: LoadedCharge }) {
  const { state, bill, selection } = charge;
  const { caption, amount, label, enabled, action } = primaryStep(state, bill, selection);

  function advance() {
    if (!action) return charge.startPayment(bill.order, selection);
    return action.kind === "orderClose" ? charge.closeBill(bill.order, selection) : charge.run(action);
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
      <Row gap={16} justify="between">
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
      </Row>
    </>
  );
}
