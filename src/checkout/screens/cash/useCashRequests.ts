import { useSensitiveAction } from "#src/identity/screens/authorization/useSensitiveAction.ts";
import type { ActionNotice } from "#src/lib/actionNotice.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useVisitNotice } from "#src/ui/navigation/screenHooks.ts";
import type { CashAdminRequest } from "./cashRequests.ts";

const PROMPT = {
  title: "Autorizar operación de caja",
  description: "Ingresa el PIN de gerente, administrador o propietario para continuar.",
};

/** Runs the cash screen's requests one at a time, asking for a manager's PIN when the role falls short. */
export function useCashRequests(reload: () => Promise<void>) {
  const [notice, setNotice] = useVisitNotice<ActionNotice | null>(null);
  const { run: runAlone, busy, busyKey } = useAction();
  const { run: authorize, prompt } = useSensitiveAction({
    expiredMessage: "La solicitud de autorización ya no esta activa.",
  });

  async function perform(request: CashAdminRequest): Promise<ActionNotice | null> {
    let outcome: ActionNotice | null = null;
    await authorize(
      { ...PROMPT, action: request.action, amount: request.amount },
      async (db, authorizerId) => {
        outcome = await request.perform(db, authorizerId);
      },
    );
    return outcome;
  }

  /** `onDone` empties or closes the form; after a failure or a cancelled PIN it keeps what was typed. */
  async function send(request: CashAdminRequest, onDone?: () => void): Promise<void> {
    const task = async () => {
      setNotice(null);
      try {
        const outcome = await perform(request);
        await reload();
        if (!outcome) return;
        onDone?.();
        setNotice(outcome);
      } catch (error) {
        // A refusal often means that another device has changed what is on screen.
        await reload();
        setNotice({ tone: "danger", text: errorMessage(error, request.failureMessage) });
      }
    };
    await runAlone(task, { key: request.busyKey });
  }

  return { send, busy, busyKey, prompt, notice, clearNotice: () => setNotice(null) };
}
