/*
 * Shows the profile of the signed-in account, as a panel or as a sheet around the same body. The
 * body loads the server's profile with the backend session's token, then combines it with the
 * local session through describeProfile. Loading and failure replace the card, so the rows are
 * drawn only from a complete profile.
 */
import {
  type AccountProfile,
  loadAccountProfileWithBackend,
} from "#src/identity/api/account/accountProfile.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { waitForCurrentBackendSession } from "#src/store/session/backendSession.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Avatar, initialsOf } from "#src/ui/display/Avatar.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { ScreenHeader } from "#src/ui/headers/Headers.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Divider } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { describeProfile } from "../../rules/hub/profileSummary.ts";

export function ProfilePanel() {
  return (
    <Screen
      header={
        <ScreenHeader size={26} title="Mi perfil" subtitle="Información leída desde tu cuenta Tolmar." />
      }
    >
      <Profile />
    </Screen>
  );
}

/**
 * Nothing is saved here, so unlike the biometric sheet it can be closed at any time, even while
 * loading.
 */
export function ProfileSheet({ onClose }: { onClose(): void }) {
  return (
    <AdaptiveSheet
      icon="user"
      title="Mi perfil"
      subtitle="Información leida desde tu cuenta Tolmar."
      footer={<Button full variant="secondary" label="Cerrar" onPress={onClose} />}
      onClose={onClose}
    >
      <Profile />
    </AdaptiveSheet>
  );
}

/**
 * Both wrappers render this body, so each time one opens the profile is loaded anew. The empty
 * dependency list means nothing that changes later asks for another load.
 */
function Profile() {
  const { state } = useLoad(loadProfile, [], { fallbackError: "No se pudo cargar tu perfil." });
  if (state.status === "loading") return <LoadingPanel compact title="Cargando perfil" />;
  if (state.status === "error") return <Notice tone="danger">{state.error}</Notice>;

  // The local session is read at render time and not as part of the load, so each render uses the
  // one current at that moment. It may be null, and then describeProfile falls back to the
  // server's values.
  const { name, detail, rows } = describeProfile(state.data, getCurrentLocalSession());
  return (
    <Card style={{ maxWidth: 560 }}>
      <ListRow flush left={<Avatar initials={initialsOf(name)} size={52} />} title={name} subtitle={detail} />
      <Divider />
      {rows.map((row) => (
        <KeyValueRow key={row.label} {...row} />
      ))}
    </Card>
  );
}

/**
 * Waits for the backend session first, because the request needs its access token. Having no
 * session is thrown as an error and not returned as null, so it reaches the reader through the
 * same error state as a failed request, with its own text in place of the general fallback.
 */
async function loadProfile(): Promise<AccountProfile> {
  const session = await waitForCurrentBackendSession();
  if (!session) {
    throw new Error(
      "No pudimos cargar tu perfil en este momento. Revisa tu conexión a internet e inténtalo de nuevo.",
    );
  }
  return loadAccountProfileWithBackend({
    apiBaseUrl: getDarvoApiBaseUrl(),
    accessToken: session.accessToken,
  });
}
