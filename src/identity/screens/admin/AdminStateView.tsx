import { ADMIN_OFFLINE_MESSAGE } from "#src/store/api/errors.ts";
import { ErrorPanel, LoadingPanel, NoRestaurantPanel } from "#src/ui/display/StatePanel.tsx";
import type { AdminHold } from "./useAdminScreen.ts";

export interface AdminStateTexts {
  loading: string;
  loadingMessage?: string;
  /** The line under "Sin restaurante local". */
  empty: string;
  /** The title above a failure's message. */
  error: string;
  /** Explains a missing connection under "Sin conexión", in place of the failure. */
  offline?: string;
}

interface AdminStateViewProps {
  state: AdminHold;
  texts: AdminStateTexts;
  onRetry(): unknown;
}

export function AdminStateView({ state, texts, onRetry }: AdminStateViewProps) {
  if (state.status === "loading")
    return <LoadingPanel title={texts.loading} message={texts.loadingMessage} />;
  if (state.status === "empty") {
    return <NoRestaurantPanel message={texts.empty} />;
  }
  if (texts.offline && state.error === ADMIN_OFFLINE_MESSAGE) {
    return (
      <ErrorPanel
        icon="cloud"
        tone="warning"
        title="Sin conexión"
        message={texts.offline}
        onRetry={onRetry}
      />
    );
  }
  return <ErrorPanel title={texts.error} message={state.error} onRetry={onRetry} />;
}
