import { useEffect, useRef, useState } from "react";
import { createLocalId } from "#src/lib/ids.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { resolveLocalAuthorization } from "../../data/localAuthorization.ts";
import { AuthorizationPinRequiredError } from "../../rules/authorization.ts";
import type { SensitiveActionRequest } from "../../rules/sensitiveActions.ts";
import type { AuthorizationPinModalProps } from "./AuthorizationPinModal.tsx";

type PromptTexts = Pick<AuthorizationPinModalProps, "title" | "confirmLabel"> & { description?: string };

/** Called without a PIN first, and again with each PIN that is typed. */
type Operation = (authorizationPin?: string) => Promise<unknown>;

type AuthorizedWork = (
  db: LocalDatabase,
  authorizedByUserId: string,
  authorizer: LocalSession,
) => Promise<unknown>;

type PendingRequest = PromptTexts & { key: string; operation: Operation; settle: (done: boolean) => void };

const DEFAULT_DESCRIPTION = "Ingresa el PIN de un gerente, administrador o propietario.";
const DEFAULT_EXPIRED_MESSAGE = "La solicitud de autorización ya no está disponible.";

/**
 * Runs sensitive actions: as the signed-in employee when his role suffices, else once a manager has
 * typed his PIN. Render `<AuthorizationPinModal {...prompt} />` once in the screen.
 *
 * Each runner resolves to true when the operation went through and to false when the prompt was
 * closed. A failure of the try without a PIN rejects; a failure of a replay is shown in the prompt.
 */
export function useSensitiveAction({ expiredMessage = DEFAULT_EXPIRED_MESSAGE } = {}) {
  const [shown, setShown] = useState<PendingRequest | null>(null);
  const pending = useRef<PendingRequest | null>(null);

  const close = useStableCallback((done: boolean) => {
    pending.current?.settle(done);
    pending.current = null;
    setShown(null);
  });
  useEffect(() => () => close(false), [close]);

  /** Opens the prompt at once, for operations that always need a PIN. */
  const askPin = useStableCallback((texts: PromptTexts, operation: Operation) => {
    close(false);
    return new Promise<boolean>((settle) => {
      pending.current = { ...texts, key: createLocalId("authorization"), operation, settle };
      setShown(pending.current);
    });
  });

  /** For an operation that resolves its own authorization and throws `AuthorizationPinRequiredError`. */
  const attempt = useStableCallback(async (texts: PromptTexts, operation: Operation) => {
    try {
      await operation();
      return true;
    } catch (error) {
      if (error instanceof AuthorizationPinRequiredError) return askPin(texts, operation);
      throw error;
    }
  });

  /** Finds who authorizes the action and hands him to `work`. */
  const run = useStableCallback(
    ({ action, amount, ...texts }: SensitiveActionRequest & PromptTexts, work: AuthorizedWork) =>
      attempt(texts, async (authorizationPin) => {
        const db = await getLocalDatabase();
        const authorizer = await resolveLocalAuthorization(db, { action, amount, authorizationPin });
        await work(db, authorizer.userId, authorizer);
      }),
  );

  const prompt: AuthorizationPinModalProps = {
    visible: shown !== null,
    requestKey: shown?.key ?? null,
    title: shown?.title ?? "",
    description: shown?.description ?? DEFAULT_DESCRIPTION,
    confirmLabel: shown?.confirmLabel,
    onCancel: () => close(false),
    async onConfirm(pin) {
      const request = pending.current;
      if (!request) throw new Error(expiredMessage);
      await request.operation(pin);
      if (pending.current === request) close(true);
    },
  };

  return { run, attempt, askPin, prompt };
}
