/*
 * Decides which of the account's overlays is on screen and joins the hooks behind them. The three
 * hooks receive the same account, whose busy state and authorization prompt also govern what the
 * sheets allow and show. The account sheet gives way to a PIN prompt and to an open picker, and is
 * unmounted meanwhile. The correction sheet is only hidden during a prompt, because it holds a
 * draft that must outlive it.
 */
import { AuthorizationPinModal } from "#src/identity/screens/authorization/AuthorizationPinModal.tsx";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { canShowTableActions } from "../../../rules/order/tableActionTargets.ts";
import type { OrderDetails } from "../../../rules/orderRecords.ts";
import { TableActionPicker } from "../tableActions/TableActionPicker.tsx";
import { TableActionsBlock } from "../tableActions/TableActionsBlock.tsx";
import { useTableActions } from "../tableActions/useTableActions.ts";
import { LineCorrectionSheet } from "./LineCorrectionSheet.tsx";
import { OrderAccountSheet } from "./OrderAccountSheet.tsx";
import { useAccountLines } from "./useAccountLines.ts";
import { useLineCorrection } from "./useLineCorrection.ts";
import type { OrderAccount } from "./useOrderAccount.ts";

interface AccountSheetsProps {
  order: OrderDetails;
  account: OrderAccount;
  onNotice(text: string): void;
}

/** The account sheet and all that opens from it. A PIN prompt hides the others until it is answered. */
export function AccountSheets({ order, account, onNotice }: AccountSheetsProps) {
  const lines = useAccountLines(order, account, onNotice);
  // Its options stand for the line being corrected, and null or undefined closes the sheet. The
  // sheet is keyed by the line id, so another line starts with its own draft.
  const correction = useLineCorrection(account);
  // Takes lines.closeSheet as onDone, so it has to come after useAccountLines.
  const tableActions = useTableActions(order.order, account, { onDone: lines.closeSheet, onNotice });
  const { prompt } = account.authorization;
  // The role is read from the session again on each render. Without a session it is undefined, and
  // canShowTableActions has to decide on that.
  const showTableActions = canShowTableActions({
    role: getCurrentLocalSession()?.role,
    serviceType: order.order.service_type,
    orderStatus: order.order.status,
  });

  return (
    <>
      {account.isOpen && !prompt.visible && !tableActions.picker && (
        <OrderAccountSheet order={order} account={account} lines={lines} onCorrectLine={correction.open}>
          {showTableActions && <TableActionsBlock disabled={account.busy.any} onPress={tableActions.open} />}
        </OrderAccountSheet>
      )}
      {correction.options && (
        <LineCorrectionSheet
          key={correction.options.lineId}
          options={correction.options}
          visible={!prompt.visible}
          onConfirm={correction.save}
          onClose={correction.close}
        />
      )}
      {tableActions.picker && !prompt.visible && (
        <TableActionPicker
          {...tableActions.picker}
          disabled={account.busy.any}
          onSelect={tableActions.select}
          onClose={tableActions.close}
        />
      )}
      <AuthorizationPinModal {...prompt} />
    </>
  );
}
