/*
 * Chooses what the charge shows: the receipt once it is done, otherwise the review or payment step
 * between a shared header and bar. The charge's state lives in one hook above the steps, so it
 * outlasts the change from one to the other. Steps and bar get a loaded charge, whose bill is
 * certain to exist.
 */
import { AuthorizationPinModal } from "#src/identity/screens/authorization/AuthorizationPinModal.tsx";
import { EmptyPanel, ErrorPanel, LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import { describeSelection } from "../../rules/charge/chargeSelection.ts";
import type { ChargeLoadState } from "../../rules/charge/chargeState.ts";
import { ChargeBar } from "./ChargeBar.tsx";
import { ChargeHeader } from "./ChargeHeader.tsx";
import { DoneStep } from "./DoneStep.tsx";
import { type LoadedCharge, useCharge } from "./flow/useCharge.ts";
import { PayStep } from "./pay/PayStep.tsx";
import { ReviewStep } from "./review/ReviewStep.tsx";

const CONTENT_WIDTH = 880;

export function ChargeScreen() {
  const { orderId } = useRouteParams();
  // The key remounts everything when the order changes, so no choice or typed amount passes from
  // one bill to another.
  return <ChargeOfOrder key={orderId} orderId={orderId} />;
}

function ChargeOfOrder({ orderId }: { orderId: string | undefined }) {
  const charge = useCharge(orderId);
  const { bill, state } = charge;
  const { step } = state;
  // The receipt brings its own screen, without header, bar or PIN prompt.
  if (step.name === "done") return <DoneStep charge={charge} receipt={step.receipt} />;

  // The selection is derived on each render from the bill and the chosen ids, so it cannot lag
  // behind a reloaded bill.
  const loaded: LoadedCharge | null = bill && {
    ...charge,
    bill,
    selection: describeSelection(bill, state.chosenLineIds),
  };
  const Step = step.name === "pay" ? PayStep : ReviewStep;
  // Keyed by step, the screen is mounted afresh on each change and keeps no scroll position from
  // the last one.
  return (
    <>
      <Screen
        key={step.name}
        maxWidth={CONTENT_WIDTH}
        header={<ChargeHeader charge={charge} />}
        footer={loaded && <ChargeBar charge={loaded} />}
      >
        {loaded ? <Step charge={loaded} /> : <NoBill load={state.load} />}
      </Screen>
      <AuthorizationPinModal {...charge.prompt} />
    </>
  );
}

/**
 * Any status other than loading or error is shown as a bill that was not found.
 */
function NoBill({ load }: { load: ChargeLoadState }) {
  if (load.status === "loading") return <LoadingPanel title="Cargando cuenta" />;
  if (load.status === "error") return <ErrorPanel title="No se pudo cobrar" message={load.error} />;
  return (
    <EmptyPanel
      icon="receipt"
      title="Cuenta no encontrada"
      message="Abre una orden desde una mesa o para llevar."
    />
  );
}
