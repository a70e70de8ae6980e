/*
 * Draws the title, the bill's name and a two-part progress bar for the charge, all from whether
 * the current step is the payment. Going back depends on the same test: from paying it returns to
 * the review inside this screen, and from the review it leaves the bill altogether.
 */
import { billNumber } from "#src/orders/rules/orderFolio.ts";
import { ProgressBar } from "#src/ui/display/Figures.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { ModuleHeader } from "#src/ui/headers/Headers.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { reviewResumed } from "../../rules/charge/chargeState.ts";
import { leaveBill } from "./billNavigation.ts";
import type { Charge } from "./flow/useCharge.ts";

export function ChargeHeader({ charge }: { charge: Charge }) {
  // Without a bill this is undefined: the subtitle falls back to a plain word and going back still
  // works.
  const order = charge.bill?.order;
  const isPaying = charge.state.step.name === "pay";
  return (
    <>
      <ModuleHeader
        title={isPaying ? "Registrar pago" : "Revisar y dividir"}
        subtitle={order ? <BillName holder={charge.bill?.holder} orderId={order.id} /> : "Cuenta"}
        right={(charge.busy || charge.refreshing) && <Spinner color="accent" />}
        backLabel={isPaying ? "Revisar" : "Cuenta"}
        onBack={() => (isPaying ? charge.apply(reviewResumed) : leaveBill(order))}
      />
      <Row equal gap={6}>
        <ProgressBar value={1} />
        <ProgressBar value={isPaying ? 1 : 0} />
      </Row>
    </>
  );
}

/**
 * Without a holder the separator goes too, leaving just the bill's number.
 */
function BillName({ holder, orderId }: { holder: string | undefined; orderId: string }) {
  return (
    <>
      {holder && (
        <Text weight={700} color="ink1">
          {holder}
        </Text>
      )}
      {holder && " · "}
      {`Cuenta ${billNumber(orderId)}`}
    </>
  );
}
