/*
 * Renders a save button that reads "Guardando..." while its own change runs, and is disabled
 * during any change, because the configuration runs one at a time.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import type { ChangeKey, ProductConfiguration } from "./useProductConfiguration.ts";

interface SaveButtonProps {
  configuration: ProductConfiguration;
  /** The change that this button starts. */
  change: ChangeKey;
  label: string;
  /**
   * Typed as unknown so that handlers of the form `check() && change(...)` fit, which give either
   * false or a promise.
   */
  onPress(): unknown;
}

export function SaveButton({ configuration, change, label, onPress }: SaveButtonProps) {
  return (
    <Button
      size="sm"
      label={configuration.isRunning(change) ? "Guardando..." : label}
      disabled={configuration.busy}
      onPress={onPress}
    />
  );
}
