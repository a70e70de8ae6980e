/*
 * Draws one line of the account with its amount, choices and status, and the buttons that its
 * status permits. A draft line asks for a new quantity through onChangeQuantity; a line in another
 * status gets a bin and a pencil, which only report the line to onRemove and onCorrect. The row
 * changes nothing itself: the new line, disabled and removing come back from the owner as props.
 */
import { MXN } from "#src/lib/money.ts";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { lineStatusLabel, lineStatusTone, preparationPlaceOf } from "../../../rules/order/lineTexts.ts";
import type { OrderLine } from "../../../rules/orderRecords.ts";
import { getOrderLineRemovalAction } from "../../../rules/orderStatusRules.ts";
import { DraftLineButtons } from "../DraftLineButtons.tsx";
import { LineChoices } from "../LineChoices.tsx";
import styles from "./OrderAccountSheet.module.css";

interface AccountLineRowProps {
  line: OrderLine;
  disabled: boolean;
  removing: boolean;
  onChangeQuantity(line: OrderLine, quantity: number): unknown;
  onCorrect(line: OrderLine): unknown;
  onRemove(line: OrderLine): unknown;
}

export function AccountLineRow(props: AccountLineRowProps) {
  const { line } = props;
  // A cancelled line still gets its row, struck through. False is turned into undefined for
  // data-cancelled because React would otherwise write the attribute with the text "false", and a
  // selector on its mere presence would match.
  const cancelled = line.status === "cancelled";
  // The amount is quantity times unit price less the discount of the line, and not below zero: 2
  // at 50 with 30 off give 70, and with 120 off they give 0 instead of -20.
  return (
    <li className={styles.line} aria-label={line.name} data-cancelled={cancelled || undefined}>
      <Mono className={styles.quantity} weight={700}>
        {line.quantity}
      </Mono>
      <Stack gap={2} grow>
        <Row justify="between" align="baseline">
          <Text size={15} weight={700} strike={cancelled}>
            {line.name}
          </Text>
          <Mono weight={700} color={cancelled ? "ink3" : undefined} style={{ flex: "none" }}>
            {MXN(Math.max(0, line.quantity * line.unitPrice - line.discountAmount))}
          </Mono>
        </Row>
        <LineChoices line={line} />
        {line.cancelReason && <Muted color="danger">Motivo: {line.cancelReason}</Muted>}
        <Row>
          <Pill tone={lineStatusTone(line.status)}>{lineStatusLabel(line.status)}</Pill>
          <Muted size={12}>{preparationPlaceOf(line)}</Muted>
        </Row>
      </Stack>
      <LineControls {...props} />
    </li>
  );
}

/** The bin, "one more" and the pencil have a place each, which stays free on a line without that button. */
function LineControls({
  line,
  disabled,
  removing,
  onChangeQuantity,
  onCorrect,
  onRemove,
}: AccountLineRowProps) {
  // The buttons send the wanted quantity, not a difference. At quantity 1 the left one sends 0, so
  // onChangeQuantity also has to handle the deletion of a draft; onRemove is not used for it.
  if (line.status === "draft") {
    return (
      <Row gap={6} style={{ flex: "none" }}>
        <DraftLineButtons
          line={line}
          disabled={disabled}
          busy={removing}
          onChange={(quantity) => onChangeQuantity(line, quantity)}
        />
        <span className={styles.freePlace} />
      </Row>
    );
  }
  // A locked line keeps its bin and pencil in place but disabled, and the bin loses its danger
  // look. Other removal actions are not told apart here.
  const locked = getOrderLineRemovalAction(line) === "locked";
  return (
    <Row gap={6} style={{ flex: "none" }}>
      <IconButton
        icon="trash"
        variant={locked ? "chip" : "danger"}
        accessibilityLabel={`Cancelar ${line.name}`}
        disabled={disabled || locked}
        busy={removing}
        onPress={() => onRemove(line)}
      />
      <span className={styles.freePlace} />
      <IconButton
        icon="edit"
        accessibilityLabel={`Corregir ${line.name}`}
        disabled={disabled || locked}
        onPress={() => onCorrect(line)}
      />
    </Row>
  );
}
