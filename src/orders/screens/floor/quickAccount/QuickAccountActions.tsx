/*
 * Offers the actions on a table's account: add, send, serve, charge and open in full. What appears
 * depends on whether the user may enter products, whether an order exists and what is pending, all
 * read from the account object except the permission and the charge handler.
 */
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import styles from "./QuickAccountActions.module.css";
import type { QuickAccount } from "./useQuickAccount.ts";

interface QuickAccountActionsProps {
  account: QuickAccount;
  canEnter: boolean;
  onCharge(orderId: string): void;
}

/** Each button has a place of its own, which stays empty while the button is absent. */
export function QuickAccountActions({ account, canEnter, onCharge }: QuickAccountActionsProps) {
  const { order, canCharge, draftUnits } = account;
  // Sending and serving have separate busy keys, so one under way does not disable the other's
  // button.
  const sending = account.isBusy("send");
  const serving = account.isBusy("serve");
  // With an order but no draft units, the send button stays visible and disabled. The charge
  // button and the cashier's hint share a place, which works because one needs canCharge and the
  // other its opposite. The last button wraps openFull so that no press argument reaches it.
  return (
    <div className={styles.actions} data-charge-only={!canEnter}>
      {canEnter && (
        <Button
          className={styles.add}
          icon="plus"
          variant={order ? "secondary" : "primary"}
          label="Agregar del menú"
          onPress={account.openMenu}
        />
      )}
      {canEnter && order && (
        <Button
          className={styles.send}
          icon="flame"
          variant="ink"
          label={sending ? "Enviando…" : "Enviar a cocina"}
          disabled={draftUnits === 0 || sending}
          onPress={account.send}
        />
      )}
      {account.pendingToServe > 0 && (
        <>
          <Button
            className={styles.serve}
            variant="secondary"
            label={serving ? "Sirviendo…" : "Servir todo"}
            disabled={serving}
            onPress={account.serve}
          />
          <Hint className={styles.hint}>{account.serveBlockedReason}</Hint>
        </>
      )}
      {order && canCharge && (
        <Button
          className={styles.charge}
          label={`Cobrar · ${MXN(order.totals.balanceDue)}`}
          onPress={() => onCharge(order.order.id)}
        />
      )}
      {!canCharge && !canEnter && (
        <Hint className={styles.charge}>Como cajero solo puedes cobrar mesas con cuenta abierta.</Hint>
      )}
      <Button
        className={styles.bill}
        variant="ghost"
        size="sm"
        label="Ver cuenta completa"
        onPress={() => account.openFull()}
      />
    </div>
  );
}

function Hint(props: { className: string | undefined; children: string }) {
  // Size and alignment come after the spread, so a caller cannot override them.
  return <Muted {...props} size={11.5} align="center" />;
}
