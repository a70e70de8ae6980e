// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { createCashRestaurant, march, seedMovement, seedShift } from "#dev/testing/testCash.ts";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { loadCashAdminState } from "../../../data/cash/cashAdminState.ts";
import { HistoryTab } from "./HistoryTab.tsx";

// The tab fetches the database by itself and takes none as a prop, so the getter is mocked and
// each test supplies its own.
vi.mock("#src/store/database/readyDatabase.ts", () => ({ getLocalDatabase: vi.fn() }));

test("a register keeps its history beside busier ones, and a corte that nobody counted says so", async () => {
  const db = await createCashRestaurant();
  vi.mocked(getLocalDatabase).mockResolvedValue(db);
  await seedShift(db, "uncounted", march("01 09:00"), { status: "closed" });
  // Sixty later shifts of the bar, opened from 09:00 to 09:59 on the 2nd, outnumber the single one
  // of the main register. The tab must find that one by its register, not among the newest of all.
  for (let minute = 0; minute < 60; minute += 1) {
    const openedAt = new Date(Date.parse(march("02 09:00")) + minute * MINUTE_MS).toISOString();
    await seedShift(db, `bar_${minute}`, openedAt, { status: "closed", cash_register_id: "register_bar" });
  }
  const shifts = (await loadCashAdminState(db))?.shifts ?? [];

  const { container } = await renderComponent(<HistoryTab registerId="register_main" newest={shifts} />);
  await vi.waitFor(() => expect(container.textContent).toContain("Sin contar"));
});

test("a corte that agrees still tells what was put in and taken out by hand", async () => {
  const db = await createCashRestaurant();
  vi.mocked(getLocalDatabase).mockResolvedValue(db);
  await seedShift(db, "night", march("01 18:00"), { status: "closed", counted_cash: 80000, difference: 0 });
  await seedMovement(db, "night", 50000);
  await seedMovement(db, "night", 10000, { type: "refund" });
  await seedMovement(db, "night", 5000, { type: "cash_in" });
  // Amounts are in cents, so this shows as $650. The refund of 10000 is not part of that figure:
  // "Retiros" covers only what was taken out by hand.
  await seedMovement(db, "night", 65000, { type: "cash_out" });

  // With `newest` empty, the row can only come from the tab's own query.
  const { container } = await renderComponent(<HistoryTab registerId="register_main" newest={[]} />);
  await vi.waitFor(() => expect(container.textContent).toContain("Ingresos $50Retiros $650Esperado $800"));
});
