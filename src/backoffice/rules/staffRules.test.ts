/*
 * Checks the staff rules: which branches a role reaches, what the device, employee and user forms
 * reject, and how pairing codes and shift lengths are written. The form tests compare the whole
 * `errors` object, so an extra error fails them as much as a missing one, and an empty object
 * means the form is accepted.
 */
import { expect, test } from "vitest";
import { getAccessibleBranchIds } from "#src/identity/rules/reachableBranches.ts";
import {
  deviceToForm,
  formatPairingCode,
  toDeviceAccessChange,
  validateAdminDeviceAccessForm,
  validateAdminDevicePairingForm,
} from "./adminDeviceRules.ts";
import { formatShiftDuration, validateAdminEmployeeForm } from "./adminEmployeeRules.ts";
import { validateUserForm } from "./adminUserRules.ts";

// An admin reaches all branches whatever the user's own list says. A manager's list loses ids that
// no longer exist and takes the order of allBranchIds; when it is empty, the session's branch "b"
// stands in.
test.each([
  ["admin", ["c"], ["a", "b", "c"]],
  ["manager", ["c", "gone", "a"], ["a", "c"]],
  ["manager", [], ["b"]],
])("a %s with the branches %j reaches %j", (role, userBranchIds, reached) => {
  expect(
    getAccessibleBranchIds({ role, userBranchIds, allBranchIds: ["a", "b", "c"], sessionBranchId: "b" }),
  ).toEqual(reached);
});

// The status has to survive the way into the form and back, since only the name is edited here.
test("renaming a suspended device doesn't give it its access back", () => {
  const device = { deviceName: "Caja 2", branchId: null, status: "disabled" } as const;
  expect(toDeviceAccessChange({ ...deviceToForm(device), name: "Barra" })).toEqual({
    name: "Barra",
    branchId: null,
    status: "disabled",
  });
});

// Lengths count after trimming, so " a " is one character and too short. The name of 121
// characters is one over the limit, while "windows" and branch "b" raise no error. "manager" is
// not among the roles an employee can have.
test("the device and employee forms name each faulty field", () => {
  expect(validateAdminDeviceAccessForm({ name: "  ", status: "revoked" }).errors).toEqual({
    name: "Captura el nombre del dispositivo.",
    status: "Selecciona un estado valido.",
  });
  expect(
    validateAdminDevicePairingForm({ deviceName: " a ", platform: "web", branchId: " " }).errors,
  ).toEqual({
    deviceName: "Usa al menos 2 caracteres.",
    platform: "Selecciona una plataforma valida.",
    branchId: "Selecciona una sucursal.",
  });
  expect(
    validateAdminDevicePairingForm({ deviceName: "a".repeat(121), platform: "windows", branchId: "b" })
      .errors,
  ).toEqual({
    deviceName: "El nombre admite hasta 120 caracteres.",
  });
  expect(validateAdminEmployeeForm({ displayName: " a ", role: "manager", branchIds: [] }).errors).toEqual({
    displayName: "Captura el nombre del empleado.",
    role: "Selecciona un rol operativo.",
    branchIds: "Selecciona al menos una sucursal.",
  });
});

// An admin needs an e-mail but no branch; a cashier needs a branch but may leave the e-mail empty,
// though one that is given must be valid. "gone" is not in availableBranchIds, so it counts as no
// branch. Capitals and a trailing space in the e-mail are accepted.
test.each([
  ["admin", "", [], { email: "Captura un email valido para este rol." }],
  ["admin", "Ana@Example.MX ", [], {}],
  ["cashier", "ana@", ["a"], { email: "Captura un email valido." }],
  ["cashier", "", ["gone"], { branchIds: "Selecciona al menos una sucursal para este rol." }],
] as const)("a user with role %s, e-mail %j and branches %j", (role, email, branchIds, errors) => {
  expect(
    validateUserForm({ displayName: "Ana", role, email, branchIds, availableBranchIds: ["a"] }).errors,
  ).toEqual(errors);
});

// Typed separators are dropped and the code is grouped anew: five characters split 3-2, eight 4-4,
// and "10" leaves nothing. 135 minutes are 2 × 60 + 15, and null stands for a shift still running.
test("codes and durations are written to be read aloud", () => {
  expect(["k7-m9q", "ab2 c3d4", "10", "abc"].map(formatPairingCode)).toEqual([
    "K7M-9Q",
    "AB2C-3D4",
    "",
    "ABC",
  ]);
  expect([45, 60, 135, null].map(formatShiftDuration)).toEqual(["45 min", "1 h", "2 h 15 min", "En curso"]);
});
