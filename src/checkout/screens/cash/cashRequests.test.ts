/*
 * Checks that a day close stands once it is recorded: whether saving the CSV is cancelled or
 * rejects, `perform` resolves to a notice and the audit trail holds a single closing entry.
 */
import { expect, test } from "vitest";
import { auditTrail } from "#dev/testing/testOrders.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant } from "#dev/testing/testRestaurant.ts";
import type { TolmarDesktop } from "#src/bridge/records.ts";
import { closeCashDayRequest } from "./cashRequests.ts";

test.each<[string, TolmarDesktop["files"]["save"], string]>([
  ["cancelled", async () => ({ saved: false }), "Cierre de día registrado."],
  ["failed", () => Promise.reject(new Error("Disco lleno.")), "Disco lleno."],
])(
  "a day whose export is %s stays closed, and the request is not left to be retried",
  async (_name, save, text) => {
    const db = await createTestRestaurant();
    // Only `save` is swapped; the spreads keep the rest of the test bridge as it was.
    db.host.bridge = { ...db.host.bridge, files: { ...db.host.bridge.files, save } };
    installTestPage(db);

    const request = closeCashDayRequest({ branchId: "branch_centro", businessDate: "2026-03-10" });
    expect(await request.perform(db, "user_manager")).toMatchObject({ text });
    // Array lengths are compared too, so a second audit entry would fail here.
    expect(await auditTrail(db)).toMatchObject([{ action: "cash.day.closed" }]);
  },
);
