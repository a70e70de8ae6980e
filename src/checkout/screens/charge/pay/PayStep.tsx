/*
 * Lays out the payment step of a charge in two columns: the summary, tip and method details in
 * one, the method list and the amount in the other. Each render derives a quote from the bill, the
 * selection and the form, then hands the same form, quote and change callback to the parts that
 * edit the payment. A change made in one part goes through charge.apply, and the next render gives
 * them a fresh quote.
 */
import { MXN } from "#src/lib/money.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { formChanged } from "../../../rules/charge/chargeState.ts";
import { quotePayment } from "../../../rules/charge/paymentForm.ts";
import { toPesosText } from "../../../rules/charge/typedAmounts.ts";
import { CashField } from "../../cash/CashField.tsx";
import { deduction } from "../billTexts.ts";
import styles from "../Charge.module.css";
import type { LoadedCharge } from "../flow/useCharge.ts";
import { SummaryCard } from "../SummaryCard.tsx";
import { MethodDetails } from "./MethodDetails.tsx";
import { MethodList } from "./MethodList.tsx";
import type { PayProps } from "./payProps.ts";
import { TipChoices } from "./TipChoices.tsx";

export function PayStep({ charge }: { charge: LoadedCharge }) {
  const { bill, selection, state } = charge;
  const { chargeBase, discount } = selection;
  // Computed while rendering instead of being stored, so the amounts shown cannot lag behind the
  // form or the selected lines.
  const quote = quotePayment(bill, selection, state.form);
  const pay: PayProps = {
    form: state.form,
    quote,
    // A part passes just the fields it alters, such as { amountText }, and needs no knowledge of
    // the rest of the form.
    onChange: (changes) => charge.apply(formChanged(changes)),
  };
  return (
    <div className={styles.columns}>
      <Stack gap={14}>
        <SummaryCard
          caption={selection.lineIds.length > 0 ? "División por líneas" : "Total a cobrar"}
          amount={quote.amountDue}
        >
          <KeyValueRow label="Consumo" value={MXN(chargeBase)} />
          {discount > 0 && <KeyValueRow label="Descuento" value={deduction(discount)} color="success" />}
          <KeyValueRow label="Propina" value={MXN(quote.tipAmount)} />
        </SummaryCard>
        <TipChoices {...pay} chargeBase={chargeBase} />
        <MethodDetails {...pay} />
      </Stack>
      <Stack gap={14}>
        <MethodList {...pay} bill={bill} />
        <AmountCard {...pay} />
      </Stack>
    </div>
  );
}

/**
 * The amount due is only a placeholder, so the form's text stays empty until something is typed.
 * "Aplicado" reads the quote rather than the typed text, which shows what the entry became as a
 * payment.
 */
function AmountCard({ form, quote, onChange }: PayProps) {
  return (
    <Card>
      <CashField
        label="Monto a registrar"
        placeholder={toPesosText(quote.amountDue)}
        value={form.amountText}
        onChangeText={(amountText) => onChange({ amountText })}
      />
      <KeyValueRow label="Aplicado" value={MXN(quote.payment.amount)} />
    </Card>
  );
}
