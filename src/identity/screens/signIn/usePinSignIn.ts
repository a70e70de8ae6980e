/*
 * Drives the PIN screen from typed digits to an entered session. PIN and biometric attempts both
 * run through one `useAction`, whose key tells them apart and whose error feeds the status line. A
 * refused PIN ends in `showRefusal`, which either starts the countdown of `usePinLock` or sets an
 * error; a valid sign-in shows a greeting and then enters. The preparation hook reports into the
 * same lock and error, so a lock found on opening looks like one caused by a wrong PIN.
 */
import { useState } from "react";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { verifyLocalBiometricLogin } from "../../data/signIn/biometricLogin.ts";
import type { PinAttemptResult } from "../../data/signIn/pinSignIn.ts";
import { BIOMETRIC_FAILURE_MESSAGE, resolveBiometricLoginButton } from "../../rules/signIn/biometrics.ts";
import { describeWrongPin, firstNameOf, resolvePinStatusLine } from "../../rules/signIn/pinScreen.ts";
import { vibrate } from "../parts/haptics.ts";
import { enterWithBiometrics, enterWithPin } from "./afterSignIn.ts";
import { attemptSignIn } from "./attemptSignIn.ts";
import { usePinLock } from "./usePinLock.ts";
import { useSignInPreparation } from "./useSignInPreparation.ts";

const REFUSAL_VIBRATION = 80;
const LOCK_VIBRATION = [80, 60, 80];

export function usePinSignIn(workspace: Workspace, returnTo: string | undefined) {
  const organizationId = workspace.organization.id;
  const check = useAction();
  // When the countdown ends, an error still held is cleared along with it.
  const lock = usePinLock(() => check.setError(null));
  const [digits, setDigits] = useState("");
  const [success, setSuccess] = useState<string | null>(null);
  const [refusals, setRefusals] = useState(0);
  const { biometrics } = useSignInPreparation(organizationId, {
    onLocked: lock.show,
    onError: check.setError,
  });

  // A lock leaves before the error and the counter are touched, so the countdown stands in for a
  // message. Only a refusal without a lock raises `refusals`.
  function showRefusal(result: Exclude<PinAttemptResult, { status: "valid" }>): void {
    if (result.status === "locked") {
      vibrate(LOCK_VIBRATION);
      lock.show(result.lockedUntil);
      return;
    }
    vibrate(REFUSAL_VIBRATION);
    setRefusals((count) => count + 1);
    check.setError(
      result.status === "invalid" ? describeWrongPin(result.attemptsBeforeLock) : result.message,
    );
  }

  async function verifyPin(pin: string): Promise<void> {
    // The digits are emptied whether the attempt resolves or throws, so the next try starts from
    // an empty PIN.
    const result = await attemptSignIn(workspace, pin).finally(() => setDigits(""));
    // A refusal returns normally, as `showRefusal` has already set its own message; only
    // unexpected failures throw and leave the message to `check.run`.
    if (result.status !== "valid") return showRefusal(result);
    setSuccess(`Buen turno, ${firstNameOf(result.session.displayName)}.`);
    await enterWithPin({ workspace, returnTo, pin, session: result.session, mustChange: result.mustChange });
  }

  async function verifyBiometrics(): Promise<void> {
    setDigits("");
    const result = await verifyLocalBiometricLogin(organizationId);
    // Cancelling is no failure: it returns without a greeting or an error of its own.
    if (result.status === "cancelled") return;
    // Unlike a refused PIN, a failed biometric check is thrown, so that the surrounding
    // `check.run` deals with the message.
    if (result.status !== "valid") throw new Error(result.message);
    setSuccess(`Hola, ${firstNameOf(result.session.displayName)}.`);
    await enterWithBiometrics({ workspace, returnTo, session: result.session });
  }

  // Follows the countdown, so the keys open again once the remaining time reaches 0.
  const locked = lock.remainingMs > 0;
  const verifying = check.busyKey === "pin";
  const checking = check.busyKey === "biometrics";
  const biometricKey = resolveBiometricLoginButton({ ...biometrics, locked, checking });

  return {
    digits,
    busy: check.busy,
    keysDisabled: check.busy || locked,
    hasError: check.error !== null && !check.busy,
    /** Grows with every refused PIN, which shakes the dots. */
    refusals,
    biometricKey: { ...biometricKey, checking },
    status: resolvePinStatusLine({
      success,
      verifying,
      lockRemainingMs: lock.remainingMs,
      error: check.error,
      biometricReason: biometricKey.reason,
    }),
    // Typing again removes the message of the previous attempt.
    changeDigits(next: string): void {
      setDigits(next);
      check.setError(null);
    },
    async submitPin(pin: string): Promise<void> {
      const ended = await check.run(() => verifyPin(pin), {
        key: "pin",
        fallbackError: "No se pudo validar el PIN",
      });
      // The greeting is set before `enterWithPin` runs, so it has to be taken back when entering
      // fails.
      if (!ended) setSuccess(null);
    },
    async submitBiometrics(): Promise<void> {
      const ended = await check.run(verifyBiometrics, {
        key: "biometrics",
        fallbackError: BIOMETRIC_FAILURE_MESSAGE,
      });
      if (ended) return;
      // A biometric failure vibrates but leaves `refusals` alone, so the dots do not shake.
      vibrate(REFUSAL_VIBRATION);
      setSuccess(null);
    },
  };
}
