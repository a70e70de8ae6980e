/*
 * Exercises the device overview and the access update. Two tests feed canned replies through
 * answering, so that paging, merging and reply checks can be pinned to exact paths and messages.
 * The last one runs against the demo back office, where a saved change has to show up again in a
 * later listing.
 */
import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { addDevice } from "#dev/server/organization/devices.ts";
import { answering, openDemoBackOffice } from "#dev/testing/testAdminApi.ts";
import { KEEP_ASSIGNMENT, toDeviceAccessChange } from "../rules/adminDeviceRules.ts";
import { loadAdminDeviceOverview, updateAdminDeviceAccess } from "./adminDevicesApi.ts";

/**
 * Builds a summary that passes every check of the reader; the fields argument then breaks or
 * changes single values.
 */
const listed = (id: string, fields = {}) => ({
  id,
  deviceName: id,
  platform: "windows",
  status: "active",
  branchId: null,
  branchName: null,
  lastSeenAt: null,
  createdAt: "2026-01-01T00:00:00.000Z",
  totpEnrolled: false,
  ...fields,
});

// The organization's list gives a, b, c and the branches give a, d, d. The merged result is a, b,
// c, d.
test("the overview reads every page, prefers the organization's record and counts failed branches", async () => {
  // The first page's path has no offset, since a zero offset is left out. The branch id a/b must
  // arrive encoded as a%2Fb to match its key.
  const pages: Record<string, unknown> = {
    "/v1/admin/devices?limit=2": { devices: [listed("a"), listed("b")], total: 3 },
    "/v1/admin/devices?limit=2&offset=2": { devices: [listed("c")], total: 3 },
    "/v1/admin/sucursales/a%2Fb/devices?limit=2": {
      devices: [listed("a", { deviceName: "otro" }), listed("d")],
    },
    "/v1/admin/sucursales/roma/devices?limit=2": { devices: [listed("d")] },
  };
  // The branch named broken has no entry and gets null, which the page reader refuses; that makes
  // it the one failed branch.
  const api = answering((path) => pages[path] ?? null);

  const { devices, ...counts } = await loadAdminDeviceOverview(["a/b", "broken", "roma"], {
    ...api,
    pageSize: 2,
  });

  // Device a keeps the name from the organization's record, not "otro" from the branch.
  expect(devices.map(({ deviceName }) => deviceName)).toEqual(["a", "b", "c", "d"]);
  // The branch count is 2 because d, listed by two branches, counts once, while a counts here as
  // well as among the organization's own 3.
  expect(counts).toEqual({ ownCount: 3, branchCount: 2, failedBranchCount: 1 });
});

// The cases with two faults fix the order of checks: platform and status must first be text, then
// platform's value is checked, then status and the other fields.
test.each([
  [{ devices: [], total: 1 }, "El backend no avanzo la paginacion de dispositivos."],
  [{ devices: [listed("a", { status: "lost" })] }, "Respuesta invalida: status."],
  [{ devices: [listed("a", { platform: "beos", id: 1 })] }, "Respuesta invalida: platform."],
  [{ devices: [listed("a", { platform: "beos", status: 1 })] }, "Respuesta invalida: status."],
  [{ devices: [listed("a", { lastSeenAt: undefined })] }, "Respuesta invalida: lastSeenAt."],
  ["ok", "El backend devolvio una respuesta invalida."],
])("a faulty list of the organization fails the overview (%#)", async (reply, message) => {
  await expect(
    loadAdminDeviceOverview(
      [],
      answering(() => reply),
    ),
  ).rejects.toThrow(message);
});

// The three saves run on the same device, so each starts from the assignment the one before left
// behind.
test("an assignment is kept, changed or cleared, and a lost device can still be listed", async () => {
  const { organization, api } = await openDemoBackOffice();
  const { id } = addDevice(organization, { assignedUserId: DEMO_STAFF.server.id });
  const save = (assignedUserId: string) => {
    // The blank around the name is trimmed and the empty branch id becomes null, as the first
    // expectation shows.
    const change = toDeviceAccessChange({ name: " Barra ", branchId: "", status: "lost", assignedUserId });
    return updateAdminDeviceAccess(id, change, api);
  };

  expect(await save(KEEP_ASSIGNMENT)).toMatchObject({
    name: "Barra",
    branchId: null,
    assignedUserName: "Diego Salas",
  });
  expect(await save(DEMO_STAFF.cashier.id)).toMatchObject({ assignedUserName: "Carmen Ríos" });
  expect(await save("")).toMatchObject({ assignedUserId: null, status: "lost" });
  const { devices } = await loadAdminDeviceOverview([DEMO.branchId], api);
  // The update replies with lost, but the listing reports the same device as revoked.
  expect(devices.find((device) => device.id === id)?.status).toBe("revoked");
});
