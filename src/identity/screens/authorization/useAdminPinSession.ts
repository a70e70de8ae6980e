/*
 * Holds back administration requests until somebody types a PIN. The first request creates a
 * promise and opens the prompt; later ones get the same promise. A confirmed PIN is traded for a
 * backend session, which answers all of them at once, while a cancel or an unmount goes through
 * `close`.
 */
import { useEffect, useRef, useState } from "react";
import { cancelPendingAdminPinRequest, type PendingAdminPinRequest } from "#src/store/api/adminApi.ts";
import type { BackendSession, PinSessionProvider } from "#src/store/rules/sessions.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { renewAdminApiSessionWithPin } from "../../data/signIn/backendPinSession.ts";
import type { AuthorizationPinModalProps } from "./AuthorizationPinModal.tsx";

const NO_WORKSPACE_MESSAGE = "No hay restaurante local para autorizar la acción.";

/**
 * The PIN step of an online administration screen; `workspace` is null while it is not ready. Pass
 * `requestPinSession`, which never changes, to every request, and render
 * `<AuthorizationPinModal {...prompt} title=… description=… />`. Requests that wait share one prompt.
 */
export function useAdminPinSession(workspace: Workspace | null) {
  const [visible, setVisible] = useState(false);
  // A ref and not state: a second request made before the next render must already find the
  // promise of the first.
  const pending = useRef<PendingAdminPinRequest | null>(null);

  const requestPinSession: PinSessionProvider = useStableCallback(async () => {
    if (!workspace) throw new Error(NO_WORKSPACE_MESSAGE);
    pending.current ??= Promise.withResolvers<BackendSession>();
    setVisible(true);
    return pending.current.promise;
  });

  const close = useStableCallback(() => {
    cancelPendingAdminPinRequest(pending.current);
    pending.current = null;
    setVisible(false);
  });
  // `close` keeps its identity, so this cleanup runs at unmount and not at each render.
  useEffect(() => close, [close]);

  // One fixed key is enough, because hiding the prompt unmounts it and so empties its field.
  const prompt: Omit<AuthorizationPinModalProps, "title" | "description"> = {
    visible,
    requestKey: "admin-api-session",
    onCancel: close,
    async onConfirm(pin) {
      if (!workspace) throw new Error(NO_WORKSPACE_MESSAGE);
      // A rejection leaves here before the promise is touched: the requests go on waiting and the
      // prompt stays open for another try.
      const session = await renewAdminApiSessionWithPin({ pin, workspace });
      pending.current?.resolve(session);
      pending.current = null;
      setVisible(false);
    },
  };

  return { requestPinSession, prompt };
}
