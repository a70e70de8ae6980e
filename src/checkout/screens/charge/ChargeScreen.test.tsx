// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createChargingRestaurant, pay, seedTerminals, serveTable } from "#dev/testing/testPayments.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import { applyOrderDiscount } from "#src/orders/data/lines/discounts.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { EntryContext } from "#src/ui/navigation/screenHooks.ts";
import { ChargeScreen } from "./ChargeScreen.tsx";

// The screen looks up its own database, so each test hands it one through this mock.
vi.mock("#src/store/database/readyDatabase.ts", () => ({ getLocalDatabase: vi.fn() }));

/**
 * Renders the screen inside a navigation entry, which is where it reads the order's id from, and
 * returns helpers that wait for text and press buttons as a cashier would.
 */
async function openChargeScreen(orderId: string) {
  const { container } = await renderComponent(
    <EntryContext value={{ key: 1, path: "/charge", params: { orderId } }}>
      <ChargeScreen />
    </EntryContext>,
  );
  const shows = (text: string) => vi.waitFor(() => expect(container.textContent).toContain(text));
  async function press(label: string) {
    // Icon buttons have no text, so the label for assistive technology comes first.
    const nameOf = (button: HTMLElement) => button.getAttribute("aria-label") ?? button.textContent;
    // Disabled buttons are passed over, so a press waits until the screen is ready for it.
    const find = () =>
      [...container.querySelectorAll("button")].find(
        (each) => !each.disabled && nameOf(each)?.includes(label),
      );
    await vi.waitFor(() => expect(find()).toBeDefined());
    // The button is looked up again, because a render may have replaced the one found while
    // waiting.
    await act(async () => find()?.click());
  }
  return { shows, press };
}

// The served bill comes to 15000 cents. A card payment of 10000 leaves 5000, shown as $50 still to
// pay, while 15000 settles it and ends on the receipt, where the warning says that the customer
// may have been charged twice.
test.for([
  ["part of the bill", 10000, "Este pago$50", "La terminal pudo haber cobrado."],
  ["the whole bill", 15000, "Pago registrado", "La terminal pudo haber cobrado otra vez."],
] as const)(
  "a card that pays %s leaves the warning that another terminal may have charged",
  async ([, amount, outcome, warning]) => {
    const db = await createChargingRestaurant();
    vi.mocked(getLocalDatabase).mockResolvedValue(db);
    await seedTerminals(db);
    const { orderId } = await serveTable(db);
    const card = { method: "integrated_card", paymentTerminalId: "terminal_clip" } as const;
    // This earlier terminal payment is still pending when the screen opens; its reference matches
    // the answer below.
    await pay(db, orderId, { ...card, externalReference: "clip_1", amount });

    // The answer reads this variable at each request, so changing it later makes the terminal
    // report success.
    let status = "PENDING";
    const answer = () =>
      Response.json({ id: "clip_1", providerPaymentRequestId: null, reference: "", status });
    vi.stubEnv("VITE_API_BASE_URL", "https://api.test");
    // Requests for the other terminal are rejected, which leaves it unknown whether that one
    // charged.
    vi.stubGlobal("fetch", async (url: string) => (url.includes("clip") ? answer() : Promise.reject()));
    // With just the interval functions faked, the test can jump ahead to the next status check
    // while promises and timeouts run as usual.
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
    signInAs("cashier");
    setCurrentBackendSession({ accessToken: "staff", tokenType: "Bearer", expiresAt: "2999-01-01" });
    onTestFinished(() => {
      vi.unstubAllEnvs();
      vi.unstubAllGlobals();
      vi.useRealTimers();
      clearCurrentBackendSession();
    });

    const { shows, press } = await openChargeScreen(orderId);
    // An editor that is left open hides no warning.
    await press("Desc.");
    await press("Cobrar saldo");
    await press("mercado_pago");
    await press("Confirmar pago");
    await shows("La terminal pudo haber cobrado.");

    status = "COMPLETED";
    // Moves the clock far enough for the screen to ask about the pending payment again.
    await act(() => vi.advanceTimersByTimeAsync(3500));
    await vi.waitFor(async () =>
      expect(await db.getFirstAsync("SELECT status FROM payments")).toEqual({ status: "approved" }),
    );
    await shows(outcome);
    await shows(warning);
  },
);

// The courtesy is written straight to the database, behind the open screen. The first press must
// be refused and must reload the bill; the second works on what is now shown, so 5000 and 2000
// cents add up to $70.
test("a promotion takes away no courtesy that a colleague has given since the bill was opened here", async () => {
  const db = await createChargingRestaurant();
  vi.mocked(getLocalDatabase).mockResolvedValue(db);
  await seedRows(db, "promotions", { id: "p", name: "Martes", type: "fixed_order", value: 2000, active: 1 });
  const { orderId } = await serveTable(db);
  signInAs("cashier");
  const { shows, press } = await openChargeScreen(orderId);
  await shows("Sin descuento aplicado");
  const courtesy = { amount: 5000, reason: "Cortesía", authorizedByUserId: "user_manager" };
  await applyOrderDiscount(db, { orderId, ...courtesy });

  await press("Aplicar Martes");
  await shows("La cuenta cambio.");
  await shows("$50 - Cortesía");
  await press("Aplicar Martes");
  await shows("$70 - Promocion: Martes");
});
