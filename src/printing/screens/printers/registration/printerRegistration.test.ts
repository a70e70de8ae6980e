/*
 * Checks what happens when the server accepts a printer but the device then fails to store it, and
 * the save is tried again. A fake API numbers its answers, so the stored id reveals how many
 * registrations reached the server.
 */
import { expect, it } from "vitest";
import { answering } from "#dev/testing/testAdminApi.ts";
import { INJECTED_FAILURE } from "#dev/testing/testDatabase.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { createTestRestaurant, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { newPrinterForm } from "../../../rules/printers/newPrinterForm.ts";
import { createPrinterRegistration } from "./printerRegistration.ts";

const FORM = { ...newPrinterForm([], TEST_SCOPE.branchId, true), name: "Terraza", address: "10.0.0.5" };

// Repeating the same form reuses the accepted record, so new_1 is stored. A changed address makes
// a different request, which gets new_2.
it.each([
  ["the same values are not registered twice", FORM.address, "new_1"],
  ["other values are another printer", "10.0.0.6", "new_2"],
])("after the device failed to store a registered printer, %s", async (_, address, id) => {
  const db = await createTestRestaurant();
  installTestPage(db);
  let registered = 0;
  const api = answering(() => ({
    ...FORM,
    ...TEST_SCOPE,
    id: `new_${++registered}`,
    station: "bar",
    preparationAreaId: "area_bar",
  }));
  const register = createPrinterRegistration(api);

  // Makes the local insert fail after the API has answered, which leaves a record accepted but not
  // stored.
  db.failStatement(/INSERT INTO printers/);
  await expect(register(FORM, "user_manager")).rejects.toThrow(INJECTED_FAILURE);
  await register({ ...FORM, address }, "user_manager");

  const stored = await db.getAllAsync(
    "SELECT id, station, preparation_area_id FROM printers WHERE name = 'Terraza'",
  );
  // A single row must remain, with the station and area from the server's answer.
  expect(stored).toEqual([{ id, station: "bar", preparation_area_id: "area_bar" }]);
});
