export type FormErrors<Field extends string = string> = Partial<Record<Field, string>>;

export interface FormValidation<Field extends string = string> {
  valid: boolean;
  errors: FormErrors<Field>;
}

/** Builds a validator's result from one `field: failed && "message"` entry per field. */
export function formValidation<Field extends string>(
  checks: Record<Field, string | false | null | undefined>,
): FormValidation<Field> {
  const failures = Object.entries(checks).filter(([, message]) => message);
  return { valid: failures.length === 0, errors: Object.fromEntries(failures) as FormErrors<Field> };
}

export function isBlank(text: string | null | undefined): boolean {
  return !text?.trim();
}

/** Spaces around the text don't count, since they are never saved. */
export function isLongerThan(text: string, maxLength: number): boolean {
  return text.trim().length > maxLength;
}
