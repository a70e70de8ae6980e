/*
 * Lists the account's panels, the theme switch and the change of user. A press on a panel goes to
 * the hub through onSelect in a wide window, and in a narrow one opens a sheet held in this
 * component's own state. Changing user stores a startup preference and then locks the app to the
 * PIN screen.
 */
import { useState } from "react";
import { lockToPinScreen } from "#src/identity/screens/pinScreenNavigation.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";
import { saveStartupScreenPreference } from "#src/store/workspace/startupPreference.ts";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { useIsTablet } from "#src/ui/layout/viewport.ts";
import { useTheme } from "#src/ui/theme/ThemeProvider.tsx";
import { BiometricSheet } from "./BiometricView.tsx";
import { ProfileSheet } from "./ProfileView.tsx";

/**
 * `as const` keeps the ids literal, and AccountPanelId is derived from them. A new entry gets its
 * row by itself, but in narrow windows it also needs a sheet in AccountSection, or the press shows
 * nothing.
 */
const PANELS = [
  {
    id: "profile",
    icon: "user",
    title: "Mi perfil",
    subtitle: "Nombre, correo, rol y dispositivo de tu cuenta.",
  },
  {
    id: "biometric",
    icon: "fingerprint",
    title: "Biometría",
    subtitle: "Face ID, Touch ID o huella para este dispositivo.",
  },
] as const;

export type AccountPanelId = (typeof PANELS)[number]["id"];

interface AccountSectionProps {
  title: string;
  workspace: Workspace | null;
  /**
   * Null, or an id that isn't one of PANELS, highlights no row.
   */
  selectedId: string | null;
  /** Wide windows show a panel in the hub's pane; narrow ones open it here, as a sheet. */
  onSelect(panel: AccountPanelId): void;
}

export function AccountSection({ title, workspace, selectedId, onSelect }: AccountSectionProps) {
  const wide = useIsTablet();
  // Set only by presses in a narrow window. An open sheet no longer depends on `wide`, so it stays
  // until it is closed.
  const [sheet, setSheet] = useState<AccountPanelId | null>(null);
  const close = () => setSheet(null);
  return (
    <Section title={title}>
      <ListCard>
        {PANELS.map(({ id, ...row }) => (
          <ListRow
            key={id}
            {...row}
            tone={id === selectedId ? "accent" : "neutral"}
            selected={id === selectedId}
            onPress={() => (wide ? onSelect(id) : setSheet(id))}
          />
        ))}
        {!wide && <ThemeRow />}
        <ListRow
          icon="switch"
          tone="neutral"
          title="Cambiar usuario"
          subtitle="Cierra tu sesión y vuelve al PIN para que otro empleado entre. No borra datos del dispositivo."
          onPress={switchUser}
        />
      </ListCard>
      {sheet === "profile" && <ProfileSheet onClose={close} />}
      {sheet === "biometric" && <BiometricSheet workspace={workspace} onClose={close} />}
    </Section>
  );
}

/**
 * Icon and title name the mode a press leads to, not the current one: in dark mode it shows a sun
 * and "Modo claro".
 */
function ThemeRow() {
  const { mode, toggle } = useTheme();
  const title = mode === "dark" ? "Modo claro" : "Modo oscuro";
  return (
    <ListRow
      icon={mode === "dark" ? "sun" : "moon"}
      tone="neutral"
      title={title}
      subtitle="Cambiar apariencia de la app."
      onPress={toggle}
    />
  );
}

/**
 * The save is awaited, so it has ended before the lock changes the screen. The catch covers both a
 * database that fails to open and a save that fails; after either, the lock still runs.
 */
async function switchUser(): Promise<void> {
  // Signing out must not depend on a preference being stored.
  await getLocalDatabase()
    .then((db) => saveStartupScreenPreference(db, "accountHome"))
    .catch(() => {});
  lockToPinScreen();
}
