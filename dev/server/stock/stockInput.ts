/*
 * Reads and checks fields of request bodies for the stock endpoints, and says which roles may use
 * them. The readers build on the general ones for numbers and text, add a range or format rule,
 * and throw a bad request when it is broken.
 */
import { parseInstant } from "#src/lib/dates.ts";
import { MAX_CENTS } from "#src/stock/rules/typedNumbers.ts";
import { type Caller, MANAGER_ROLES, requireBranch } from "../access/callers.ts";
import { badRequest } from "../http/errors.ts";
import { integer, type Json, number, text, textOrNull } from "../http/input.ts";
import type { Employee } from "../organization/organization.ts";
import { requireUnit } from "./units.ts";

/**
 * For work that needs a known employee, so `user` can be read without a null check.
 */
export type StaffCaller = Caller & { user: Employee };

/** Who deals with suppliers and expenses. */
export const BUYER_ROLES = [...MANAGER_ROLES, "cashier"] as const;
export const STOREROOM_ROLES = [...BUYER_ROLES, "kitchen_manager"] as const;

/**
 * Wraps a reader without changing its signature. The check applies to whatever the reader returns,
 * so a fallback it hands back must pass as well.
 */
function checked<Value>(
  read: (body: Json, name: string, fallback?: Value) => Value,
  accepts: (value: Value) => boolean,
) {
  return (body: Json, name: string, fallback?: Value): Value => {
    const value = read(body, name, fallback);
    if (!accepts(value)) throw badRequest(`El campo ${name} no es válido.`);
    return value;
  };
}

/**
 * Both ends are allowed, 0 and `MAX_CENTS`.
 */
export const cents = checked(integer, (value) => value >= 0 && value <= MAX_CENTS);
export const positive = checked(number, (value) => value > 0);
export const notNegative = checked(number, (value) => value >= 0);
/**
 * Returns the text as sent; parsing serves only as the check.
 */
export const instant = checked(text, (value) => parseInstant(value) !== null);

/**
 * Returns the code of the unit that was found, not the text received.
 */
export function unitCode(body: Json, name: string, fallback?: string): string {
  return requireUnit(text(body, name, fallback)).code;
}

/** One of the caller's branches, or null for the whole organization. */
export function branchOrNull(caller: StaffCaller, body: Json, fallback: string | null = null): string | null {
  const branchId = textOrNull(body, "branchId", fallback);
  // A fallback branch goes through `requireBranch` too, not just one named in the body.
  return branchId ? requireBranch(caller, branchId).id : null;
}
