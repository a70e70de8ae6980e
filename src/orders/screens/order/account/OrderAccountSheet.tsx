/*
 * Shows the account and its lines in one sheet and sends each action to where it is done:
 * quantities, removals and cancellations go to lines, corrections to onCorrectLine, and printing
 * runs through account.run. Below the list stands either the cancellation panel or a short
 * explanation, not both. While the account is busy with anything, the row buttons are disabled,
 * and the busy keys tell which button shows the progress.
 */
import type { ReactNode } from "react";
import { readCustomerNoteFromPublicOrderNote } from "#src/customers/rules/publicOrderNote.ts";
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { countActiveUnits } from "../../../rules/lineUnits.ts";
import { accountTitle } from "../../../rules/order/orderCapture.ts";
import type { OrderDetails, OrderLine } from "../../../rules/orderRecords.ts";
import { AccountLineRow } from "./AccountLineRow.tsx";
import { printAccount } from "./accountPrinting.ts";
import { CancelLinePanel } from "./CancelLinePanel.tsx";
import styles from "./OrderAccountSheet.module.css";
import type { AccountLines } from "./useAccountLines.ts";
import type { OrderAccount } from "./useOrderAccount.ts";

interface OrderAccountSheetProps {
  order: OrderDetails;
  account: OrderAccount;
  lines: AccountLines;
  onCorrectLine(line: OrderLine): unknown;
  /** Follows the lines. */
  children: ReactNode;
}

export function OrderAccountSheet({
  order,
  account,
  lines,
  onCorrectLine,
  children,
}: OrderAccountSheetProps) {
  const { busy } = account;
  // The panel needs both the answers given so far and the line they are about. If either is
  // missing, the explanation takes its place.
  const { cancellation, cancelTarget } = lines;
  // At 0 active units the account cannot be printed, although its rows are still listed.
  const units = countActiveUnits(order.lines);
  // The note is not shown as stored: only what this reader gets out of it appears, and an empty
  // result leaves the text out.
  const customerNote = readCustomerNoteFromPublicOrderNote(order.order.note);
  // The key "print-account" must match the one the button looks up in busy, or the button would
  // not show its progress. The text that printAccount resolves to becomes the account's message,
  // which this sheet shows as its notice.
  const print = () =>
    account.run("print-account", "No se pudo imprimir la cuenta.", async (db) =>
      account.setMessage(await printAccount(db, order.order.id)),
    );

  // A row counts as being removed under either of two busy keys: for a line with the id "a1" these
  // are "line:a1" and "cancel:a1". Settling gets the joined line ids as its layout, a value that
  // changes when a line comes, goes or moves, but not when only a quantity changes. The
  // cancellation panel is keyed by its line, so choosing another line mounts it anew and scrolls
  // it into sight again.
  return (
    <AdaptiveSheet
      scroll
      maxWidth={560}
      title={accountTitle(order.order)}
      subtitle={`${units} productos activos`}
      headerRight={
        <Stack gap={0} align="end">
          <Display size={22}>{MXN(order.totals.subtotal)}</Display>
          <Muted>Subtotal</Muted>
        </Stack>
      }
      notice={account.message}
      onClose={lines.closeSheet}
    >
      <Settling awaited layout={order.lines.map(({ id }) => id).join()} className={styles.settling}>
        <Button
          full
          variant="secondary"
          icon="print"
          label="Imprimir cuenta"
          busy={busy.has("print-account")}
          disabled={busy.any || units === 0}
          onPress={print}
        />
        {customerNote && <Muted color="warning">{`Cliente: ${customerNote}`}</Muted>}
        <ul className={styles.lines}>
          {order.lines.map((line) => (
            <AccountLineRow
              key={line.id}
              line={line}
              disabled={busy.any}
              removing={busy.has(`line:${line.id}`) || busy.has(`cancel:${line.id}`)}
              onChangeQuantity={lines.changeQuantity}
              onCorrect={onCorrectLine}
              onRemove={lines.remove}
            />
          ))}
        </ul>
        {children}
      </Settling>
      {cancellation && cancelTarget ? (
        <CancelLinePanel
          key={cancelTarget.id}
          line={cancelTarget}
          cancellation={cancellation}
          disabled={busy.any}
          onChange={lines.setCancellation}
          onConfirm={lines.confirmCancellation}
        />
      ) : (
        <Muted as="p" size={12}>
          Los productos sin enviar se eliminan directo. Los enviados a cocina se cancelan con autorización y
          quedan en auditoria.
        </Muted>
      )}
    </AdaptiveSheet>
  );
}
