/*
 * Asks for a reason before a controlled action on the charge is carried out. The editor object
 * holds the action, the reason and possibly a payment id, and lives in the charge's state: typing
 * replaces it, closing sets it to null, and submitting passes it with the current bill through
 * submitEditor to charge.submit.
 */
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { MetricTile } from "#src/ui/display/Figures.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import {
  type ChargeControlledAction,
  getChargeControlledSheetTitle,
} from "../../../rules/charge/chargeActionRules.ts";
import { type ControlledEditor, submitEditor } from "../../../rules/charge/chargeEditors.ts";
import { describeRefund } from "../../../rules/charge/chargeNotices.ts";
import { sheetChanged } from "../../../rules/charge/chargeState.ts";
import { PAYMENT_METHOD_LABELS, PAYMENT_STATUS_LABELS } from "../../../rules/payments/paymentRecords.ts";
import type { LoadedCharge } from "../flow/useCharge.ts";

/**
 * Used as placeholders only, so an example never ends up in editor.reason. The Record type demands
 * an entry for each action, which makes the compiler point here when one is added.
 */
const EXAMPLE_REASONS: Record<ChargeControlledAction, string> = {
  paymentCancel: "Ej. pago duplicado",
  reprintTicket: "Ej. reimpresión por ticket danado",
  reopenOrder: "Ej. ajuste solicitado",
};

export function ControlledActionSheet({
  charge,
  editor,
}: {
  charge: LoadedCharge;
  editor: ControlledEditor;
}) {
  const { bill } = charge;
  // Looked up in the current bill by id, so the amount and status shown follow the bill. It is
  // undefined when no payment matches.
  const payment = bill.payments.find(({ id }) => id === editor.paymentId);
  // Cancelling needs a payment that the bill still lists, so a missing one disables the button;
  // the other actions wait only for the charge to stop being busy.
  const confirm =
    editor.action === "paymentCancel" ? (
      <Button submit full variant="danger" label="Confirmar anulacion" disabled={charge.busy || !payment} />
    ) : (
      <Button submit full label="Confirmar" disabled={charge.busy} />
    );
  return (
    <AdaptiveSheet
      scroll
      closeButton
      title={getChargeControlledSheetTitle(editor.action)}
      footer={confirm}
      onClose={() => charge.apply(sheetChanged(null))}
      onSubmit={() => charge.submit(submitEditor(editor, bill))}
    >
      {payment && (
        <MetricTile
          label="Pago seleccionado"
          value={MXN(payment.amount)}
          hint={`${PAYMENT_METHOD_LABELS[payment.method]} - ${PAYMENT_STATUS_LABELS[payment.status]}`}
        />
      )}
      <Notice tone="warning">{payment && describeRefund(payment)}</Notice>
      <TextField
        autoFocus
        label="Motivo"
        placeholder={EXAMPLE_REASONS[editor.action]}
        value={editor.reason}
        onChangeText={(reason) => charge.apply(sheetChanged({ ...editor, reason }))}
      />
      <Notice tone="danger">{charge.state.actionError}</Notice>
    </AdaptiveSheet>
  );
}
