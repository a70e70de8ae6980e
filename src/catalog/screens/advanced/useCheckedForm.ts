import { type Form, useForm } from "#src/ui/hooks/useForm.ts";

export interface CheckedForm<Values> extends Form<Values> {
  /** Shows the validator's messages and tells whether there were none. */
  check(): boolean;
}

/** A form whose saving and failures belong to the sheet around it, which has several. */
export function useCheckedForm<Values extends object>(
  initial: Values,
  validate: (values: Values) => { valid: boolean; errors: Form<Values>["errors"] },
): CheckedForm<Values> {
  const form = useForm(initial, { changeClearsAll: true });

  function check(): boolean {
    const { valid, errors } = validate(form.values);
    form.setErrors(errors);
    return valid;
  }

  return { ...form, check };
}
