import { useState } from "react";
import { mergeEdit } from "#src/lib/mergeEdit.ts";
import { useAction } from "./useAction.ts";

type FieldErrors<Values> = { [Name in keyof Values]?: string | null | undefined };
type NamesOf<Values, Type> = {
  [Name in keyof Values]-?: Type extends Values[Name] ? Name : never;
}[keyof Values];

interface Submission<Values, Errors> {
  validate?(values: Values): { valid: boolean; errors: Errors };
  save(values: Values): Promise<unknown>;
  fallbackError?: string;
}

interface FormOptions {
  /** Any change clears every message and the save's error, not only its own field's. */
  changeClearsAll?: boolean;
}

export interface Form<Values, Errors = FieldErrors<Values>> {
  values: Values;
  /** One message per field; changing a field clears its message. */
  errors: Partial<Errors>;
  /** Why the last save failed. */
  error: string | null;
  saving: boolean;
  set<Name extends keyof Values>(name: Name, value: Values[Name]): void;
  patch(changes: Partial<Values>): void;
  reset(values: Values): void;
  /** For an edit's save: the record as it is now, with only what the user has changed since the form opened. */
  appliedTo(current: Values): Values;
  setErrors(errors: Partial<Errors>): void;
  setError(error: string | null): void;
  /** Spread into a text or amount field. */
  text(name: NamesOf<Values, string>): { value: string; error?: string; onChangeText(text: string): void };
  /** Spread into a switch, choice chips or a segmented control. */
  choice<Name extends keyof Values>(
    name: Name,
  ): { value: Values[Name]; error?: string; onChange(value: Values[Name]): void };
  /** Spread into a `FormSheet`, whose button then calls `submit`. */
  sheet(submission: Submission<Values, Partial<Errors>>): {
    saving: boolean;
    error: string | null;
    onSubmit(): Promise<boolean>;
  };
  /** Validates, then saves once however often it is called; resolves to whether it saved. */
  submit(submission: Submission<Values, Partial<Errors>>): Promise<boolean>;
}

/** The state of a form. Mount the form when it opens, and it starts from `initial` each time. */
export function useForm<Values extends object, Errors extends object = FieldErrors<Values>>(
  initial: Values | (() => Values),
  { changeClearsAll = false }: FormOptions = {},
): Form<Values, Errors> {
  const [shown, setShown] = useState(initial);
  const [values, setValues] = useState(shown);
  const [errors, setErrors] = useState<Partial<Errors>>({});
  const { busy: saving, error, setError, run } = useAction();

  function patch(changes: Partial<Values>): void {
    setValues((last) => ({ ...last, ...changes }));
    if (changeClearsAll) setError(null);
    setErrors((last) => {
      if (changeClearsAll) return {};
      const kept = Object.entries(last).filter(([name]) => !Object.hasOwn(changes, name));
      return Object.fromEntries(kept) as Partial<Errors>;
    });
  }

  function set(name: keyof Values, value: unknown): void {
    patch({ [name]: value } as Partial<Values>);
  }

  function errorOf(name: keyof Values): string | undefined {
    const message: unknown = Reflect.get(errors, name);
    return typeof message === "string" ? message : undefined;
  }

  async function submit({ validate, save, fallbackError }: Submission<Values, Partial<Errors>>) {
    const validation = validate?.(values) ?? { valid: true, errors: {} };
    setErrors(validation.errors);
    return validation.valid && run(() => save(values), { fallbackError });
  }

  return {
    values,
    errors,
    error,
    saving,
    set,
    patch,
    setErrors,
    setError,
    appliedTo: (current) => mergeEdit(shown, values, current),
    reset(next) {
      setShown(next);
      setValues(next);
      setErrors({});
      setError(null);
    },
    text: (name) => ({
      value: String(values[name] ?? ""),
      error: errorOf(name),
      onChangeText: (text) => set(name, text),
    }),
    choice: (name) => ({ value: values[name], error: errorOf(name), onChange: (value) => set(name, value) }),
    sheet: (submission) => ({ saving, error, onSubmit: () => submit(submission) }),
    submit,
  };
}
