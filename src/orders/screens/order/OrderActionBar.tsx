/*
 * Derives from the order's lines what the bar says and which buttons it offers: the unsent count
 * rules the pill and the kitchen button, the active lines rule the status and the serving button.
 * Sending, serving and opening the account are left to the callbacks, while charging navigates by
 * itself. The separate placeholder needs only the bottom distance, so the owner can render it
 * without an order.
 */
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Display, SectionLabel } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { awaitsServing } from "../../rules/floor/quickAccount.ts";
import { countActiveUnits, countDraftUnits } from "../../rules/lineUnits.ts";
import { accountTitle, activeLinesOf, getOrderActionBarStatus } from "../../rules/order/orderCapture.ts";
import type { OrderDetails } from "../../rules/orderRecords.ts";
import styles from "./OrderActionBar.module.css";

interface OrderActionBarProps {
  order: OrderDetails;
  bottom: number;
  sending: boolean;
  serving: boolean;
  canCharge: boolean;
  onOpenAccount(): unknown;
  onSend(): unknown;
  onServe(): unknown;
}

/** Keeps the products out of the bar's way, also while there is none: so it can take taps as soon as it comes. */
export function ActionBarPlace({ bottom }: { bottom: number }) {
  return <div className={styles.place} style={{ paddingBottom: bottom }} />;
}

/** The account, floating over the menu, with the things to do with it. */
export function OrderActionBar({
  order,
  bottom,
  sending,
  serving,
  canCharge,
  onOpenAccount,
  onSend,
  onServe,
}: OrderActionBarProps) {
  // Unsent units take the pill over from the status label: 2 of them show "2 sin enviar" and
  // enable "Enviar a cocina" unless a sending is under way, while 0 bring the status back and
  // disable the button.
  const unsent = countDraftUnits(order.lines);
  const status = getOrderActionBarStatus(activeLinesOf(order).map((line) => line.status));
  const mustServe = order.order.service_type === "table" && activeLinesOf(order).some(awaitsServing);
  // The charge route gets just the id of the order, not its lines or totals.
  const charge = () => router.push({ pathname: "/charge", params: { orderId: order.order.id } });
  return (
    <section className={styles.bar} style={{ bottom }} aria-label="Resumen de la cuenta">
      <Stack gap={2} className={styles.summary}>
        <SectionLabel as="span" style={{ margin: 0 }}>
          {accountTitle(order.order)} · {countActiveUnits(order.lines)} prod.
        </SectionLabel>
        <Row gap={12}>
          <Display size={26}>{MXN(order.totals.subtotal)}</Display>
          {unsent > 0 ? (
            <Pill size="md" tone="warning">
              {unsent} sin enviar
            </Pill>
          ) : (
            <Pill size="md" tone={status.tone} dot>
              {status.label}
            </Pill>
          )}
        </Row>
      </Stack>
      <div className={styles.buttons}>
        {mustServe && <Button variant="secondary" label="Servir todo" disabled={serving} onPress={onServe} />}
        <Button variant="secondary" label="Cuenta" onPress={onOpenAccount} />
        <Button
          variant="ink"
          icon="flame"
          label="Enviar a cocina"
          disabled={unsent === 0 || sending}
          onPress={onSend}
        />
        <Button label="Cobrar" disabled={!canCharge} onPress={charge} />
      </div>
    </section>
  );
}
