export const MIN_PASSWORD_LENGTH = 12;

const ACCEPTABLE_LENGTH = 8;

/** The first rule of the account password policy that the password breaks, or null. */
export function describePasswordPolicyIssue(password: string): string | null {
  if (password.length < MIN_PASSWORD_LENGTH) {
    return `La contraseña debe tener al menos ${MIN_PASSWORD_LENGTH} caracteres.`;
  }
  if (!/[A-Za-z]/.test(password)) return "La contraseña debe contener al menos una letra.";
  if (!/[0-9]/.test(password)) return "La contraseña debe contener al menos un dígito.";
  return null;
}

export function describePasswordStrength(password: string): { score: 0 | 1 | 2 | 3; label: string } {
  if (password === "") return { score: 0, label: "" };
  if (!describePasswordPolicyIssue(password)) return { score: 3, label: "Fuerte" };
  return password.length >= ACCEPTABLE_LENGTH
    ? { score: 2, label: "Aceptable" }
    : { score: 1, label: "Débil" };
}
