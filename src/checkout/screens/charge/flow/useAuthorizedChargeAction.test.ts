// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { testCredential } from "#dev/testing/testCredentials.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createChargingRestaurant, serveTable } from "#dev/testing/testPayments.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import { replaceUserCredential } from "#src/identity/data/credentials.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { useAuthorizedChargeAction } from "./useAuthorizedChargeAction.ts";
import { useChargeModel } from "./useChargeModel.ts";

// The cashier's discount of 12000 is waiting for a PIN when another of 13000 is written.
// Confirming must then close the prompt, say that the bill changed and leave the 13000 in place.
test("no PIN approves a discount that was decided before a colleague gave another", async () => {
  const db = await createChargingRestaurant();
  installTestPage(db);
  await withLocalTransaction(db, (tx) => replaceUserCredential(tx, testCredential("manager", "333333")));
  const { orderId } = await serveTable(db);
  signInAs("cashier");
  const charge = await renderHook(() => {
    const model = useChargeModel(orderId);
    return { model, ...useAuthorizedChargeAction(model) };
  });
  // The bill has to be loaded first, because the check for changed amounts is skipped while the
  // hook holds none.
  await expect.poll(() => charge.current().model.bill).not.toBeNull();
  const action = { kind: "orderDiscount", orderId, amount: 12000, reason: "Cupón" } as const;
  // The action stays pending while its prompt is open, so it is started without being awaited.
  await act(async () => void charge.current().perform(action));
  await expect.poll(() => charge.current().prompt.visible).toBe(true);

  const courtesy = { amount: 13000, reason: "Cortesía", authorizedByUserId: "user_manager" };
  // Written straight to the database, so the hook still holds the bill without this discount when
  // the PIN arrives.
  await applyOrderDiscount(db, { orderId, ...courtesy });
  const typePin = () => charge.current().prompt.onConfirm("333333");
  await act(() => typePin().catch(() => {}));
  // By now the bill has been reloaded with the 13000, and the comparison of amounts alone would no
  // longer stop the old action. The second PIN shows that the cancelled prompt does.
  await act(() => typePin().catch(() => {}));

  const { prompt, model } = charge.current();
  expect(prompt.visible).toBe(false);
  expect(model.state.actionError).toBe("La cuenta cambio. Revisa el saldo antes de cobrar.");
  expect(model.bill?.orderDiscountAmount).toBe(13000);
});
