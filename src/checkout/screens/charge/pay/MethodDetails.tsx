/*
 * Shows the details that go with the chosen payment method. A table picks the component, and all
 * of them take the same props: the form and its quote come down, and edits go back through
 * onChange.
 */
import type { ComponentType } from "react";
import { MXN } from "#src/lib/money.ts";
import type { PaymentMethod } from "#src/store/rules/orderVocabulary.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { CashDetails } from "./CashDetails.tsx";
import type { PayProps } from "./payProps.ts";

/**
 * The Record type demands an entry for every payment method, so one added to the vocabulary fails
 * type checking until it is given a component here.
 */
const DETAILS: Record<PaymentMethod, ComponentType<PayProps>> = {
  cash: CashDetails,
  gift_card: GiftCardDetails,
  integrated_card: TerminalDetails,
  external_card: ReferenceDetails,
  transfer: ReferenceDetails,
};

export function MethodDetails(pay: PayProps) {
  const Details = DETAILS[pay.form.method];
  return <Details {...pay} />;
}

function TerminalDetails({ quote }: PayProps) {
  // Can be missing while no terminal is chosen; the card then asks for one and leaves out the
  // provider's line.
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

/**
 * The terminal's line needs both the external card method and a terminal in the quote, so a
 * transfer or an unregistered terminal shows just the field. The label calls the reference
 * obligatory, but nothing here enforces it.
 */
function ReferenceDetails({ form, quote: { externalTerminal }, onChange }: PayProps) {
  return (
    <Card>
      {form.method === "external_card" && externalTerminal && (
        <Text weight={600}>{`Se conciliara contra ${externalTerminal.name}.`}</Text>
      )}
      <TextField
        label="Folio o autorización (obligatorio)"
        placeholder="Ej. voucher, SPEI o autorización"
        value={form.referenceText}
        onChangeText={(referenceText) => onChange({ referenceText })}
      />
    </Card>
  );
}
