// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { createChargingRestaurant, pay, seedTerminals, serveTable } from "#dev/testing/testPayments.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { clearCurrentBackendSession, setCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { EntryContext } from "#src/ui/navigation/screenHooks.ts";
import { ChargeScreen } from "./ChargeScreen.tsx";

vi.mock("#src/store/database/readyDatabase.ts", () => ({ getLocalDatabase: vi.fn() }));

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
    await pay(db, orderId, { ...card, externalReference: "clip_1", amount });

    let status = "PENDING";
    const answer = () =>
      Response.json({ id: "clip_1", providerPaymentRequestId: null, reference: "", status });
    vi.stubEnv("VITE_API_BASE_URL", "https://api.test");
    vi.stubGlobal("fetch", async (url: string) => (url.includes("clip") ? answer() : Promise.reject()));
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
    signInAs("cashier");
    setCurrentBackendSession({ accessToken: "staff", tokenType: "Bearer", expiresAt: "2999-01-01" });
    onTestFinished(() => {
      vi.unstubAllEnvs();
      vi.unstubAllGlobals();
      vi.useRealTimers();
      clearCurrentBackendSession();
    });

    const entry = { key: 1, path: "/charge", params: { orderId } } as const;
    const { container } = await renderComponent(
      <EntryContext value={entry}>
        <ChargeScreen />
      </EntryContext>,
    );
    const shows = (text: string) => vi.waitFor(() => expect(container.textContent).toContain(text));
    async function press(label: string) {
      await shows(label);
      const buttons = [...container.querySelectorAll("button")];
      await act(async () => buttons.find(({ textContent }) => textContent?.includes(label))?.click());
    }
    await press("Cobrar saldo");
    await press("mercado_pago");
    await press("Confirmar pago");
    await shows("La terminal pudo haber cobrado.");

    status = "COMPLETED";
    await act(() => vi.advanceTimersByTimeAsync(3500));
    await vi.waitFor(async () =>
      expect(await db.getFirstAsync("SELECT status FROM payments")).toEqual({ status: "approved" }),
    );
    await shows(outcome);
    await shows(warning);
  },
);
