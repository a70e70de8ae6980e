/*
 * Closes the hub's list with the two legal links and the version labels worked out from the build
 * settings.
 */
import { WebsiteLink } from "#src/identity/screens/parts/WebsiteLink.tsx";
import { buildSetting } from "#src/store/buildSettings.ts";
import { Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { resolveAppVersionDisplay } from "../../rules/hub/appVersionDisplay.ts";

export function HubFooter() {
  // The host updates the application as a whole: the page has no updates of its own.
  const { appLabel, updateLabel } = resolveAppVersionDisplay({
    appName: buildSetting("VITE_PRODUCT_NAME"),
    version: buildSetting("VITE_APP_VERSION"),
    updatesEnabled: false,
  });
  // The quoted space after the dot is needed, since JSX drops whitespace that contains a line
  // break and the second link would touch the dot.
  return (
    <Stack gap={4} align="center" padding="8px 0">
      <Muted>
        <WebsiteLink path="/legal/privacidad" label="Aviso de privacidad" /> ·{" "}
        <WebsiteLink path="/legal/terminos" label="Términos" />
      </Muted>
      <Muted size={11}>{appLabel}</Muted>
      <Muted size={11}>{updateLabel}</Muted>
    </Stack>
  );
}
