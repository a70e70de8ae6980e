/*
 * Works out one figure, the change, from two sources and shows it as a warning, as an amount or
 * not at all. While paying it follows the form; on other steps it repeats the change still due
 * from an earlier payment.
 */
import { MXN } from "#src/lib/money.ts";
import { Display, Muted, Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { quotePayment } from "../../rules/charge/paymentForm.ts";
import styles from "./Charge.module.css";
import type { LoadedCharge } from "./flow/useCharge.ts";

/** The cash to hand back, or that is still missing, in view however far the step is scrolled. */
export function CashChange({ charge: { bill, selection, state } }: { charge: LoadedCharge }) {
  // The quote is made anew on each render, so the figure keeps up with what is typed.
  const quote = state.step.name === "pay" ? quotePayment(bill, selection, state.form) : null;
  const change = quote ? quote.payment.change : state.changeDue;
  if (quote && quote.shortfall > 0) {
    return (
      <Text as="p" role="alert" size={12} weight={600} color="danger">
        {`Faltan ${MXN(quote.shortfall)} — el efectivo recibido no cubre el total.`}
      </Text>
    );
  }
  // Exact cash leaves zero, which draws nothing.
  if (change <= 0) return null;
  return (
    <Stack gap={0} role="group" aria-label="Cambio a entregar" className={styles.change}>
      <Muted color="success">Cambio a entregar</Muted>
      <Display size={28} color="success">
        {MXN(change)}
      </Display>
    </Stack>
  );
}
