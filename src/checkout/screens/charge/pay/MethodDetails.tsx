import { MXN } from "#src/lib/money.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { needsReference } from "../../../rules/charge/paymentForm.ts";
import { CashDetails } from "./CashDetails.tsx";
import type { PayProps } from "./payProps.ts";

export function MethodDetails(pay: PayProps) {
  const { method } = pay.form;
  if (method === "cash") return <CashDetails {...pay} />;
  if (method === "gift_card") return <GiftCardDetails {...pay} />;
  if (!needsReference(method)) return <TerminalDetails {...pay} />;
  return <ReferenceDetails {...pay} />;
}

function TerminalDetails({ quote }: PayProps) {
  const terminal = quote.payment.integratedTerminal;
  return (
    <Card gap={4}>
      <Text weight={600}>
        {terminal ? `Se enviara el cobro a ${terminal.name}.` : "Selecciona una terminal integrada."}
      </Text>
      {terminal && (
        <Muted>{`Tolmar enviara el cobro y registrara el resultado confirmado por ${terminal.providerLabel}.`}</Muted>
      )}
    </Card>
  );
}

function GiftCardDetails({ quote: { giftCard } }: PayProps) {
  return (
    <Card>
      <Text weight={600}>
        {giftCard ? `Se descontara saldo de ${giftCard.code}.` : "Selecciona una gift card activa."}
      </Text>
      {giftCard && <KeyValueRow label="Saldo gift card" value={MXN(giftCard.currentBalance)} />}
    </Card>
  );
}

function ReferenceDetails({ form, quote: { externalTerminal }, onChange }: PayProps) {
  return (
    <Card>
      {form.method === "external_card" && externalTerminal && (
        <Text weight={600}>{`Se conciliara contra ${externalTerminal.name}.`}</Text>
      )}
      <TextField
        label="Folio o autorización"
        placeholder="Ej. voucher, SPEI o autorización"
        value={form.referenceText}
        onChangeText={(referenceText) => onChange({ referenceText })}
      />
    </Card>
  );
}
