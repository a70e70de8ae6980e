/*
 * Puts together the printer administration screen: a list of printers, the detail of one, and a
 * sheet to register another. A single usePrinterStatus call holds the loaded data, the open
 * printer, the notice and the running action, and is handed down to the header, the content and
 * the sheet. Whether the list or the detail shows depends on status.printer alone, so going back
 * means opening null. The PIN prompt for retries sits at screen level, outside the loaded content.
 */
import { useState } from "react";
import { canAuthorizeSensitiveAction } from "#src/identity/rules/sensitiveActions.ts";
import { AuthorizationPinModal } from "#src/identity/screens/authorization/AuthorizationPinModal.tsx";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { LoadView, NoRestaurantPanel } from "#src/ui/display/StatePanel.tsx";
import { HeaderAddButton, RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { ModuleHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { useBackGuard } from "#src/ui/navigation/screenHooks.ts";
import type { PrinterAdminState } from "../../data/printerAdmin.ts";
import { PinnedNotice } from "../PinnedNotice.tsx";
import { PrinterDetail } from "./PrinterDetail.tsx";
import { PrinterList } from "./PrinterList.tsx";
import { NewPrinterSheet } from "./registration/NewPrinterSheet.tsx";
import { type PrinterStatus, usePrinterStatus } from "./usePrinterStatus.ts";

export function PrinterStatusScreen() {
  const status = usePrinterStatus();
  const { load, printer } = status;
  const [registering, setRegistering] = useState(false);
  // While a printer is open, going back closes it and returns to the list; with the list on
  // display the guard is off.
  useBackGuard(printer !== undefined, () => status.openPrinter(null));

  const session = getCurrentLocalSession();
  // The null check belongs to this constant on purpose: where mayRegister holds, TypeScript also
  // knows that session isn't null, which the sheet's prop relies on.
  const mayRegister =
    session !== null && canAuthorizeSensitiveAction(session.role, { action: "printer.configure" });
  // Left undefined for a role that may not register, which makes the header leave out the add
  // button.
  const onAdd = mayRegister ? () => setRegistering(true) : undefined;

  // The sheet checks the permission again next to the registering flag, so it goes away if the
  // role loses the right while it is open. It also waits for loaded data, which it needs as its
  // state.
  return (
    <Screen maxWidth="module" header={<Header status={status} onAdd={onAdd} />}>
      <LoadView
        state={load.state}
        loadingTitle="Cargando impresoras"
        errorTitle="No se pudieron cargar impresoras"
      >
        {(state) => <Content status={status} state={state} />}
      </LoadView>
      {registering && mayRegister && load.data && (
        <NewPrinterSheet
          status={status}
          state={load.data}
          session={session}
          onClose={() => setRegistering(false)}
        />
      )}
      <AuthorizationPinModal {...status.retryPrompt} />
    </Screen>
  );
}

function Header({ status, onAdd }: { status: PrinterStatus; onAdd?: () => void }) {
  const { load, printer } = status;
  // The title and the back action switch together: from a printer back goes to the list, and from
  // the list it leaves for the "more" tab.
  const view = printer
    ? {
        title: printer.name,
        backLabel: "Impresoras",
        onBack: () => status.openPrinter(null),
        subViewBack: true,
      }
    : { title: "Impresoras", onBack: () => router.dismissTo("/(tabs)/more") };
  // The add button is marked absent, not dropped, until data is there and while a printer is open.
  // The spinner covers whatever action status.busy names.
  const actions = (
    <>
      {status.busy && <Spinner color="accent" />}
      <RefreshButton refreshing={load.refreshing} screenStatus={load.state.status} onPress={load.refresh} />
      {onAdd && <HeaderAddButton absent={!load.data || printer !== undefined} onPress={onAdd} />}
    </>
  );
  return <ModuleHeader {...view} subtitle="Operación" right={actions} />;
}

function Content({ status, state }: { status: PrinterStatus; state: PrinterAdminState | null }) {
  // Null is a possible result of the load and stands for a device without a restaurant, so it gets
  // its own panel instead of an empty list.
  if (!state) {
    return <NoRestaurantPanel message="Empareja el dispositivo antes de revisar impresoras." />;
  }
  // The notice stands above both views, so a message stays in sight when the user moves between
  // the list and a printer.
  return (
    <>
      <PinnedNotice notice={status.notice} />
      {status.printer ? (
        <PrinterDetail status={status} state={state} printer={status.printer} />
      ) : (
        <PrinterList status={status} state={state} />
      )}
    </>
  );
}
