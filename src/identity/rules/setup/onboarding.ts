import { isBlank } from "#src/lib/formValidation.ts";
import { digitsOf } from "#src/lib/text.ts";
import { normalizeCredentialEmail } from "../signIn/credentials.ts";
import { describePasswordPolicyIssue } from "./password.ts";

export const ACCOUNT_CODE_LENGTH = 6;
export const MAX_TABLE_COUNT = 300;

export type OnboardingStep = "account" | "code" | "restaurant" | "pairing" | "pin" | "done";

export type AccountForm = { ownerName: string; email: string; password: string; termsAccepted: boolean };

/** The first thing to correct before an account can be asked for, or null. */
export function describeAccountIssue(form: AccountForm): string | null {
  const email = normalizeCredentialEmail(form.email);
  if (isBlank(form.ownerName)) return "Captura el nombre del dueño.";
  if (!email.includes("@") || !email.includes(".")) return "Captura un correo válido.";
  const termsIssue = form.termsAccepted ? null : "Acepta los Términos y Condiciones para continuar.";
  return describePasswordPolicyIssue(form.password) ?? termsIssue;
}

export function normalizeAccountCode(text: string): string {
  return digitsOf(text).slice(0, ACCOUNT_CODE_LENGTH);
}

export function formatResendWait(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}

export function describeWaitingTables(count: number): string | null {
  if (count <= 0) return null;
  return `${count} ${count === 1 ? "mesa te espera" : "mesas te esperan"} en el salón.`;
}
