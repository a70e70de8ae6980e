/*
 * Takes a newcomer from an email address to a working restaurant in separate requests: account,
 * mailed code, organization. A pending `Registration` in the server state links them, found by
 * email until it is verified and by its token afterwards. The organization and its owner are
 * created only in the last step, which also discards the registration and opens the first session.
 */
import { randomInt } from "node:crypto";
import { MINUTE_MS } from "#src/lib/dates.ts";
import { createToken, openSession } from "../access/sessions.ts";
import { countAttempt } from "../access/throttle.ts";
import { isLive, isoFromNow } from "../expiry.ts";
import { ApiError, badRequest } from "../http/errors.ts";
import { anyText, integer, type Json, object, readBody, text } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { createNewRestaurant } from "../organization/newRestaurant.ts";
import { DEFAULT_TIMEZONE } from "../organization/organization.ts";
import type { Expiring, Registration, ServerState } from "../state.ts";

const STEP_LIFETIME_MS = 15 * MINUTE_MS;
const MAX_TABLES = 300;

/**
 * Each pattern must match. The `s` flag lets the dot cover line breaks, so they count towards the
 * length too.
 */
const PASSWORD_RULES: [passes: RegExp, issue: string][] = [
  [/^.{12,}$/s, "La contraseña debe tener al menos 12 caracteres."],
  [/[A-Za-z]/, "La contraseña debe contener al menos una letra."],
  [/[0-9]/, "La contraseña debe contener al menos un dígito."],
];

export const registrationRoutes = createRoutes();

// A known address gets the same answer and no code, so that nobody can probe for accounts.
registrationRoutes.post("/v1/auth/register/account", async (c) => {
  const { state } = c.var;
  const body = await readBody(c);
  const email = readEmail(body);
  const ownerName = text(body, "ownerName");
  // Checked before the account lookup, so a weak password gets the same error whether or not the
  // address is known, and it doesn't use up an attempt.
  checkPassword(String(body.password ?? ""));
  // Resending uses the same key, so both requests draw on one allowance per address.
  countAttempt(state, `mail:${email}`);
  if (!hasAccount(state, email)) {
    const registration = { email, ownerName, code: null, verifiedToken: null };
    // Starting again replaces the pending registration, and its code and token go with it.
    state.registrations = [...state.registrations.filter((other) => other.email !== email), registration];
    mailCode(c, registration);
  }
  return c.json({ ok: true }, 202);
});

registrationRoutes.post("/v1/auth/register/account/resend", async (c) => {
  const email = readEmail(await readBody(c));
  countAttempt(c.var.state, `mail:${email}`);
  const registration = c.var.state.registrations.find((pending) => pending.email === email);
  // An address with nothing pending gets the same 202 and no mail.
  if (registration) mailCode(c, registration);
  return c.json({ ok: true }, 202);
});

registrationRoutes.post("/v1/auth/register/account/verify", async (c) => {
  const body = await readBody(c);
  const email = readEmail(body);
  const code = text(body, "code");
  if (!/^[0-9]{6}$/.test(code)) throw badRequest("El código debe tener 6 dígitos.");
  // Counted before the comparison, so right and wrong codes both count, while a malformed one has
  // already been refused above.
  countAttempt(c.var.state, `verify:${email}`);
  const registration = c.var.state.registrations.find((pending) => pending.email === email);
  // No registration, a wrong code and an expired one share a single error.
  if (!registration || !matches(registration.code, code)) {
    throw badRequest("Código incorrecto o expirado.", "VERIFICATION_ERROR");
  }
  // The token gets its own full 15 minutes, however little the code had left.
  const token = expiring(createToken());
  registration.verifiedToken = token;
  return c.json({ verifiedAccountToken: token.value, expiresAt: token.expiresAt });
});

registrationRoutes.post("/v1/auth/register/organization", async (c) => {
  const { state } = c.var;
  const body = await readBody(c);
  const token = anyText(body, "verifiedAccountToken", "");
  const registration = state.registrations.find(({ verifiedToken }) => matches(verifiedToken, token));
  if (!registration) throw new ApiError(401, "La verificación expiró.", { code: "UNAUTHORIZED" });

  // The body is read and the restaurant built before the lists change, so an invalid table count
  // leaves the registration in place for another try with the same token.
  const { organization, branch, owner } = createNewRestaurant({
    ...readBranchDefaults(object(body, "branchDefaults")),
    name: text(body, "organizationName"),
    ownerName: registration.ownerName,
    ownerEmail: registration.email,
  });
  state.organizations.push(organization);
  // Dropping the registration makes the token good for one restaurant only.
  state.registrations = state.registrations.filter((other) => other !== registration);
  const session = openSession(state, { organizationId: organization.id, userId: owner.id });
  return c.json({ ...session, organization: { id: organization.id, ...organization.profile }, branch }, 201);
});

function readEmail(body: Json): string {
  // Lower case makes the address a reliable key: pending registrations, attempt counts and
  // existing accounts are all compared by exact text.
  const email = text(body, "email").toLowerCase();
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw badRequest("Captura un correo válido.");
  return email;
}

function readBranchDefaults(defaults: Json) {
  const tableCount = integer(defaults, "tableCount");
  // Both ends are allowed: 0 and 300 pass, -1 and 301 don't.
  if (tableCount < 0 || tableCount > MAX_TABLES) throw badRequest(`Indica de 0 a ${MAX_TABLES} mesas.`);
  return {
    branchName: text(defaults, "name", "Matriz"),
    timezone: text(defaults, "timezone", DEFAULT_TIMEZONE),
    tableCount,
  };
}

function checkPassword(password: string): void {
  // Gathers all the failures at once: "abc" is told about both its length and the missing digit.
  const issues = PASSWORD_RULES.filter(([passes]) => !passes.test(password)).map(([, issue]) => issue);
  if (issues.length === 0) return;
  throw new ApiError(400, "La contraseña no cumple los requisitos.", {
    code: "PASSWORD_POLICY_ERROR",
    issues,
  });
}

function hasAccount(state: ServerState, email: string): boolean {
  return state.organizations.some(({ users }) => users.some((user) => user.email === email));
}

function mailCode(c: RouteContext, registration: Registration): void {
  // `randomInt` gives 0 to 999999, and the padding turns 42 into "000042", so the code has the six
  // digits that verification demands.
  const mail = { to: registration.email, code: String(randomInt(1_000_000)).padStart(6, "0") };
  // Overwrites the earlier code, so only the latest mail works.
  registration.code = expiring(mail.code);
  c.var.state.mailbox.push(mail);
  c.var.settings.onMail(mail);
}

function expiring(value: string): Expiring {
  return { value, expiresAt: isoFromNow(STEP_LIFETIME_MS) };
}

/**
 * Expiry is judged at the moment of use, and null, meaning nothing was issued yet, never matches.
 */
function matches(secret: Expiring | null, given: string): boolean {
  return secret !== null && secret.value === given && isLive(secret);
}
