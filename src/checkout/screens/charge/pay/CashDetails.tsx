/*
 * Takes the cash received, either from a quick amount or as typed text. Both write the same form
 * field, and a chip is active while its amount, written by toPesosText, equals that text exactly.
 * The same amount typed in another notation therefore lights no chip.
 */
import { MXN } from "#src/lib/money.ts";
import { Chip } from "#src/ui/controls/Chip.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { buildCashQuickAmounts } from "../../../rules/charge/cashQuickAmounts.ts";
import { toPesosText } from "../../../rules/charge/typedAmounts.ts";
import { CashField } from "../../cash/CashField.tsx";
import type { PayProps } from "./payProps.ts";

/**
 * The first quick amount is labelled as exact, which relies on buildCashQuickAmounts putting the
 * payment's own amount first. The amounts are also the keys, so they must not repeat.
 */
export function CashDetails({ form, quote: { payment, shortfall }, onChange }: PayProps) {
  return (
    <Section title="Efectivo recibido">
      <Row wrap>
        {buildCashQuickAmounts(payment.amount).map((cents, index) => (
          <Chip
            key={cents}
            label={index === 0 ? `Exacto · ${MXN(cents)}` : MXN(cents)}
            active={form.cashReceivedText === toPesosText(cents)}
            onPress={() => onChange({ cashReceivedText: toPesosText(cents) })}
          />
        ))}
      </Row>
      <CashField
        label="Otro monto"
        placeholder={toPesosText(payment.amount)}
        invalid={shortfall > 0}
        value={form.cashReceivedText}
        onChangeText={(cashReceivedText) => onChange({ cashReceivedText })}
      />
    </Section>
  );
}
