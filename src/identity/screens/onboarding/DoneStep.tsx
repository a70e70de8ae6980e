/*
 * Closes the sign-up: it confirms the restaurant by name, mentions its tables when there is
 * something to say about them, and sends the owner to the start route to enter with his new PIN.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Display, Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { describeWaitingTables } from "../../rules/setup/onboarding.ts";
import { CenteredColumn } from "../parts/BrandPanes.tsx";
import type { Onboarding } from "./useOnboarding.ts";

export function DoneStep({ onboarding }: { onboarding: Onboarding }) {
  // The draft keeps the name as it was typed, so it is trimmed again below to match what
  // submitRestaurant sent.
  const { restaurantName, tableCount } = onboarding.draft;
  const tables = describeWaitingTables(tableCount);
  return (
    <CenteredColumn>
      <Stack align="center" style={{ marginBottom: 16 }}>
        <IconTile name="check" tone="success" size={88} />
        <Display as="h1" size={30} align="center">
          «{restaurantName.trim()}» está listo
        </Display>
        {tables && (
          <Text size={17} color="ink2">
            {tables}
          </Text>
        )}
      </Stack>
      <Button full size="lg" label="Entrar con mi PIN" onPress={() => router.replace("/")} />
    </CenteredColumn>
  );
}
