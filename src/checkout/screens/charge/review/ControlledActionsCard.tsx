/*
 * Shows a button for each controlled action the bill's rules currently offer, and nothing when
 * there are none. A press does not run the action: it places a new editor in the charge's sheet
 * state, where the reason is gathered first.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import {
  controlledActionsOf,
  getChargeControlledSheetTitle,
} from "../../../rules/charge/chargeActionRules.ts";
import { controlledEditor } from "../../../rules/charge/chargeEditors.ts";
import { sheetChanged } from "../../../rules/charge/chargeState.ts";
import type { LoadedCharge } from "../flow/useCharge.ts";
import { ReviewCard } from "./ReviewCard.tsx";

export function ControlledActionsCard({ charge }: { charge: LoadedCharge }) {
  const actions = controlledActionsOf(charge.bill);
  // Returning null drops the whole card, so no title is left standing above an empty row. The
  // editors opened here carry no payment id, unlike those opened from a payment's own row.
  if (actions.length === 0) return null;
  return (
    <ReviewCard title="Acciones controladas">
      <Row wrap>
        {actions.map((action) => (
          <Button
            key={action}
            size="sm"
            variant="secondary"
            label={getChargeControlledSheetTitle(action)}
            disabled={charge.busy}
            onPress={() => charge.apply(sheetChanged(controlledEditor(action)))}
          />
        ))}
      </Row>
    </ReviewCard>
  );
}
