// @vitest-environment happy-dom
import { createElement } from "react";
import { expect, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { createCashRestaurant, march, seedShift } from "#dev/testing/testCash.ts";
import { TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { resetSyncScheduler, setSyncRunner } from "#src/store/syncScheduler.ts";
import { loadCashAdminState } from "../../data/cash/cashAdminState.ts";
import type { SummarizedCashShift } from "../../rules/cash/cashRecords.ts";
import { CloseShiftTab } from "./detail/CloseShiftTab.tsx";
import { DayTab } from "./detail/DayTab.tsx";
import { OpenShiftSheet } from "./sheets/OpenShiftSheet.tsx";
import type { CashAdmin } from "./useCashAdmin.ts";

// Vitest hoists this above the imports, so the views and their loaders get the mock; it returns
// nothing until a test hands it a database.
vi.mock("#src/store/database/readyDatabase.ts", () => ({ getLocalDatabase: vi.fn() }));

/**
 * The keys become the test titles through `%s`.
 */
const VIEWS = { CloseShiftTab, OpenShiftSheet, DayTab };

test.each(Object.entries(VIEWS))("opening %s asks what the other devices have done", async (_name, View) => {
  const db = await createCashRestaurant();
  vi.mocked(getLocalDatabase).mockResolvedValue(db);
  await seedShift(db, "tonight", march("10 09:00"));
  const { shifts = [] } = (await loadCashAdminState(db)) ?? {};
  // One form holds the fields of closing and opening together, so the same stub serves whichever
  // draft a view asks for.
  const form = { of: () => ({ countedCash: "", note: "", rollover: true, openingAmount: "" }) };
  // Only part of CashAdmin is built, hence the cast through unknown; a view that starts reading
  // another member needs it added here.
  const cash = {
    branchId: TEST_SCOPE.branchId,
    drafts: { closing: form, opening: form },
    registers: [],
    prompt: {},
    load: { data: { shifts } },
  } as unknown as CashAdmin;
  // The spy has to be in place before rendering, or a sync requested on mounting would miss it.
  const runSync = vi.fn();
  setSyncRunner(runSync);

  // All three views get the same props, each using what it needs.
  const props = { cash, shift: shifts[0] as SummarizedCashShift, registerId: "register_bar" };
  await renderComponent(createElement<typeof props>(View, props));
  // The request may come after the first render, so the expectation is retried until it holds.
  await vi.waitFor(() => expect(runSync).toHaveBeenCalled());
  resetSyncScheduler();
});
