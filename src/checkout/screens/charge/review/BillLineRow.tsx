/*
 * Draws one line of the bill: a pressable area that adds it to or removes it from the split, its
 * figures, and buttons to change it while it is active. The row keeps no state of its own; it
 * reads the selection and the bill from the charge. Presses go back through the charge, either as
 * a state change passed to apply or as a direct quantity change.
 */
import { MXN } from "#src/lib/money.ts";
import type { OrderLine } from "#src/orders/rules/orderRecords.ts";
import { isActiveLine, isOpenOrderStatus, type OrderLineStatus } from "#src/store/rules/orderVocabulary.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Stepper } from "#src/ui/controls/Stepper.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { Tone } from "#src/ui/theme/tokens.ts";
import { lineCancelEditor, lineDiscountEditor } from "../../../rules/charge/chargeEditors.ts";
import { canSelectLine, owedForLine } from "../../../rules/charge/chargeSelection.ts";
import { lineEditorChanged, lineToggled } from "../../../rules/charge/chargeState.ts";
import type { LoadedCharge } from "../flow/useCharge.ts";
import styles from "./BillLineRow.module.css";
import { LineDetails } from "./LineDetails.tsx";

interface LineProps {
  charge: LoadedCharge;
  line: OrderLine;
}

/**
 * Partial on purpose of lookup: a status without an entry here falls back to its raw name as the
 * label, so a new status still gets a pill.
 */
const STATUS_PILLS: Partial<Record<OrderLineStatus, { label: string; tone?: Tone }>> = {
  cancelled: { label: "Cancelada", tone: "danger" },
  draft: { label: "Sin enviar", tone: "warning" },
  sent: { label: "En cocina" },
  in_preparation: { label: "Preparando" },
  ready: { label: "Listo" },
  served: { label: "Servido" },
};

export function BillLineRow({ charge, line }: LineProps) {
  const { bill } = charge;
  // Selectable and selected are separate facts: the first comes from the bill's rules and disables
  // the press, the second from the current selection and drives the check mark.
  const selectable = canSelectLine(bill, line);
  const selected = charge.selection.lineIds.includes(line.id);
  const title = `${line.quantity}x ${line.name}`;
  return (
    <Row wrap gap={0} align="start" role="group" aria-label={title} className={styles.row}>
      <Pressable
        className={styles.line}
        aria-pressed={selected}
        disabled={charge.busy || !selectable}
        onPress={() => charge.apply(lineToggled(line.id))}
      >
        <span className={styles.mark} data-selectable={selectable}>
          {selected && <Icon name="check" size={15} stroke={3} />}
        </span>
        <Stack as="span" gap={4} grow>
          <Text size={15} weight={700} strike={!isActiveLine(line)}>
            {title}
          </Text>
          <LinePills line={line} />
          <LineDetails line={line} />
        </Stack>
      </Pressable>
      <Stack gap={4} align="end" className={styles.figures}>
        <Row align="baseline">
          <Muted size={11.5}>{`Saldo ${MXN(owedForLine(bill, line))}`}</Muted>
          <Mono size={15} weight={700} strike={!isActiveLine(line)}>
            {MXN(line.quantity * line.unitPrice)}
          </Mono>
        </Row>
        {isActiveLine(line) && <LineButtons charge={charge} line={line} />}
      </Stack>
    </Row>
  );
}

/**
 * Shows the status, then a discount and a paid amount only when they are above zero. The discount
 * is capped at the line's gross price: one of 120 on a line corrected to 1 x 100 appears as 100.
 */
function LinePills({ line }: { line: OrderLine }) {
  // The fallback carries no tone, just as the entries for lines in the kitchen, ready or served
  // carry none.
  const status = STATUS_PILLS[line.status] ?? { label: line.status };
  // A correction may have left less of the dish than the discount was given for.
  const discount = Math.min(line.discountAmount, line.quantity * line.unitPrice);
  return (
    <Row as="span" wrap gap={6}>
      <Pill size="sm" tone={status.tone}>
        {status.label}
      </Pill>
      {discount > 0 && <Pill size="sm" tone="success">{`Desc. ${MXN(discount)}`}</Pill>}
      {line.paidAmount > 0 && <Pill size="sm">{`Pagado ${MXN(line.paidAmount)}`}</Pill>}
    </Row>
  );
}

/**
 * Rendered only for active lines. "Desc." and "Cancelar" merely open an editor for the line,
 * whereas the stepper calls changeQuantity at once, without an editor to confirm it.
 */
function LineButtons({ charge, line }: LineProps) {
  // Money already paid on the line, or an order that is no longer open, blocks both discount and
  // cancellation. The stepper does not use this flag: it appears for drafts alone, and its minimum
  // becomes the current quantity once something is paid, so a paid line of 3 cannot go down to 2.
  const locked = charge.busy || line.paidAmount > 0 || !isOpenOrderStatus(charge.bill.order.status);
  return (
    <Row justify="end" gap={4} className={styles.buttons}>
      {line.status === "draft" && (
        <Stepper
          size={36}
          min={line.paidAmount > 0 ? line.quantity : 0}
          value={line.quantity}
          onChange={(quantity) => charge.changeQuantity(line.id, quantity)}
        />
      )}
      <Button
        size="sm"
        variant="secondary"
        label="Desc."
        disabled={locked}
        onPress={() => charge.apply(lineEditorChanged(lineDiscountEditor(line)))}
      />
      <Button
        size="sm"
        variant="ghost"
        label="Cancelar"
        style={{ color: "var(--danger)" }}
        disabled={locked}
        onPress={() => charge.apply(lineEditorChanged(lineCancelEditor(line)))}
      />
    </Row>
  );
}
