/*
 * Checks who may authorize a sensitive action on the device, by session or by PIN, against a test
 * restaurant with three stored credentials. Sign-in is state outside the database, so tests set it
 * explicitly and it is cleared after each one.
 */
import { afterEach, expect, test } from "vitest";
import { testCredential } from "#dev/testing/testCredentials.ts";
import { dumpDatabase } from "#dev/testing/testDatabase.ts";
import { createTestRestaurant, signInAs } from "#dev/testing/testRestaurant.ts";
import { clearCurrentLocalSession } from "#src/store/session/localSession.ts";
import { AuthorizationPinRequiredError } from "../rules/authorization.ts";
import {
  requireActiveLocalUserPin,
  requirePinnedLocalAuthorization,
  resolveLocalAuthorization,
} from "./localAuthorization.ts";

const action = "order.line.cancel";

/**
 * The admin's credential was last synced in 2020, which makes it the expired one in the refusals
 * below; the other two keep the helper's defaults.
 */
function restaurant() {
  const authCredentials = [
    testCredential("manager", "333333"),
    testCredential("server", "555555"),
    testCredential("admin", "222222", { syncedAt: "2020-01-01T00:00:00.000Z" }),
  ];
  return createTestRestaurant({}, { authCredentials });
}

// Without this a session would leak into the next test, and cases that expect nobody to be signed
// in would depend on the order of running.
afterEach(clearCurrentLocalSession);

test("a sufficient role authorizes alone, another needs a PIN, and a given PIN always wins", async () => {
  const db = await restaurant();
  await expect(resolveLocalAuthorization(db, { action, authorizationPin: "333333" })).rejects.toThrow(
    "Vuelve a ingresar PIN",
  );

  const waiter = signInAs("server");
  // The server's own role covers a discount of 10000 and the very session is returned; at 10001 a
  // PIN is needed, and a blank one counts as missing.
  expect(await resolveLocalAuthorization(db, { action: "order.discount.apply", amount: 10000 })).toBe(waiter);
  await expect(
    resolveLocalAuthorization(db, { action: "order.discount.apply", amount: 10001, authorizationPin: " " }),
  ).rejects.toBeInstanceOf(AuthorizationPinRequiredError);

  signInAs("owner");
  expect(await resolveLocalAuthorization(db, { action, authorizationPin: " 333333 " })).toMatchObject({
    userId: "user_manager",
    branchId: "branch_centro",
    authorizedAction: action,
  });
  // Even the owner's session does not suffice where a PIN is demanded.
  await expect(requirePinnedLocalAuthorization(db, { action })).rejects.toThrow(
    "Captura el PIN del administrador",
  );
});

// Each row gives the PIN, an optional SQL change that spoils one condition, and the expected
// message. An unknown PIN and that of a disabled employee read the same, while 555555 is a correct
// PIN whose role is too low.
test.each([
  ["555555", "", "Esta acción requiere autorización de Propietario, Administrador o Gerente."],
  ["000000", "", "PIN autorizador incorrecto."],
  ["222222", "", "PIN autorizador caducado."],
  ["333333", "UPDATE users SET pin_enabled = 0 WHERE role = 'manager'", "PIN autorizador incorrecto."],
  ["333333", "UPDATE users SET status = 'disabled' WHERE role = 'manager'", "PIN autorizador incorrecto."],
  [
    "333333",
    "UPDATE device_settings SET status = 'disabled'",
    "Este dispositivo esta bloqueado para operar.",
  ],
  [
    "333333",
    "DELETE FROM user_branch_access WHERE user_id = 'user_manager'",
    "Este usuario no tiene acceso a la sucursal de este dispositivo.",
  ],
])("PIN %s is refused and nothing is written (%s)", async (authorizationPin, change, message) => {
  const db = await restaurant();
  if (change) await db.runAsync(change);
  // Taken after the spoiling change, so the comparison covers only what the refused attempt might
  // write.
  const before = await dumpDatabase(db);
  signInAs("server");

  await expect(resolveLocalAuthorization(db, { action, authorizationPin })).rejects.toThrow(message);
  expect(await dumpDatabase(db)).toEqual(before);
});

// Nobody is signed in here: identifying an employee needs no session and no particular role. The
// anchored pattern demands the exact message, without added words.
test("any active employee can be identified by his PIN", async () => {
  const db = await restaurant();
  expect(await requireActiveLocalUserPin(db, "555555")).toMatchObject({ userId: "user_server" });
  await expect(requireActiveLocalUserPin(db, "000000")).rejects.toThrow(/^PIN incorrecto\.$/);
});
