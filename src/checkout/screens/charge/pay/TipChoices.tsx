/*
 * Offers the tip as preset percentages or as a typed one, both kept in the payment form. A tile
 * press or a keystroke goes out through onChange, and the amounts shown come from tipOn for the
 * presets and from the quote for the custom tip.
 */
import { MXN } from "#src/lib/money.ts";
import { Section } from "#src/ui/display/Section.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Grid } from "#src/ui/layout/Stack.tsx";
import { tipOn, typedTip } from "../../../rules/charge/paymentForm.ts";
import { ChoiceTile } from "../ChoiceTile.tsx";
import type { PayProps } from "./payProps.ts";

/**
 * Zero is the "Sin propina" tile, which shows no amount beneath its label.
 */
const TIP_PERCENTS = [0, 10, 15, 20];

export function TipChoices({ form, quote, onChange, chargeBase }: PayProps & { chargeBase: number }) {
  const { tipPercent, customTipText } = form;
  // Null means that a preset applies; an empty string is still a custom tip, so deleting the last
  // digit does not close the field. Pressing "Otro" with 15% chosen opens it with "15", and from
  // 0% it opens empty.
  const isCustom = customTipText !== null;
  return (
    <Section title="Propina">
      <Grid columns={3} gap={8}>
        {TIP_PERCENTS.map((percent) => (
          <ChoiceTile
            key={percent}
            label={percent === 0 ? "Sin propina" : `${percent}%`}
            detail={percent > 0 && MXN(tipOn(chargeBase, percent))}
            active={!isCustom && tipPercent === percent}
            onPress={() => onChange({ tipPercent: percent, customTipText: null })}
          />
        ))}
        <ChoiceTile
          label="Otro"
          detail={isCustom && MXN(quote.tipAmount)}
          active={isCustom}
          onPress={() => onChange({ customTipText: tipPercent > 0 ? String(tipPercent) : "" })}
        />
      </Grid>
      {isCustom && (
        <TextField
          autoFocus
          label="Porcentaje de propina"
          inputMode="decimal"
          placeholder="0"
          right="%"
          hint={`Propina: ${MXN(quote.tipAmount)} — deja vacío para 0%`}
          value={customTipText}
          onChangeText={(text) => onChange(typedTip(text))}
        />
      )}
    </Section>
  );
}
