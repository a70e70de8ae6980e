/*
 * Draws the side panel of the floor: a hint to pick a table while none is selected, otherwise the
 * bill of the selected one with header, dishes, actions and guest prompt. It keeps no state. What
 * it shows comes from `account`, and taps go back through that object's functions or through the
 * two callbacks, after which a new render brings the result.
 */
import { MXN } from "#src/lib/money.ts";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { Display, Muted, Text } from "#src/ui/display/Text.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { tableStatusMeta } from "../../../rules/floor/floorView.ts";
import type { TableLayoutTable } from "../../../rules/floor/tableLayout.ts";
import { GuestChip } from "../../order/GuestChip.tsx";
import { EDIT_GUESTS_TEXTS, GuestCountPrompt } from "../../order/GuestCountPrompt.tsx";
import { OtherBillsNotice } from "../../service/OtherBillsNotice.tsx";
import { openTableOrderScreen } from "../../service/openScreens.ts";
import { QuickAccountActions } from "./QuickAccountActions.tsx";
import { QuickAccountLines } from "./QuickAccountLines.tsx";
import styles from "./TableSidePanel.module.css";
import type { QuickAccount } from "./useQuickAccount.ts";

interface TableSidePanelProps {
  /**
   * Undefined while no table is selected, in which case only the hint is drawn and `account` goes
   * unread.
   */
  table: TableLayoutTable | undefined;
  account: QuickAccount;
  /**
   * When false, the guest chip is disabled; the dishes and the actions receive the same flag.
   */
  canEnter: boolean;
  onCharge(orderId: string): void;
  onClose(): void;
}

export function TableSidePanel({ table, ...props }: TableSidePanelProps) {
  return (
    <aside aria-label="Cuenta de la mesa" className={styles.panel}>
      {table ? (
        <TableAccount table={table} {...props} />
      ) : (
        <EmptyPanel
          icon="tables"
          title="Elige una mesa"
          message="Toca una mesa del plano para ver o abrir su cuenta."
        />
      )}
    </aside>
  );
}

/**
 * Kept apart from the panel so that `table` is known to exist here: the intersection type narrows
 * it, and the check in the parent guarantees it.
 */
function TableAccount({
  table,
  account,
  canEnter,
  onCharge,
  onClose,
}: TableSidePanelProps & { table: TableLayoutTable }) {
  const status = tableStatusMeta(table.status);

  // Backing out of the first count at a free table closes the whole panel, since there is neither
  // an order nor a guest count to go on with. When the guests of an open bill were merely being
  // corrected, `hasParty` is true and only the prompt goes away.
  function cancelGuestPrompt(): void {
    account.closeGuestPrompt();
    if (!account.hasParty) onClose();
  }

  return (
    <>
      <header className={styles.header}>
        <Row gap={10} align="start">
          <Stack gap={2} align="start" grow>
            <Display as="h2" lines={2}>{`Mesa ${table.number}`}</Display>
            <Pill dot tone={status.tone}>
              {status.label}
            </Pill>
          </Stack>
          <IconButton icon="close" accessibilityLabel="Cerrar panel de la mesa" onPress={onClose} />
        </Row>
        <Row>
          <Muted size={13.5}>{account.order ? "Cuenta abierta" : "Orden nueva"}</Muted>
          <Muted aria-hidden>·</Muted>
          <GuestChip guests={account.guestCount} disabled={!canEnter} onPress={account.editGuests} />
        </Row>
        <Row justify="between" className={styles.total}>
          <Text weight={600} color="ink2">
            Cuenta
          </Text>
          <Display>{MXN(account.subtotal)}</Display>
        </Row>
        <OtherBillsNotice
          bills={account.otherBills}
          onOpen={(activeOrderId) => openTableOrderScreen({ id: table.id, activeOrderId })}
        />
      </header>
      {/* The notice above moves the dishes as it comes and goes. */}
      <Settling
        key={table.id}
        awaited
        layout={account.otherBills.map(({ orderId }) => orderId).join()}
        className={styles.lines}
      >
        <QuickAccountLines account={account} canEnter={canEnter} />
      </Settling>
      <footer className={styles.footer}>
        <QuickAccountActions account={account} canEnter={canEnter} onCharge={onCharge} />
      </footer>
      <GuestCountPrompt
        {...(account.order && EDIT_GUESTS_TEXTS)}
        visible={account.guestPromptOpen}
        initial={account.guestCount}
        onCancel={cancelGuestPrompt}
        onConfirm={account.confirmGuests}
      />
    </>
  );
}
