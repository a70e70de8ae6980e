/*
 * Shared contract of the payment parts: form, quote, partial changes.
 */
import type { PaymentForm, PaymentQuote } from "../../../rules/charge/paymentForm.ts";

export interface PayProps {
  form: PaymentForm;
  quote: PaymentQuote;
  onChange(changes: Partial<PaymentForm>): void;
}
