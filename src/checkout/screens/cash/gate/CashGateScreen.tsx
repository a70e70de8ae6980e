/*
 * Holds the staff on one screen for as long as `useCashGate` reports a stale shift. The hook
 * supplies the data and also does the leaving, so nothing here navigates away when the gate
 * clears. `WaysOut` offers two routes: making the close, for roles allowed to do it, or continuing
 * in the old shift with an authorization.
 */
import { canAuthorizeSensitiveAction } from "#src/identity/rules/sensitiveActions.ts";
import { formatDateTime, nowIso } from "#src/lib/dates.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { Display, Muted, Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { useBackGuard } from "#src/ui/navigation/screenHooks.ts";
import type { StaleShiftGate } from "../../../rules/cash/cashRecords.ts";
import { formatShiftOpenElapsed } from "../../../rules/cash/staleShift.ts";
import { ContinueShiftCard } from "./ContinueShiftCard.tsx";
import { useCashGate } from "./useCashGate.ts";
import { useContinueShift } from "./useContinueShift.ts";

/** Stops the staff while a shift of an earlier business day is still open. */
export function CashGateScreen() {
  // `gate` is tested before the error, so while there is data a failing look does not replace the
  // ways out with the error panel. A null `gate`, which the hook answers by leaving, falls through
  // to the spinner unless the status is "error".
  const { state, data: gate, refresh } = useCashGate();
  // The guard stays on as long as the screen is mounted and its handler does nothing: the exits
  // are the ones drawn below.
  useBackGuard(true, () => undefined);
  return (
    <Screen centered maxWidth={560}>
      {gate ? (
        <WaysOut gate={gate} />
      ) : state.status === "error" ? (
        <EmptyPanel
          compact
          icon="warning"
          tone="danger"
          title="No se pudo revisar la caja"
          message={state.error}
        >
          <Button full label="Reintentar" onPress={refresh} />
        </EmptyPanel>
      ) : (
        <Row justify="center">
          <Spinner size={28} color="accent" />
        </Row>
      )}
    </Screen>
  );
}

function WaysOut({ gate }: { gate: StaleShiftGate }) {
  // One continuation serves the whole screen. `ContinueShiftCard` receives it entire, while its
  // `saving` flag also disables the close button, so nobody goes off to the close form while an
  // authorization is being saved.
  const continuation = useContinueShift(gate.shiftId);
  const role = getCurrentLocalSession()?.role;
  // With no session `role` is undefined and counts as not allowed; the card then asks for someone
  // else to make the close.
  const canCloseShift =
    role !== undefined && canAuthorizeSensitiveAction(role, { action: "cash.shift.close" });
  // Measured at render time, so the text moves on only when the component renders again.
  const elapsed = formatShiftOpenElapsed(gate.openedAt, nowIso());
  return (
    <>
      <Stack gap={8} align="center">
        <IconTile name="warning" tone="warning" size={56} />
        <Display as="h1" align="center">
          El turno de ayer sigue abierto
        </Display>
        <Text align="center" color="ink2" weight={600}>
          Caja {gate.cashRegisterName} · abierto {elapsed} ({formatDateTime(gate.openedAt)})
        </Text>
        <Muted align="center">
          Mientras siga abierto, las ventas de hoy se acumulan en el corte anterior.
        </Muted>
      </Stack>
      {canCloseShift ? (
        <TitledCard
          title="Lo recomendado"
          hint="Haz el corte del turno de ayer y abre uno nuevo con el fondo de hoy. Así cada día queda con su propio corte."
        >
          <Button
            full
            size="lg"
            label="Hacer corte ahora"
            disabled={continuation.form.saving}
            onPress={() => router.push(`/admin-cash?tab=corte&shiftId=${gate.shiftId}`)}
          />
        </TitledCard>
      ) : (
        <TitledCard
          title="Lo recomendado"
          hint="Pide a caja o a un gerente que haga el corte del turno de ayer. Esta pantalla se cierra sola."
        />
      )}
      <ContinueShiftCard {...continuation} />
    </>
  );
}
