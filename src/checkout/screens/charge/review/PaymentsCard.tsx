/*
 * Lists the payments registered on the bill, with their status and a button to cancel those that
 * the rules allow. It also says what is still open: a terminal payment under way, a PIN needed to
 * confirm it, or whatever describeOpenPayments reports. Cancelling starts here by opening the
 * controlled action sheet with the payment's id.
 */
import { MXN } from "#src/lib/money.ts";
import type { OrderPayment } from "#src/orders/rules/orderRecords.ts";
import type { PaymentStatus } from "#src/store/rules/orderVocabulary.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { InView } from "#src/ui/layout/InView.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { Tone } from "#src/ui/theme/tokens.ts";
import { canCancelChargePayment } from "../../../rules/charge/chargeActionRules.ts";
import { controlledEditor } from "../../../rules/charge/chargeEditors.ts";
import { describeOpenPayments } from "../../../rules/charge/chargeNotices.ts";
import { sheetChanged } from "../../../rules/charge/chargeState.ts";
import { PAYMENT_METHOD_LABELS, PAYMENT_STATUS_LABELS } from "../../../rules/payments/paymentRecords.ts";
import { isPendingIntegratedPayment, overpaidAmount } from "../../../rules/payments/paymentRules.ts";
import type { LoadedCharge } from "../flow/useCharge.ts";
import { ReviewCard } from "./ReviewCard.tsx";

/**
 * Covers every PaymentStatus by type, so adding a status fails to compile until it gets a tone.
 */
const STATUS_TONES: Record<PaymentStatus, Tone> = {
  approved: "success",
  registered_external: "success",
  pending_integrated: "warning",
  cancelled: "danger",
};

/**
 * Replaces the usual notice only while a terminal payment is pending and polling asks for a PIN;
 * once nothing is pending, the message goes away even if the flag remains set.
 */
const PIN_NEEDED =
  "Para confirmar el cobro de la terminal, vuelve a ingresar tu PIN con conexión a internet.";

export function PaymentsCard({ charge }: { charge: LoadedCharge }) {
  const { bill } = charge;
  const { payments } = bill;
  if (payments.length === 0) return null;
  // Beside the title, where it cannot push "Anular" away from under the pointer.
  const progress = charge.refreshing && (
    <Muted size={10.5} lines={1}>
      Actualizando estado de terminal…
    </Muted>
  );
  // One pending terminal payment is enough, whatever the state of the others.
  const isWaiting = payments.some(isPendingIntegratedPayment);
  // Built once and then returned bare or wrapped. Going from one form to the other makes React
  // mount the card anew, so local state placed inside it would be lost at that moment.
  const card = (
    <ReviewCard title="Pagos registrados" right={progress}>
      {payments.map((payment) => (
        <PaymentRow key={payment.id} charge={charge} payment={payment} />
      ))}
      <Notice tone="warning">
        {isWaiting && charge.pollNeedsPin ? PIN_NEEDED : describeOpenPayments(bill)}
      </Notice>
    </ReviewCard>
  );
  // The balance tells neither of a terminal at work, which invites charging twice, nor of money to give back.
  return isWaiting || overpaidAmount(bill) > 0 ? <InView>{card}</InView> : card;
}

/**
 * The status decides the look and the actions: a cancelled payment keeps its amount, struck
 * through, and canCancelChargePayment decides whether "Anular" appears.
 */
function PaymentRow({ charge, payment }: { charge: LoadedCharge; payment: OrderPayment }) {
  // Also names the group for assistive technology, which ties the "Anular" button to its payment.
  const method = PAYMENT_METHOD_LABELS[payment.method];
  return (
    <Row gap={12} role="group" aria-label={method}>
      <Stack gap={2} align="start" grow>
        <Text weight={600}>{method}</Text>
        <Pill size="sm" tone={STATUS_TONES[payment.status]}>
          {PAYMENT_STATUS_LABELS[payment.status]}
        </Pill>
      </Stack>
      <Mono weight={700} strike={payment.status === "cancelled"}>
        {MXN(payment.amount)}
      </Mono>
      {canCancelChargePayment(payment.status) && (
        <Button
          size="sm"
          variant="dangerSoft"
          label="Anular"
          disabled={charge.busy}
          onPress={() => charge.apply(sheetChanged(controlledEditor("paymentCancel", payment.id)))}
        />
      )}
    </Row>
  );
}
