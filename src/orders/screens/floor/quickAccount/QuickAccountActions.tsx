import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import type { QuickAccount } from "./useQuickAccount.ts";

interface QuickAccountActionsProps {
  account: QuickAccount;
  canEnter: boolean;
  onCharge(orderId: string): void;
}

/** The filled button is always the table's next step: order, send, serve, charge. */
export function QuickAccountActions({ account, canEnter, onCharge }: QuickAccountActionsProps) {
  const { order, canCharge, draftUnits } = account;
  const sending = account.isBusy("send");
  const serving = account.isBusy("serve");
  return (
    <>
      {canEnter && (
        <Button
          full
          icon="plus"
          variant={order ? "secondary" : "primary"}
          label="Agregar del menú"
          onPress={() => account.setMenuOpen(true)}
        />
      )}
      {canEnter && order && (
        <Button
          full
          icon="send"
          variant={draftUnits > 0 ? "primary" : "secondary"}
          label={sending ? "Enviando…" : "Enviar a cocina"}
          disabled={draftUnits === 0 || sending}
          onPress={account.send}
        />
      )}
      {account.pendingToServe > 0 && (
        <>
          <Button
            full
            icon="check"
            variant={draftUnits > 0 ? "secondary" : "ink"}
            label={serving ? "Sirviendo…" : "Servir todo"}
            disabled={serving}
            onPress={account.serve}
          />
          <Hint>{account.serveBlockedReason}</Hint>
        </>
      )}
      {order && canCharge && (
        <Button
          full
          icon="cash"
          label={`Cobrar · ${MXN(account.subtotal)}`}
          onPress={() => onCharge(order.order.id)}
        />
      )}
      {!canCharge && !canEnter && <Hint>Como cajero solo puedes cobrar mesas con cuenta abierta.</Hint>}
      <Button full variant="ghost" size="sm" label="Ver cuenta completa" onPress={() => account.openFull()} />
    </>
  );
}

function Hint({ children }: { children: string }) {
  return (
    <Muted size={11.5} align="center">
      {children}
    </Muted>
  );
}
