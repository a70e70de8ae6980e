// No screen leads here.

import { normalizeUserBranchAccess } from "#src/identity/rules/branchAccess.ts";
import { requiresEmailForUserRole } from "#src/identity/rules/roleAccess.ts";
import { isValidEmail, normalizeCredentialEmail } from "#src/identity/rules/signIn/credentials.ts";
import { formValidation, isBlank } from "#src/lib/formValidation.ts";
import { isRole, ROLES, type UserRole } from "#src/store/rules/roles.ts";

/** @public */
export const ADMIN_ASSIGNABLE_ROLES: readonly UserRole[] = ROLES.filter((role) => role !== "owner");

/**
 * The role weighs on two other fields: it decides whether an email is required, and it goes into
 * the check of the branches.
 */
interface UserForm {
  displayName: string;
  email: string;
  role: UserRole;
  branchIds: readonly string[];
  availableBranchIds: readonly string[];
}

export function validateUserForm(form: UserForm) {
  // The access check needs more than the chosen branches, so the whole form goes in, with those
  // branches repeated under the name that the function reads.
  const access = normalizeUserBranchAccess({ ...form, selectedBranchIds: form.branchIds });
  return formValidation({
    displayName: isBlank(form.displayName) && "Captura el nombre del usuario.",
    email: emailError(normalizeCredentialEmail(form.email), form.role),
    role: !isRole(form.role) && "Selecciona un rol.",
    branchIds: !access.valid && access.error,
  });
}

/**
 * The order matters: a valid email passes for any role, then a role that needs one gets its own
 * message, and only after that may the email be empty. For a role that needs none, "" passes and
 * "abc" is refused. The email must come normalized, as only an exact empty string counts as none.
 */
function emailError(email: string, role: UserRole): string | null {
  if (isValidEmail(email)) return null;
  if (requiresEmailForUserRole(role)) return "Captura un email valido para este rol.";
  return email === "" ? null : "Captura un email valido.";
}

/** @public */
export function canDisableUserLogin(role: UserRole): boolean {
  // The owner is also the one role left out of the assignable ones above.
  return role !== "owner";
}
