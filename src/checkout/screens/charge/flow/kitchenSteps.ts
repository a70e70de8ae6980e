import { countText } from "#src/lib/text.ts";
import { printKitchenNotice } from "#src/orders/screens/order/account/accountPrinting.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { type DialogButton, showAlert } from "#src/ui/overlays/dialogs.ts";
import { printNoticeShown } from "../../../rules/charge/chargeState.ts";
import type { ChargeModel } from "./useChargeModel.ts";

const SEND: DialogButton = { text: "Enviar y cobrar" };
const SKIP: DialogButton = { text: "Cobrar sin enviar", style: "destructive" };

/**
 * Chosen dishes, and all of a covered bill, count as served once they are charged and can no longer be sent. A deposit
 * on the whole bill leaves them as they are. Null when the cashier backs out.
 */
export async function askAboutUnsentDishes(
  count: number,
  { allowsDeposit }: { allowsDeposit: boolean },
): Promise<"send" | "skip" | null> {
  const consequence = allowsDeposit
    ? "Con un anticipo se pueden enviar después; si se paga todo, ya no."
    : "Lo que se cobra ya no se puede enviar.";
  const answer = await showAlert(
    "Platillos sin enviar",
    `Hay ${countText(count, "platillo")} sin enviar a cocina. ${consequence}`,
    [{ text: "Volver", style: "cancel" }, SKIP, SEND],
  );
  if (answer === SEND) return "send";
  return answer === SKIP ? "skip" : null;
}

/** The cashier does not wait for the printer, so trouble is told in a dialog, which follows them anywhere. */
export async function printCancellation(
  db: LocalDatabase,
  lineId: string,
  apply: ChargeModel["apply"],
): Promise<void> {
  const { tone, text } = await printKitchenNotice(db, lineId, "CANCELADO");
  if (tone === "success") apply(printNoticeShown(text ? { tone, text } : null));
  else await showAlert("Producto cancelado", text);
}
