/*
 * Runs the employee changes against a test restaurant's database and checks what they leave
 * behind: the employee as the admin state shows him, the PINs that authorize, the stored
 * credentials and the audit events. Refused changes are checked for their message and for leaving
 * no event. Most tests act in the name of the owner, and the tests share one hashed PIN, 909090.
 */
import { expect, test } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { testCredential } from "#dev/testing/testCredentials.ts";
import { createTestRestaurant, testBranch } from "#dev/testing/testRestaurant.ts";
import type { SqlHandle } from "#src/store/database/localDatabase.ts";
import { createPinSecret } from "../rules/signIn/pinHash.ts";
import { loadAuditEvents } from "./auditLog.ts";
import { loadAllAuthCredentials } from "./credentials.ts";
import { requireActiveLocalUserPin } from "./localAuthorization.ts";
import {
  createUserWithCredential,
  loadUserAdminState,
  resetUserPin,
  setUserPinEnabled,
  updateUserRole,
} from "./userAdmin.ts";

const byOwner = { authorizedByUserId: "user_owner" };
/**
 * A single iteration keeps the hashing cheap; the tests need a PIN that verifies, not a strong
 * hash.
 */
const newPin = createPinSecret("909090", { iterations: 1 });
/**
 * The spaces around the name are deliberate: the first test expects it to be stored as "Paco". No
 * e-mail is given, so a placeholder is stored.
 */
const hire = {
  ...byOwner,
  ...newPin,
  displayName: " Paco ",
  role: "cashier" as const,
  branchIds: ["branch_centro"],
};

async function employee(db: SqlHandle, id: string) {
  return (await loadUserAdminState(db))?.users.find((user) => user.id === id);
}

test("a new employee is stored whole or not at all, and can use his PIN at once", async () => {
  const db = await createTestRestaurant();
  // One valid area, one the workspace doesn't have and a repeat: only a single `area_bar` may
  // remain, both in the stored access and in the audit metadata.
  const preparationAreaIds = ["area_bar", "area_gone", "area_bar"];
  const id = await expectAllOrNothing(db, () =>
    createUserWithCredential(db, { ...hire, preparationAreaIds }),
  );

  // `email` is null although a credential exists, because a placeholder address is never shown.
  expect(await employee(db, id)).toMatchObject({
    displayName: "Paco",
    preparationAreaIds: ["area_bar"],
    email: null,
    hasCredential: true,
  });
  expect(await requireActiveLocalUserPin(db, "909090")).toMatchObject({ userId: id });
  expect(await loadAuditEvents(db)).toMatchObject([
    {
      action: "user.created",
      entityId: id,
      actorUserId: "user_owner",
      metadata: { preparationAreaIds: "area_bar" },
    },
  ]);
});

test("changes that the rules forbid are refused", async () => {
  const db = await createTestRestaurant();
  await expect(createUserWithCredential(db, { ...hire, authorizedByUserId: "user_manager" })).rejects.toThrow(
    "Propietario o Administrador",
  );
  await expect(createUserWithCredential(db, { ...hire, branchIds: ["branch_gone"] })).rejects.toThrow(
    "Selecciona al menos una sucursal",
  );
  await expect(setUserPinEnabled(db, "user_owner", false, byOwner)).rejects.toThrow(
    "debe conservar acceso por PIN",
  );
  await expect(updateUserRole(db, "nobody", "server", byOwner)).rejects.toThrow("El usuario no existe.");
  // Each refusal above throws before its audit event is written, so the log must still be empty.
  expect(await loadAuditEvents(db)).toEqual([]);
});

test("a promotion to administrator opens every branch", async () => {
  const db = await createTestRestaurant({
    branches: [testBranch("branch_centro"), testBranch("branch_roma")],
  });
  // No branches are passed. The server had only `branch_centro`, and the new role alone must add
  // `branch_roma`.
  await updateUserRole(db, "user_server", "admin", byOwner);

  expect((await employee(db, "user_server"))?.branchIds.toSorted()).toEqual(["branch_centro", "branch_roma"]);
  expect(await loadAuditEvents(db)).toMatchObject([
    {
      action: "user.role.changed",
      metadata: { fromRole: "server", toRole: "admin", fromBranchIds: "branch_centro" },
    },
  ]);
});

test("a reset PIN is fresh, switched on, and the only one that works", async () => {
  // The old date and `mustChange` tell apart what a reset keeps, the e-mail and creation date,
  // from what it renews.
  const old = testCredential("server", "555555", { createdAt: "2020-01-01T00:00:00.000Z", mustChange: true });
  const db = await createTestRestaurant({}, { authCredentials: [old] });
  // Switched off first, so that the sign-in below proves the reset switches the PIN on again.
  await setUserPinEnabled(db, "user_server", false, byOwner);
  await resetUserPin(db, { ...byOwner, ...newPin, userId: "user_server" });

  expect(await requireActiveLocalUserPin(db, "909090")).toMatchObject({ userId: "user_server" });
  await expect(requireActiveLocalUserPin(db, "555555")).rejects.toThrow("PIN incorrecto.");
  // An array must match in length too, so this also shows that the old credential was replaced and
  // not joined by a second one.
  expect(await loadAllAuthCredentials(db)).toMatchObject([
    { email: old.email, createdAt: old.createdAt, mustChange: false },
  ]);
});
