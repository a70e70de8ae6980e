/*
 * Shows the recently closed bills once a PIN has been accepted. The hook owns the state, and its
 * view status picks what the body draws: a loading or error panel, the PIN card, or the list. The
 * header stays in place through all of these.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { EmptyPanel, ErrorPanel, LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { ModuleHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { ClosedOrderRow } from "./ClosedOrderRow.tsx";
import { RecoveryPinCard } from "./RecoveryPinCard.tsx";
import { type OrderRecovery, useOrderRecovery } from "./useOrderRecovery.ts";

export function OrderRecoveryScreen() {
  const recovery = useOrderRecovery();
  // The button is there only in the ready state, which is also the only one in which the hook's
  // reload does anything.
  const refresh = recovery.view.status === "ready" && (
    <RefreshButton refreshing={recovery.refreshing} onPress={recovery.refresh} />
  );
  // In the other states the right slot receives false, which React draws as nothing.
  const header = (
    <ModuleHeader
      title="Cobros cerrados"
      subtitle="Operación"
      right={refresh}
      onBack={() => router.dismissTo("/(tabs)/more")}
    />
  );
  return (
    <Screen maxWidth="module" header={header}>
      <RecoveryBody recovery={recovery} />
    </Screen>
  );
}

function RecoveryBody({ recovery }: { recovery: OrderRecovery }) {
  const { view } = recovery;
  if (view.status === "loading") return <LoadingPanel title="Cargando cobros" />;
  if (view.status === "error")
    return <ErrorPanel title="No se pudieron cargar cobros" message={view.error} />;
  // Of the statuses left at this point, only "locked" gets here. After this line the type is
  // narrowed to the ready view, so pages and authorizerName can be read.
  if (view.status !== "ready") return <RecoveryPinCard recovery={recovery} />;
  // The hook keeps pages apart to judge whether more follow; the list needs them as one run in
  // page order.
  const orders = view.pages.flat();
  if (orders.length === 0) {
    return (
      <EmptyPanel
        icon="receipt"
        title="Sin mesas cerradas"
        message="Las cuentas pagadas recientes aparecerán aquí."
      />
    );
  }
  // Each row gets only its order. The button for more goes by the hook's hasMore, and its busy
  // state is separate from that of the header's refresh.
  return (
    <>
      <Muted>{`Autorizado por ${view.authorizerName}. Selecciona una cuenta para revisar pagos, cancelar un cobro o reabrirla.`}</Muted>
      <ListCard>
        {orders.map((order) => (
          <ClosedOrderRow key={order.id} order={order} />
        ))}
      </ListCard>
      {recovery.hasMore && (
        <Row justify="center">
          <Button
            variant="secondary"
            size="sm"
            label="Cargar más"
            busy={recovery.loadingMore}
            onPress={recovery.showMore}
          />
        </Row>
      )}
    </>
  );
}
