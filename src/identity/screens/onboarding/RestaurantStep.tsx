/*
 * Asks for the restaurant's name and number of tables and keeps both in the shared draft, so they
 * survive going back a step. The footer button hands the whole onboarding object to
 * submitRestaurant, which checks the name and creates the restaurant.
 */
import { Stepper } from "#src/ui/controls/Stepper.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { MAX_TABLE_COUNT } from "../../rules/setup/onboarding.ts";
import { StepFrame } from "./StepFrame.tsx";
import { submitRestaurant } from "./signUpSteps.ts";
import type { Onboarding } from "./useOnboarding.ts";

export function RestaurantStep({ onboarding }: { onboarding: Onboarding }) {
  // Both inputs are locked while busy, so what the owner sees stays what was sent. The name is
  // stored untrimmed, since trimming on each keystroke would swallow the space between two words;
  // submitRestaurant trims it and then wants at least 2 characters. Zero tables is an accepted
  // answer.
  const { draft, busy, update } = onboarding;
  return (
    <StepFrame
      onboarding={onboarding}
      number={3}
      title="Cuéntanos de tu restaurante"
      action={{ label: "Crear mi restaurante", onPress: () => submitRestaurant(onboarding) }}
    >
      <Card gap={24}>
        <TextField
          autoFocus
          label="¿Cómo se llama tu restaurante?"
          placeholder="Mi restaurante"
          autoCapitalize="words"
          maxLength={120}
          disabled={busy}
          value={draft.restaurantName}
          onChangeText={(restaurantName) => update({ restaurantName })}
        />
        <Stack align="center" gap={2}>
          <Text size={15} weight={700}>
            ¿Cuántas mesas tiene tu salón?
          </Text>
          <Muted style={{ marginBottom: 12 }}>Las acomodas en el plano después.</Muted>
          <Stepper
            size={68}
            min={0}
            max={MAX_TABLE_COUNT}
            decreaseLabel="Quitar una mesa"
            increaseLabel="Agregar una mesa"
            disabled={busy}
            value={draft.tableCount}
            onChange={(tableCount) => update({ tableCount })}
          />
        </Stack>
      </Card>
    </StepFrame>
  );
}
