/*
 * Holds the state of the sheet that starts a takeout order: whether it shows, the chosen customer
 * and the customers found by searching. Search results are added to the listed customers, and the
 * choice is an id looked up in that joined list. Creating the order writes nothing here; it closes
 * the sheet and passes the customer's id to the order screen.
 */
import { useState } from "react";
import type { CustomerOption } from "#src/customers/rules/customerRecords.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import {
  normalizeTakeoutSheetIntent,
  TAKEOUT_SHEET_INTENT_PARAM,
} from "../../rules/pedidos/takeoutOrderRules.ts";
import { openToGoOrderScreen } from "../service/openScreens.ts";
import { findCustomers } from "./findCustomers.ts";
import { useSheetIntent } from "./useSheetIntent.ts";

/** Only chooses the customer: the order screen opens the order with its first product. */
export function useNewTakeout(listed: readonly CustomerOption[]) {
  const [visible, setVisible] = useState(false);
  const [chosenId, setChosenId] = useState("");
  const [found, setFound] = useState<readonly CustomerOption[]>([]);
  // A listed customer wins over a found one with the same id: listed A, B and found B, C give A,
  // B, C.
  const customers = [...listed, ...found.filter(({ id }) => !listed.some((other) => other.id === id))];
  // Undefined when nobody is chosen or the chosen id is no longer in the list, so a stale id never
  // reaches the order screen.
  const customerId = customers.find(({ id }) => id === chosenId)?.id;

  /** Each order starts without a customer, however the last one ended. */
  function open(): void {
    setChosenId("");
    setFound([]);
    setVisible(true);
  }
  useSheetIntent(normalizeTakeoutSheetIntent(useRouteParams()[TAKEOUT_SHEET_INTENT_PARAM]), open);

  async function search(text: string): Promise<void> {
    if (!text.trim()) return;
    const matches = await findCustomers(text);
    // Earlier finds are kept, so a customer chosen from one search survives the next. A repeated
    // id takes the newer record and moves to the end.
    setFound((last) => [...last.filter(({ id }) => !matches.some((match) => match.id === id)), ...matches]);
  }

  function createOrder(): void {
    setVisible(false);
    openToGoOrderScreen("takeout", { customerId });
  }

  return {
    open,
    sheet: {
      visible,
      customers,
      selectedCustomerId: customerId ?? "",
      onSelectCustomer: setChosenId,
      onSearchCustomers: search,
      onClose: () => setVisible(false),
      onCreateOrder: createOrder,
    },
  };
}
