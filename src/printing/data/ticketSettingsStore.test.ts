/*
 * Checks against a test database that ticket settings are saved per scope and read back for the
 * right ticket only, and that empty or broken documents override nothing.
 */
import { expect, test } from "vitest";
import { createTestDatabase } from "#dev/testing/testDatabase.ts";
import { loadTicketSettingsSources, upsertLocalTicketSettings } from "./ticketSettingsStore.ts";

const centro = { organizationId: "org", branchId: "centro" };

test("a ticket gets the latest documents of its own scopes and of no others", async () => {
  const db = await createTestDatabase();
  await upsertLocalTicketSettings(db, "organization", "org", { receipt: { phone: "111", copies: 2 } });
  // Replaces the whole document rather than merging into it, so the earlier copies value must be
  // gone.
  await upsertLocalTicketSettings(db, "organization", "org", { receipt: { phone: "555" } });
  await upsertLocalTicketSettings(db, "branch", "norte", { receipt: { showLogo: true } });
  // Uses a branch's id for an area on purpose: the first load, for that branch, must not pick it
  // up.
  await upsertLocalTicketSettings(db, "preparation_area", "centro", { comanda: { beep: true } });

  const organization = { receipt: { phone: "555" } };
  expect(await loadTicketSettingsSources(db, centro)).toStrictEqual({ organization });
  expect(
    await loadTicketSettingsSources(db, { ...centro, branchId: "norte", preparationAreaId: "centro" }),
  ).toEqual({
    organization,
    branch: { receipt: { showLogo: true } },
    preparationArea: { comanda: { beep: true } },
  });
});

test("a scope inherits everything when its document is emptied or damaged", async () => {
  const db = await createTestDatabase();
  await upsertLocalTicketSettings(db, "branch", "centro", { receipt: { copies: 2 } });
  await upsertLocalTicketSettings(db, "branch", "centro", { receipt: {} });
  await db.runAsync(
    "INSERT INTO ticket_settings (scope_type, scope_id, settings_json) VALUES ('organization', 'org', '{')",
  );

  // The emptied branch document lost its row, so its key is absent, which the strict comparison
  // insists on. The unreadable one keeps its row and reads as an empty object.
  expect(await loadTicketSettingsSources(db, centro)).toStrictEqual({ organization: {} });
});
