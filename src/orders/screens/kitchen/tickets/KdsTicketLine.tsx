/*
 * Draws one dish of a ticket with its quantity, name, extras and note, and a button for its next
 * step when there is one. The line's status is read against the ticket's: together they decide the
 * step, and a status pill appears only where the two labels differ. Sizes come ready scaled from
 * the card, and presses go back to it through two handlers.
 */
import type { KitchenTicketStatus } from "#src/store/rules/orderVocabulary.ts";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Mono, Text } from "#src/ui/display/Text.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { getKdsLineStatusMeta, getKdsTicketStatusMeta } from "../../../rules/kds/statusMeta.ts";
import { nextKdsLineStep } from "../../../rules/kds/ticketCard.ts";
import { formatKdsLineExtras } from "../../../rules/kitchen/kitchenSummary.ts";
import type { OrderLine } from "../../../rules/orderRecords.ts";
import type { KdsCardSizes } from "./cardSizes.ts";
import { KdsStatusPill } from "./KdsStatusPill.tsx";
import styles from "./KdsTicketCard.module.css";

interface KdsTicketLineProps {
  line: OrderLine;
  ticketStatus: KitchenTicketStatus;
  sizes: KdsCardSizes;
  /**
   * Concerns this line only; the buttons of the ticket's other lines stay enabled.
   */
  busy: boolean;
  onReady(): unknown;
  onServed(): unknown;
}

/**
 * Shown on the button, and put in lower case into its accessibility label. The keys are the steps
 * a line can take.
 */
const STEP_LABELS = { ready: "Listo", served: "Servido" };

/** A note may run over several lines. */
export function KdsNote({ children }: { children: string }) {
  // The pre-line setting keeps the note's line breaks but still collapses repeated spaces and
  // wraps long text.
  return (
    <Pill tone="warning" size="md" style={{ borderRadius: 14 }} textStyle={{ whiteSpace: "pre-line" }}>
      {children}
    </Pill>
  );
}

export function KdsTicketLine({ line, ticketStatus, sizes, busy, onReady, onServed }: KdsTicketLineProps) {
  // Its label is compared with the ticket's, not the raw status, so a dish that reads the same as
  // its ticket doesn't repeat the pill.
  const status = getKdsLineStatusMeta(line.status);
  const extras = formatKdsLineExtras(line.modifiers, line.comboComponents);
  // Without a step no button is drawn. "ready" calls onReady, and the other step, "served", calls
  // onServed.
  const step = nextKdsLineStep(ticketStatus, line.status);
  // The unit is needed: React passes a bare number on as a multiple of the font size, so 22 would
  // mean 22 times the letter height. Quantity, name and status slot share this value, which keeps
  // them level on the first row.
  const lineHeight = `${sizes.nameLineHeight}px`;

  // The button's wrapper is keyed by busy, so it is mounted anew when work starts and when it
  // ends. While busy, a "ready" step shows a spinner; a "served" step keeps its label and is only
  // disabled.
  return (
    <li className={styles.line}>
      <Row align="start" gap={4} grow>
        <Mono
          size={sizes.quantity}
          weight={800}
          color="brandTx"
          style={{ flex: "none", minWidth: sizes.quantityWidth, lineHeight }}
        >
          {line.quantity}×
        </Mono>
        <Stack gap={3} align="start" grow>
          <Row wrap gap={6} align="start" style={{ alignSelf: "stretch" }}>
            <Text
              size={sizes.name}
              weight={700}
              grow
              // In large letters a long word needs the place of the status, which then goes below.
              style={{ lineHeight, flexBasis: "min-content", textWrap: "balance" }}
            >
              {line.kitchenName}
            </Text>
            <span className={styles.lineStatus} style={{ height: lineHeight }}>
              {status.label !== getKdsTicketStatusMeta(ticketStatus).label && <KdsStatusPill {...status} />}
            </span>
          </Row>
          {extras && (
            <Text size={sizes.extras} color="ink2">
              {extras}
            </Text>
          )}
          {line.notes && <KdsNote>{line.notes}</KdsNote>}
        </Stack>
      </Row>
      {step && (
        // As with the ticket's own button, only a colleague's press has to settle.
        <Settling key={String(busy)} awaited layout={step} style={{ flex: "none" }}>
          <Pressable
            className={styles.lineStep}
            data-step={step}
            style={{ height: sizes.buttonHeight, minWidth: sizes.buttonWidth }}
            accessibilityLabel={`Marcar ${line.kitchenName} como ${STEP_LABELS[step].toLowerCase()}`}
            disabled={busy}
            onPress={step === "ready" ? onReady : onServed}
          >
            {busy && step === "ready" ? (
              <Spinner />
            ) : (
              <Text size={sizes.buttonText} weight={700}>
                {STEP_LABELS[step]}
              </Text>
            )}
          </Pressable>
        </Settling>
      )}
    </li>
  );
}
