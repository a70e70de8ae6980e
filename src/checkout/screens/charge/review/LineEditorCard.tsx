/*
 * Edits either a discount on a line or its cancellation, depending on the editor's kind. The
 * editor is held by the charge and is never mutated here: each input builds a new one and sends it
 * through lineEditorChanged. Saving hands the editor and the bill to submitEditor, and its result
 * goes to charge.submit.
 */
import type { OrderLine } from "#src/orders/rules/orderRecords.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import {
  type LineCancelEditor,
  type LineEditor,
  submitEditor,
  withDiscountText,
} from "../../../rules/charge/chargeEditors.ts";
import { lineEditorChanged } from "../../../rules/charge/chargeState.ts";
import { CashField } from "../../cash/CashField.tsx";
import type { LoadedCharge } from "../flow/useCharge.ts";
import { LineDetails } from "./LineDetails.tsx";
import { ReviewCard } from "./ReviewCard.tsx";

/**
 * Keyed by the editor's kind, so the lookup below needs no fallback. The const assertion keeps the
 * variants as literal types, which the button's variant property can accept.
 */
const LOOKS = {
  lineDiscount: {
    title: "Descuento de línea",
    example: "Ej. ajuste autorizado",
    label: "Guardar",
    variant: "primary",
  },
  lineCancel: {
    title: "Cancelar línea",
    example: "Ej. producto devuelto",
    label: "Cancelar línea",
    variant: "danger",
  },
} as const;

export function LineEditorCard({ charge, editor }: { charge: LoadedCharge; editor: LineEditor }) {
  const { title, example, label, variant } = LOOKS[editor.kind];
  const { bill } = charge;
  // The editor stores only the line's id. If the bill does not list that line, the summary is left
  // out while the rest of the card stays usable.
  const line = bill.lines.find(({ id }) => id === editor.lineId);
  // Single way out for edits: a new editor replaces the old one, and null closes the card. The
  // amount goes through withDiscountText rather than a plain spread, so that function decides how
  // typed text enters the editor.
  const change = (next: LineEditor | null) => charge.apply(lineEditorChanged(next));

  return (
    <ReviewCard accent title={title} subtitle={line && <LineSummary line={line} />}>
      {editor.kind === "lineDiscount" ? (
        <CashField
          label="Importe"
          autoFocus
          value={editor.text}
          onChangeText={(text) => change(withDiscountText(editor, text))}
        />
      ) : (
        <PreparedChoice editor={editor} onChange={change} />
      )}
      <TextField
        label="Motivo"
        placeholder={example}
        value={editor.reason}
        onChangeText={(reason) => change({ ...editor, reason })}
      />
      <Notice tone="danger">{charge.state.actionError}</Notice>
      <Row equal>
        <Button
          variant={variant}
          label={label}
          disabled={charge.busy}
          onPress={() => charge.submit(submitEditor(editor, bill))}
        />
        <Button variant="secondary" label="Cerrar" onPress={() => change(null)} />
      </Row>
    </ReviewCard>
  );
}

/**
 * Repeats quantity, name and details, because two lines of the same product may differ only in
 * their extras or notes.
 */
function LineSummary({ line }: { line: OrderLine }) {
  return (
    <>
      <Muted>{`${line.quantity}x ${line.name}`}</Muted>
      <LineDetails line={line} />
    </>
  );
}

/**
 * Records whether the kitchen had already made the dish, which the cancellation carries along in
 * its editor.
 */
function PreparedChoice({
  editor,
  onChange,
}: {
  editor: LineCancelEditor;
  onChange(next: LineEditor): void;
}) {
  // Compared strictly with true and with false, so that an unanswered question highlights neither
  // button instead of passing for a "no".
  const { wasPrepared } = editor;
  return (
    <Field
      label="¿Ya se había preparado?"
      hint="Si la cocina ya lo hizo, sus ingredientes se gastaron y el inventario tiene que reflejarlo."
    >
      <Row equal align="stretch">
        <Button
          size="sm"
          variant={wasPrepared === true ? "danger" : "secondary"}
          label="Sí, ya se preparó"
          onPress={() => onChange({ ...editor, wasPrepared: true })}
        />
        <Button
          size="sm"
          variant={wasPrepared === false ? "primary" : "secondary"}
          label="No se preparó"
          onPress={() => onChange({ ...editor, wasPrepared: false })}
        />
      </Row>
    </Field>
  );
}
