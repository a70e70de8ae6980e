import { MXN } from "#src/lib/money.ts";
import { Chip } from "#src/ui/controls/Chip.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { InView } from "#src/ui/layout/InView.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { buildCashQuickAmounts } from "../../../rules/charge/cashQuickAmounts.ts";
import { toPesosText } from "../../../rules/charge/typedAmounts.ts";
import { CashField } from "../../cash/CashField.tsx";
import { ChangeCard } from "../ChangeCard.tsx";
import type { PayProps } from "./payProps.ts";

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
      {shortfall > 0 && (
        <InView>
          <Text as="p" role="alert" size={12} weight={600} color="danger">
            {`Faltan ${MXN(shortfall)} — el efectivo recibido no cubre el total.`}
          </Text>
        </InView>
      )}
      {payment.change > 0 && (
        <InView>
          <ChangeCard cents={payment.change} />
        </InView>
      )}
    </Section>
  );
}
