/*
 * Closes the charge with a receipt, ways to print or finish, and whatever trouble turns up
 * afterwards. The figures come from the receipt fixed at the moment of payment, while the bill and
 * notices come from the live charge and can still change while this is on screen. From here the
 * cashier either goes to the tables or reopens the review to look at payments left open.
 */
import { MXN } from "#src/lib/money.ts";
import { billNumber } from "#src/orders/rules/orderFolio.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Display } from "#src/ui/display/Text.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import {
  describeOpenPayments,
  joinSentences,
  MAYBE_CHARGED_TWICE,
} from "../../rules/charge/chargeNotices.ts";
import { type ChargeReceipt, reviewResumed } from "../../rules/charge/chargeState.ts";
import { PAYMENT_METHOD_LABELS } from "../../rules/payments/paymentRecords.ts";
import styles from "./Charge.module.css";
import type { Charge } from "./flow/useCharge.ts";
import { PrintNotice } from "./PrintNotice.tsx";

export function DoneStep({ charge, receipt }: { charge: Charge; receipt: ChargeReceipt }) {
  // A null method means that the bill was closed without a new payment, as happens when earlier
  // ones already covered it. The title then says so, and the amount of 0 and the method are left
  // out.
  const { amount, method, change } = receipt;
  const { state, bill, busy } = charge;
  // The bill may be absent; the number then shows as a dash and printing does nothing.
  const orderId = bill?.order.id;
  // The bill is reloaded with the return to the review as its follow-up, so the cashier sees the
  // payments as they stand now. It is offered beside the notice about open payments.
  const reviewPayments = (
    <Button
      size="sm"
      variant="secondary"
      label="Ver pagos"
      disabled={busy}
      onPress={() => charge.reload({ andThen: reviewResumed })}
    />
  );
  // Finishing replaces this entry instead of adding one, so going back does not return to a charge
  // that is over.
  return (
    <Screen centered maxWidth={520}>
      <Stack align="center" gap={6}>
        <span className={styles.doneMark}>
          <Icon name="check" size={40} stroke={3} />
        </span>
        <Display as="h1" size={24}>
          {method ? "Pago registrado" : "Cuenta cerrada"}
        </Display>
        {method && <Display size={52}>{MXN(amount)}</Display>}
      </Stack>
      <Card accessibilityLabel="Resumen del cobro">
        {method && <KeyValueRow label="Método" value={PAYMENT_METHOD_LABELS[method]} />}
        {change > 0 && <KeyValueRow strong label="Cambio entregado" value={MXN(change)} color="success" />}
        <KeyValueRow label="Cuenta" value={orderId ? billNumber(orderId) : "—"} />
      </Card>
      <Row equal gap={12} className={styles.doneButtons}>
        <Button
          size="lg"
          variant="secondary"
          icon="print"
          label={busy ? "Imprimiendo…" : "Imprimir ticket"}
          busy={busy}
          onPress={() => orderId && charge.printTicket(orderId)}
        />
        <Button size="lg" label="Listo" onPress={() => router.replace("/(tabs)/tables")} />
        <Stack className={styles.doneNotices}>
          <Notice tone="danger">
            {joinSentences(state.mayHaveCharged && MAYBE_CHARGED_TWICE, state.checkoutNotice)}
          </Notice>
          <Notice tone="warning" action={reviewPayments}>
            {bill && describeOpenPayments(bill)}
          </Notice>
          <PrintNotice notice={state.printNotice} />
        </Stack>
      </Row>
    </Screen>
  );
}
