/*
 * Edits the discount on the whole bill, as an amount or as a percentage, with a reason. The editor
 * lives in the charge's sheet state and is replaced on each change, so the hint can recompute the
 * resulting discount while the user types. Submitting passes the editor and the bill through
 * submitEditor to charge.submit; closing sets the sheet to null.
 */
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import {
  type OrderDiscountEditor,
  orderDiscountToApply,
  submitEditor,
  withDiscountText,
} from "../../../rules/charge/chargeEditors.ts";
import { sheetChanged } from "../../../rules/charge/chargeState.ts";
import { orderDiscountBase } from "../../../rules/charge/orderDiscountMath.ts";
import { toPesosText } from "../../../rules/charge/typedAmounts.ts";
import type { LoadedCharge } from "../flow/useCharge.ts";

const MODES = optionsFromLabels({ amount: "Monto", percent: "Porcentaje" });

export function OrderDiscountSheet({
  charge,
  editor,
}: {
  charge: LoadedCharge;
  editor: OrderDiscountEditor;
}) {
  const { bill } = charge;
  // Takes the whole next editor, not a partial change, so callers spread the current one to keep
  // the other fields.
  const change = (next: OrderDiscountEditor | null) => charge.apply(sheetChanged(next));
  // Spread into the text field below, so label, symbol and placeholder switch together with the
  // mode. In amount mode the placeholder is the discount already on the bill.
  const unit =
    editor.mode === "percent"
      ? { label: "Porcentaje", right: "%", placeholder: "0" }
      : { label: "Importe", left: "$", placeholder: toPesosText(bill.orderDiscountAmount) };
  // Switching modes empties the text, because "10" typed as pesos would otherwise turn into 10%.
  // Choosing the mode already active is ignored, which keeps what was typed.
  return (
    <AdaptiveSheet
      scroll
      closeButton
      title="Descuento de cuenta"
      onClose={() => change(null)}
      onSubmit={() => charge.submit(submitEditor(editor, bill))}
      footer={<Button submit full label="Guardar descuento" disabled={charge.busy} />}
    >
      <SegmentedControl
        options={MODES}
        value={editor.mode}
        onChange={(mode) => mode !== editor.mode && change(withDiscountText({ ...editor, mode }, ""))}
      />
      <TextField
        {...unit}
        autoFocus
        inputMode="decimal"
        hint={`Base ${MXN(orderDiscountBase(bill))} - descuento a aplicar ${MXN(orderDiscountToApply(editor, bill))}`}
        value={editor.text}
        onChangeText={(text) => change(withDiscountText(editor, text))}
      />
      <TextField
        label="Motivo"
        placeholder="Ej. cortesia autorizada"
        value={editor.reason}
        onChangeText={(reason) => change({ ...editor, reason })}
      />
      <Notice tone="danger">{charge.state.actionError}</Notice>
    </AdaptiveSheet>
  );
}
