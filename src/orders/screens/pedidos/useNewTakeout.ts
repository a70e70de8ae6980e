import { useState } from "react";
import type { CustomerOption } from "#src/customers/rules/customerRecords.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import {
  normalizeTakeoutSheetIntent,
  TAKEOUT_SHEET_INTENT_PARAM,
} from "../../rules/pedidos/takeoutOrderRules.ts";
import { openToGoOrderScreen } from "../service/openScreens.ts";
import { useSheetIntent } from "./useSheetIntent.ts";

/** Only chooses the customer: the order screen opens the order with its first product. */
export function useNewTakeout(customers: readonly CustomerOption[]) {
  const [visible, setVisible] = useState(false);
  const [chosenId, setChosenId] = useState("");
  const customerId = customers.find(({ id }) => id === chosenId)?.id;

  const open = () => setVisible(true);
  useSheetIntent(normalizeTakeoutSheetIntent(useRouteParams()[TAKEOUT_SHEET_INTENT_PARAM]), open);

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
      onClose: () => setVisible(false),
      onCreateOrder: createOrder,
    },
  };
}
