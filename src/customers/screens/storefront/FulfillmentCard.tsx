/*
 * Lets the customer choose how the order is handed over and paid, and asks for an address when it
 * is a delivery. The choices come from the storefront's channel and rules, while the selected
 * values live in the shared draft, so each edit goes through editDraft and comes back as new
 * props.
 */
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import {
  fulfillmentChoice,
  type PublicOrderingCheckoutDraft,
  paymentModesFor,
} from "../../rules/storefront/checkoutDraft.ts";
import { FULFILLMENT_LABELS, PAYMENT_MODE_LABELS } from "../../rules/storefront/storefrontTexts.ts";
import type { Ordering } from "./useOrdering.ts";

/**
 * Picks the draft keys that begin with "delivery", so a mistyped address field fails to compile.
 */
type AddressField = Extract<keyof PublicOrderingCheckoutDraft, `delivery${string}`>;

export function FulfillmentCard({ ordering }: { ordering: Ordering }) {
  const { storefront, draft, editDraft } = ordering;
  // The key is built from the type: "pickup" reads channel.pickupEnabled. The const tuple keeps
  // the literal types that make this lookup check, and fixes the order of the chips.
  const offered = (["pickup", "delivery"] as const).filter((type) => storefront.channel[`${type}Enabled`]);
  // Worked out again on each render, because the payment modes on offer depend on the handover
  // chosen in the draft.
  const paymentModes = paymentModesFor(storefront, draft.fulfillmentType);
  return (
    <TitledCard title="Entrega y pago">
      <ChoiceChips
        accessibilityLabel="Entrega"
        options={offered.map((value) => ({ value, label: FULFILLMENT_LABELS[value] }))}
        value={draft.fulfillmentType}
        onChange={(type) => editDraft(fulfillmentChoice(storefront, type))}
      />
      <ChoiceChips
        accessibilityLabel="Forma de pago"
        options={paymentModes.map((value) => ({ value, label: PAYMENT_MODE_LABELS[value] }))}
        value={draft.paymentMode}
        onChange={(paymentMode) => editDraft({ paymentMode })}
      />
      {draft.fulfillmentType === "delivery" && <AddressFields ordering={ordering} />}
    </TitledCard>
  );
}

/**
 * The typed address belongs to the draft and not to these fields, so unmounting them on a switch
 * to pickup does not by itself discard it.
 */
function AddressFields({ ordering: { draft, editDraft } }: { ordering: Ordering }) {
  const field = (name: AddressField) => ({
    value: draft[name],
    onChangeText: (text: string) => editDraft({ [name]: text }),
  });
  return (
    <>
      <TextField label="Dirección" autoComplete="street-address" {...field("deliveryAddress")} />
      <TextField label="Colonia" autoComplete="address-level3" {...field("deliveryNeighborhood")} />
      <TextField
        label="Código postal"
        inputMode="numeric"
        autoComplete="postal-code"
        {...field("deliveryPostalCode")}
      />
      <TextField label="Referencia" {...field("deliveryReference")} />
    </>
  );
}
