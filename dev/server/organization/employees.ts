/*
 * Adds employees and looks after their PINs. `addEmployee` leaves the credential null unless the
 * caller passes one. `setPin` fills it with a salted hash, and `hasPin` later checks a typed PIN
 * by hashing it again with the stored salt.
 */
import { createHash, randomUUID } from "node:crypto";
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { badRequest } from "../http/errors.ts";
import type { Employee, Organization } from "./organization.ts";

/**
 * The first digest counts as a round, so the loop in `hashPin` adds 999 more. The number is also
 * part of the stored text, so changing it makes existing hashes stop matching.
 */
const HASH_ITERATIONS = 1000;

type NewEmployee = Pick<Employee, "displayName" | "role" | "branchIds"> & Partial<Employee>;

export function addEmployee(organization: Organization, fields: NewEmployee): Employee {
  const employee: Employee = {
    id: createLocalId("user"),
    organizationId: organization.id,
    pinEnabled: false,
    status: "active",
    blockedAt: null,
    blockedReason: "",
    preparationAreaIds: [],
    email: null,
    credential: null,
    createdAt: nowIso(),
    ...fields,
  };
  organization.users.push(employee);
  return employee;
}

/** A PIN alone names the employee at the keypad, so one that a colleague holds is refused. */
export function setPin(
  organization: Organization,
  employee: Employee,
  pin: string,
  { mustChange = false } = {},
): void {
  if (!/^[0-9]{6}$/.test(pin)) throw badRequest("El PIN debe tener 6 dígitos.");
  // Every credential has its own salt, so equal PINs have different hashes and the new one must be
  // hashed again for each colleague. Employees may set the PIN they already have.
  if (organization.users.some((other) => other !== employee && hasPin(other, pin))) {
    throw badRequest("Ese PIN ya está en uso. Elige otro.", "PIN_IN_USE");
  }
  const pinSalt = randomUUID();
  employee.credential = { pinHash: hashPin(pin, pinSalt), pinSalt, mustChange, createdAt: nowIso() };
  employee.pinEnabled = true;
}

/**
 * Without a credential no PIN matches, whatever `pinEnabled` says.
 */
export function hasPin({ credential }: Employee, pin: string): boolean {
  return credential !== null && credential.pinHash === hashPin(pin, credential.pinSalt);
}

/** Written apart from the device's hash on purpose: signing in then proves that the two agree. */
function hashPin(pin: string, salt: string): string {
  const sha256 = (text: string) => createHash("sha256").update(text).digest("hex");
  const input = `${salt}:${pin}`;
  let digest = sha256(input);
  for (let round = 1; round < HASH_ITERATIONS; round++) digest = sha256(`${digest}:${input}:${round}`);
  return `v2$${HASH_ITERATIONS}$${digest}`;
}
