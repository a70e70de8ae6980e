import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import { wipeAllLocalData } from "../../data/deviceWipe.ts";

async function confirmAndReset(): Promise<void> {
  const confirmed = await askConfirmation({
    title: "Restablecer dispositivo",
    message:
      "Se borrarán todos los datos locales (workspace, PIN, sesión) y tendrás que vincular este dispositivo " +
      "a un restaurante de nuevo. Esta acción no se puede deshacer.",
    confirmLabel: "Restablecer",
    destructive: true,
  });
  if (!confirmed) return;
  await wipeAllLocalData();
  router.replace("/device-claim");
}

export function ResetDeviceLink({ disabled }: { disabled: boolean }) {
  const { run } = useAction();
  const reset = () =>
    run(confirmAndReset, { alertTitle: "No se pudo restablecer", fallbackError: "Intenta de nuevo." });
  return (
    <Stack align="center" gap={0}>
      <Muted size={12}>¿Este dispositivo pertenece a otra sucursal?</Muted>
      <Button variant="link" size="sm" label="Restablecer dispositivo" disabled={disabled} onPress={reset} />
    </Stack>
  );
}
