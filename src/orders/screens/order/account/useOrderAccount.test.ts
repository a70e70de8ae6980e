// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { createOrderingRestaurant } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { dialogQueue } from "#src/ui/overlays/dialogs.ts";
import { useBusyKeys } from "../useBusyKeys.ts";
import { useOrderLoad } from "../useOrderLoad.ts";
import { useOrderAccount } from "./useOrderAccount.ts";

test("what fails once the account is closed is told in a dialog, else in the account", async () => {
  installTestPage(await createOrderingRestaurant());
  const account = await renderHook(() => useOrderAccount(useOrderLoad({}), useBusyKeys()));
  // Starts an action that hangs on a promise, lets `meanwhile` take effect, and only then rejects
  // it, so the failure meets the account as `meanwhile` left it.
  async function printInVain(meanwhile: () => void): Promise<void> {
    const answer = Promise.withResolvers<never>();
    // Opening also clears the message that the earlier case left behind.
    await act(async () => account.current().open());
    const printing = account.current().run("print", "No se pudo imprimir.", () => answer.promise);
    await act(async () => meanwhile());
    // The rejection and the wait for the action share one act, so the state they set is rendered
    // before the expectations read it.
    await act(async () => {
      answer.reject(new Error("La impresora no respondio."));
      await printing;
    });
  }

  await printInVain(() => {});
  expect(account.current().message).toBe("La impresora no respondio.");
  // The queue is still empty here, so the single dialog expected below comes from the closed
  // account.
  expect(dialogQueue.get()).toEqual([]);

  await printInVain(() => account.current().close());
  expect(account.current().message).toBe("");
  expect(dialogQueue.get()).toMatchObject([
    { title: "No se pudo imprimir.", message: "La impresora no respondio." },
  ]);
});
