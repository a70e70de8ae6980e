/*
 * Lays out the cash administration screen around one useCashAdmin state, which the header, the
 * content, the sheets and the PIN prompt all receive. The load decides between waiting, failure, a
 * missing restaurant and the content, and the view then decides between the list of registers and
 * the detail of one. Children change nothing by themselves here: they call back into the shared
 * state, which renders the screen again.
 */
import { AuthorizationPinModal } from "#src/identity/screens/authorization/AuthorizationPinModal.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { LoadView, NoRestaurantPanel } from "#src/ui/display/StatePanel.tsx";
import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import { HeaderAddButton } from "#src/ui/headers/HeaderButtons.tsx";
import { ModuleHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import {
  getCashAdminBackTarget,
  getCashAdminHeaderTitle,
  shouldShowCashCreateButton,
} from "../../rules/cash/cashAdminView.ts";
import { RegisterDetail } from "./detail/RegisterDetail.tsx";
import { DrawerCard } from "./list/DrawerCard.tsx";
import { RegisterList } from "./list/RegisterList.tsx";
import type { CashScreenData } from "./loadCashScreen.ts";
import { CashSheets } from "./sheets/CashSheets.tsx";
import { type CashAdmin, useCashAdmin } from "./useCashAdmin.ts";
import { useCashLeaveGuard } from "./useCashLeaveGuard.ts";

export function CashAdminScreen() {
  const cash = useCashAdmin();
  // The guard gets the same state object as the screen, so both judge the same view and drafts.
  useCashLeaveGuard(cash);
  // Below the buttons, which stay where they are when it comes.
  const notice = cash.notice && !cash.sheet && (
    <Notice tone={cash.notice.tone} onDismiss={cash.clearNotice}>
      <div style={{ whiteSpace: "pre-line" }}>{cash.notice.text}</div>
    </Notice>
  );
  // The sheets and the PIN prompt stand outside LoadView, so they are rendered whatever state the
  // load is in. The notice is held back while a sheet is open.
  return (
    <Screen maxWidth="module" header={<CashHeader cash={cash} />} footer={notice}>
      <LoadView
        state={cash.load.state}
        loadingTitle="Cargando caja"
        errorTitle="No se pudo cargar caja"
        onRetry={cash.load.refresh}
      >
        {(data) =>
          data ? (
            <CashContent cash={cash} data={data} />
          ) : (
            <NoRestaurantPanel message="Completa el alta inicial antes de abrir caja." />
          )
        }
      </LoadView>
      <CashSheets cash={cash} />
      <AuthorizationPinModal {...cash.prompt} />
    </Screen>
  );
}

function CashHeader({ cash }: { cash: CashAdmin }) {
  // Without a back target this is a falsy value, and spreading it below adds no props, so the
  // header gets no back button.
  const backToList = getCashAdminBackTarget(cash.view) && {
    subViewBack: true,
    backLabel: "Caja",
    onBack: cash.showList,
  };
  // The header is drawn even before the load has finished, so the add button also waits for data.
  const right = (
    <>
      {cash.busy && <Spinner color="accent" />}
      {cash.load.data && shouldShowCashCreateButton(cash.view) && (
        <HeaderAddButton onPress={() => cash.openSheet({ mode: "cashRegister" })} />
      )}
    </>
  );
  return (
    <ModuleHeader
      title={getCashAdminHeaderTitle(cash.view)}
      subtitle="Backoffice"
      right={right}
      {...backToList}
    />
  );
}

function CashContent({ cash, data }: { cash: CashAdmin; data: CashScreenData }) {
  // The branch id is the list's key: choosing another branch mounts a new RegisterList, and no
  // local state of the previous branch carries over.
  return (
    <>
      {cash.view === "list" ? (
        <>
          <BranchSelector
            branches={data.branches}
            selectedBranchId={cash.branchId}
            onChange={cash.chooseBranch}
          />
          <RegisterList key={cash.branchId} cash={cash} />
          <DrawerCard cash={cash} drawer={data.drawer} />
        </>
      ) : (
        <RegisterDetail cash={cash} shifts={data.shifts} />
      )}
    </>
  );
}
