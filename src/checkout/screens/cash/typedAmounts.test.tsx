// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { createCashRestaurant, march, seedShift } from "#dev/testing/testCash.ts";
import { TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { resetSyncScheduler, setSyncRunner } from "#src/store/syncScheduler.ts";
import { loadCashAdminState } from "../../data/cash/cashAdminState.ts";
import { CloseShiftTab } from "./detail/CloseShiftTab.tsx";
import { DayTab } from "./detail/DayTab.tsx";
import { OpenShiftSheet } from "./sheets/OpenShiftSheet.tsx";
import type { CashAdmin } from "./useCashAdmin.ts";

// Vitest hoists this above the imports, so the modules under test get the mock. It returns
// undefined until a test gives it a database.
vi.mock("#src/store/database/readyDatabase.ts", () => ({ getLocalDatabase: vi.fn() }));

// Each text is the label of the field to type into and must match the screen exactly, as the
// lookup compares the whole text.
test.each(["Efectivo contado", "Saldo inicial"])(
  "typing the %s asks what the others have done",
  async (label) => {
    const db = await createCashRestaurant();
    vi.mocked(getLocalDatabase).mockResolvedValue(db);
    await seedShift(db, "tonight", march("10 09:00"));
    const [shift] = (await loadCashAdminState(db))?.shifts ?? [];
    // One draft carries the fields of both forms, because the same `form` stands in for `closing`
    // and `opening`.
    const draft = { countedCash: "", note: "", rollover: true, openingAmount: "" };
    const form = { of: () => draft, change: vi.fn() };
    // Holds just what these two components need from `cash`; the cast hides gaps from the type
    // checker.
    const cash = {
      drafts: { closing: form, opening: form },
      registers: [],
      prompt: {},
    } as unknown as CashAdmin;
    await renderComponent(
      <>
        {shift && <CloseShiftTab cash={cash} shift={shift} />}
        <OpenShiftSheet cash={cash} registerId="register_bar" />
      </>,
    );

    // Set after rendering, because `OpenShiftSheet` also asks for a sync when it mounts, and
    // typing is what this test is about.
    const runSync = vi.fn();
    setSyncRunner(runSync);
    const field = [...document.querySelectorAll("label")].find((each) => each.textContent === label)?.control;
    // React tracks the value set through the input's own property. Calling the prototype's setter
    // goes round that, so the event below counts as a change.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, "1");
    await act(async () => field?.dispatchEvent(new Event("input", { bubbles: true })));
    expect(form.change).toHaveBeenCalled();
    await vi.waitFor(() => expect(runSync).toHaveBeenCalled());
    resetSyncScheduler();
  },
);

test("looking at the day asks what the others have done", async () => {
  const db = await createCashRestaurant();
  vi.mocked(getLocalDatabase).mockResolvedValue(db);
  // Here the runner is set before rendering, since showing the tab is itself the action being
  // tested.
  const runSync = vi.fn();
  setSyncRunner(runSync);
  const cash = { branchId: TEST_SCOPE.branchId, load: { data: { shifts: [] } } } as unknown as CashAdmin;
  await renderComponent(<DayTab cash={cash} />);
  await vi.waitFor(() => expect(runSync).toHaveBeenCalled());
  resetSyncScheduler();
});
