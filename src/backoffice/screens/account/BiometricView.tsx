/*
 * Shows the device's biometric unlock setting, either as a panel in a pane or as a sheet. Both
 * wrappers read the settings from the same hook and hand them whole to one shared body, so state,
 * texts and the toggle come from a single place. The wrappers differ only in their frame and in
 * how they close.
 */
import type { Workspace } from "#src/store/rules/workspace.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { ScreenHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { type BiometricSettings, useBiometricSettings } from "./useBiometricSettings.ts";

const SUBTITLE = "Desbloqueo rápido local de este dispositivo.";

/**
 * The hook is called here and not in BiometricSwitch, because the header needs the title from the
 * same settings. A second call further down would hold a state of its own.
 */
export function BiometricPanel({ workspace }: { workspace: Workspace | null }) {
  const settings = useBiometricSettings(workspace);
  return (
    <Screen header={<ScreenHeader size={26} title={settings.copy.title} subtitle={SUBTITLE} />}>
      <BiometricSwitch {...settings} />
    </Screen>
  );
}

/**
 * Closing is blocked while a save runs: the button is disabled, and `saving || onClose()` stops
 * the sheet's own way of closing before it reaches the caller. Without both, the sheet could go
 * away before the outcome of the save is shown.
 */
export function BiometricSheet({ workspace, onClose }: { workspace: Workspace | null; onClose(): void }) {
  const settings = useBiometricSettings(workspace);
  return (
    <AdaptiveSheet
      icon="fingerprint"
      title={settings.copy.title}
      subtitle={SUBTITLE}
      footer={<Button full variant="secondary" label="Cerrar" disabled={settings.saving} onPress={onClose} />}
      onClose={() => settings.saving || onClose()}
    >
      <BiometricSwitch {...settings} />
    </AdaptiveSheet>
  );
}

/**
 * Loading replaces only the card. The button stays on screen meanwhile, so it is `canToggle` alone
 * that decides whether it can be pressed.
 */
function BiometricSwitch({ copy, enabled, ...settings }: BiometricSettings) {
  return (
    <Stack style={{ maxWidth: 560 }}>
      {settings.loading ? (
        <LoadingPanel compact title="Revisando biometría del dispositivo" />
      ) : (
        <Card padded={false}>
          <ListRow
            title={settings.organizationName}
            subtitle={copy.description}
            right={<Pill tone={enabled ? "success" : "neutral"}>{copy.enabledLabel}</Pill>}
          />
        </Card>
      )}
      <Notice tone="neutral">
        Las acciones sensibles y autorizaciones siguen pidiendo PIN para dejar historial del responsable.
      </Notice>
      <Notice tone="danger">{settings.error}</Notice>
      <Button
        variant={enabled ? "secondary" : "primary"}
        icon="fingerprint"
        label={copy.actionLabel}
        busy={settings.saving}
        disabled={!settings.canToggle}
        onPress={settings.toggle}
      />
    </Stack>
  );
}
