/*
 * Shows the restaurant's name and a line of text on the brand card, with a button to the device
 * claim until the workspace view is ready.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { BrandGradientCard } from "#src/ui/display/Card.tsx";
import { Display, Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";

interface BrandCardProps {
  view: { ready: boolean; organizationName: string; copy: string };
  hasModules: boolean;
}

export function BrandCard({ view, hasModules }: BrandCardProps) {
  // The text about a linked device replaces the view's own only when the view is ready and the
  // role has no modules. A view that isn't ready keeps its own text whatever hasModules says.
  const copy = view.ready && !hasModules ? "Dispositivo vinculado para operar este restaurante." : view.copy;
  return (
    <BrandGradientCard>
      <Stack gap={4}>
        <Text size={11} weight={800} style={{ textTransform: "uppercase", letterSpacing: 1.2 }}>
          Tolmar
        </Text>
        <Display size={22} color="white">
          {view.organizationName}
        </Display>
        <Text size={13}>{copy}</Text>
      </Stack>
      {!view.ready && (
        <Button
          variant="secondary"
          icon="building"
          label="Crear restaurante"
          onPress={() => router.push("/device-claim")}
        />
      )}
    </BrandGradientCard>
  );
}
