/*
 * Checks the station client against the demo back office, where stations in use resist being
 * switched off or deleted, and against fixed replies, which show the defaults and the required
 * fields of a station.
 */
import { expect, test } from "vitest";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { answering, openDemoBackOffice } from "#dev/testing/testAdminApi.ts";
import {
  createAdminStation,
  deleteAdminStation,
  listAdminStations,
  updateAdminStation,
} from "./adminStationsClient.ts";

// The bar is in use and refuses both changes. The new grill has nothing attached, so it can be
// switched off and then deleted.
test("only a station that nothing points to can be switched off or deleted", async () => {
  const { api } = await openDemoBackOffice();
  const { branchId } = DEMO;
  // Lists the names afresh at each call, so the same helper shows the state before and after the
  // deletion.
  const names = async (includeInactive: boolean) =>
    (await listAdminStations({ branchId, includeInactive, ...api })).map(({ name }) => name);

  await expect(updateAdminStation(DEMO.barAreaId, { active: false }, api)).rejects.toThrow(
    "Muévelos primero",
  );
  await expect(deleteAdminStation(DEMO.barAreaId, api)).rejects.toThrow("Muévelos primero");

  const grill = await createAdminStation({ branchId, name: "Parrilla", station: "kitchen" }, api);
  await updateAdminStation(grill.id, { active: false }, api);
  // The inactive grill is hidden here but appears below when inactive stations are asked for.
  expect(await names(false)).toEqual(["Cocina", "Barra"]);
  expect(await names(true)).toEqual(["Cocina", "Barra", "Parrilla"]);
  await deleteAdminStation(grill.id, api);
  expect(await names(true)).toEqual(["Cocina", "Barra"]);
});

test("a station needs its names and takes defaults for the rest", async () => {
  const names = { id: "a", organizationId: "o", branchId: "b", name: "Postres" };
  // Wraps a single item in a list reply, so each case differs by one object.
  const list = (item: object) => listAdminStations(answering(() => ({ items: [item] })));

  // "BAR" differs in case from "bar" and falls back to kitchen, 1 becomes true, and the missing
  // usage becomes two zeros.
  expect(await list({ ...names, station: "BAR", active: 1 })).toEqual([
    {
      ...names,
      station: "kitchen",
      sortOrder: 0,
      active: true,
      usage: { menuItemCount: 0, printerCount: 0 },
    },
  ]);
  await expect(list({ ...names, name: "" })).rejects.toThrow("El backend devolvio name invalido.");
  // A missing usage is filled in, but a number in its place is an error.
  await expect(list({ ...names, usage: 3 })).rejects.toThrow("El backend devolvio una respuesta invalida.");
});
