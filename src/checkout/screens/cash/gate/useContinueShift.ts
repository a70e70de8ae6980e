/*
 * Runs the authorization to continue in a stale shift. `submit` validates the reason, `save`
 * passes the action through `useSensitiveAction`, and a successful result leaves the gate.
 */
import { useSensitiveAction } from "#src/identity/screens/authorization/useSensitiveAction.ts";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { authorizeStaleCashShiftContinue } from "../../../data/cash/staleShifts.ts";
import { validateStaleShiftForm } from "../../../rules/cash/cashForms.ts";
import { leaveCashGate } from "./useCashGate.ts";

/**
 * `as const` keeps `action` a literal type instead of widening it to string.
 */
const AUTHORIZATION = {
  action: "cash.shift.stale_continue",
  title: "Autorizar continuar",
  description: "Ingresa el PIN de gerente, administrador o propietario para continuar en el turno anterior.",
  confirmLabel: "Autorizar",
} as const;

export type ShiftContinuation = ReturnType<typeof useContinueShift>;

export function useContinueShift(shiftId: string) {
  const form = useForm({ reason: "" });
  const { run, prompt } = useSensitiveAction();

  // The write happens inside the callback, which receives the id of the authorizing user.
  async function save({ reason }: { reason: string }): Promise<void> {
    const authorized = await run(AUTHORIZATION, (db, authorizedByUserId) =>
      authorizeStaleCashShiftContinue(db, { shiftId, reason, authorizedByUserId }),
    );
    // A falsy result keeps the staff at the gate; a truthy one leaves at once, without waiting for
    // the next look.
    if (authorized) leaveCashGate();
  }

  const submit = () =>
    form.submit({ validate: validateStaleShiftForm, save, fallbackError: "No se pudo autorizar continuar." });

  return { form, prompt, submit };
}
