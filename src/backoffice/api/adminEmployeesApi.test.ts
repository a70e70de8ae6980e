/*
 * Follows an employee through creation, archiving and restoring in the demo back office, and
 * checks how the client treats faulty replies. The later tests use answering to return fixed
 * replies and to record the requested paths. The clock-in query of the staff shifts client is
 * tested here too.
 */
import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { answering, openDemoBackOffice } from "#dev/testing/testAdminApi.ts";
import { toEmployeeInput } from "../rules/adminEmployeeRules.ts";
import {
  archiveAdminEmployee,
  createAdminEmployee,
  listAdminEmployees,
  resetAdminEmployeePin,
  updateAdminEmployee,
} from "./adminEmployeesApi.ts";
import { listStaffShifts } from "./staffShiftsApi.ts";

// The steps build on one another: the employee created first is archived, restored and finally
// used for the PIN checks.
test("an employee is created with a temporary PIN, archived while still listed, and restored", async () => {
  const { api } = await openDemoBackOffice("manager");
  // The bar's preparation area matters later, when the change of role has to clear it.
  const cook = { displayName: "Pepe", branchIds: [DEMO.branchId], preparationAreaIds: [DEMO.barAreaId] };

  const { employee, ...rest } = await createAdminEmployee({ ...cook, role: "kitchen" }, api);
  // Comparing the remainder exactly also shows that no pairing code comes along; toEqual ignores a
  // key whose value is undefined.
  expect(rest).toEqual({ temporaryPin: expect.stringMatching(/^\d{6}$/) });
  expect(employee).toMatchObject({ ...cook, pinStatus: "reset_required", branchNames: ["Centro"] });

  await archiveAdminEmployee(employee.id, api);
  // Archiving disables the employee instead of removing the record, which stays last in the list.
  expect((await listAdminEmployees(api)).at(-1)).toMatchObject({ id: employee.id, status: "disabled" });

  // Turning the cook into a waiter empties preparationAreaIds, and the status is added separately
  // to bring the employee back.
  const asWaiter = toEmployeeInput({ ...employee, role: "server" });
  const restored = await updateAdminEmployee(employee.id, { ...asWaiter, status: "active" }, api);
  expect(restored).toMatchObject({ status: "active", role: "server", preparationAreaIds: [] });

  // A PIN that the owner already has is refused for another person.
  await expect(resetAdminEmployeePin(employee.id, DEMO_STAFF.owner.pin, api)).rejects.toThrow(
    "ya está en uso",
  );
  // The owner cannot be reached through the employee endpoints, so even a PIN of valid form is
  // answered as not existing.
  await expect(resetAdminEmployeePin(DEMO_STAFF.owner.id, "135790", api)).rejects.toThrow("no existe");
});

// Where two fields are wrong, the message names the one read first: role before status, pinStatus
// before id.
test.each([
  [{ role: "owner", status: "gone" }, "El backend devolvio un rol de empleado invalido."],
  [{ pinStatus: "gone", id: 1 }, "Respuesta invalida: pinStatus."],
  [{ branchIds: null }, "Respuesta invalida: branchIds."],
  [{ preparationAreaIds: [1] }, "Respuesta invalida: preparationAreaIds."],
  [{ lastAccessAt: undefined }, "Respuesta invalida: lastAccessAt."],
])("one employee with %o fails the whole list", async (fault, message) => {
  // Starts from a real demo employee, so the injected fault is the sole reason for the failure.
  const [sound] = await listAdminEmployees((await openDemoBackOffice()).api);
  const api = answering(() => ({ items: [sound, { ...sound, ...fault }] }));
  await expect(listAdminEmployees(api)).rejects.toThrow(message);
});

// Three queries show the rules: zero offsets and empty texts are dropped, a bare day becomes its
// first or last millisecond, and a value with a time stays as given.
test("a clock-in query carries only what is set, and widens bare dates to whole days", async () => {
  const api = answering(() => ({ total: 0, limit: 25, offset: 0 }));
  await listStaffShifts({ params: { limit: 25, offset: 0, status: "" }, ...api });
  await listStaffShifts({ params: { to: "2024-05-01", from: " 2024-05-01 ", offset: 25 }, ...api });
  await listStaffShifts({ params: { to: "2024-05-01T12:00" }, ...api });
  // The parameters come out in a fixed order, offset, from, to, although the second call passes
  // them the other way round.
  expect(api.paths.map((path) => decodeURIComponent(path).split("?")[1])).toEqual([
    "limit=25",
    "offset=25&from=2024-05-01T00:00:00.000Z&to=2024-05-01T23:59:59.999Z",
    "to=2024-05-01T12:00",
  ]);
});
