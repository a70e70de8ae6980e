/*
 * Shows the owner's panel for one branch and lets the user move to another. The chosen branch id
 * is the state that drives everything: changing it reloads the panel, and a ready panel then
 * starts the stock request. The dashboard turns report, scope and shortages into one view, which
 * its sections draw. Until a panel is ready, a placeholder explains why.
 */
import { useRef, useState } from "react";
import { getAdminStockHealth } from "#src/stock/api/adminInventoryClient.ts";
import type { AdminStockHealthItem } from "#src/stock/rules/inventory/adminInventoryRecords.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { EmptyPanel, NoRestaurantPanel } from "#src/ui/display/StatePanel.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import { RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { ModuleHeader } from "#src/ui/headers/Headers.tsx";
import { type LoadState, useLoad } from "#src/ui/hooks/useLoad.ts";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { goBackOr, router } from "#src/ui/navigation/router.ts";
import { buildManagerDashboardView } from "../../rules/manager/managerDashboardModel.ts";
import { BarChart } from "../figures/HourlyBars.tsx";
import { SoldItems } from "../figures/SoldItems.tsx";
import { AlertRows } from "./AlertRows.tsx";
import { BranchesSection } from "./BranchesSection.tsx";
import { HeroCard } from "./HeroCard.tsx";
import { AdjustmentsSection, CashSection, PaymentsSection } from "./MoneySections.tsx";
import { loadManagerPanel, type ManagerPanel, type ReadyManagerPanel } from "./managerPanel.ts";

export function ManagerScreen() {
  // Null means that the user hasn't chosen yet, and the loader then settles the branch.
  const [selectedBranchId, selectBranch] = useState<string | null>(null);
  const { state, data, refresh, refreshing } = useLoad(
    () => loadManagerPanel(selectedBranchId),
    [selectedBranchId],
    { fallbackError: "No se pudo cargar el panel." },
  );
  // Denied and empty results are successful loads too, so the status must be checked before scope
  // or report are read.
  const panel = data?.status === "ready" ? data : null;
  // It follows each local load, so that a dead connection never holds back the figures.
  const stockHealth = useLoad(panel && (() => getAdminStockHealth()), [panel?.report], { onFocus: false });

  const header = (
    <ModuleHeader
      title="Panel Dueño"
      subtitle={panel?.scope.activeBranchName ?? "Consulta gerencial"}
      backLabel="Inicio"
      onBack={() => goBackOr(router, "/(tabs)/home")}
      right={<RefreshButton refreshing={refreshing} screenStatus={state.status} onPress={refresh} />}
    />
  );
  // Shortages are null while the stock request is pending or has brought no data. That differs
  // from an empty list, which means that the server reported none.
  return (
    <Screen maxWidth="module" header={header}>
      {panel ? (
        <Dashboard panel={panel} shortages={stockHealth.data?.items ?? null} onSelectBranch={selectBranch} />
      ) : (
        <Placeholder state={state} />
      )}
    </Screen>
  );
}

interface DashboardProps {
  panel: ReadyManagerPanel;
  shortages: AdminStockHealthItem[] | null;
  onSelectBranch(id: string): void;
}

/**
 * Rebuilds the view on each render, so the alerts take in the shortages as soon as they arrive,
 * without another load of the report.
 */
function Dashboard({ panel: { scope, report }, shortages, onSelectBranch }: DashboardProps) {
  const view = buildManagerDashboardView({ report, scope, shortages });
  // Stays null when the scope doesn't allow switching, as the selector isn't rendered then; hence
  // the optional call when scrolling.
  const selector = useRef<HTMLDivElement>(null);

  /** The list of branches ends the panel, and from there the figures that change are out of sight. */
  function showBranch(branchId: string) {
    // Selecting only sets state in the parent. The scroll doesn't wait for the new figures and
    // brings the selector to the bottom edge of the view.
    onSelectBranch(branchId);
    selector.current?.scrollIntoView({ block: "end" });
  }

  /** What the panel leads to starts with the branch that it shows, not with the device's own. */
  const open = (pathname: string) =>
    router.push({ pathname, params: { branchId: view.branch.id ?? undefined } });

  // The selector shows the branch that the view was built for, not the raw choice, so it agrees
  // with the figures even if the loader settled on another branch.
  return (
    <>
      {scope.canSwitch && (
        <div ref={selector}>
          <BranchSelector
            branches={scope.branches}
            selectedBranchId={view.branch.id}
            onChange={onSelectBranch}
          />
        </div>
      )}
      <AlertRows alerts={view.alerts} onOpen={open} />
      <HeroCard {...view.hero} />
      <TitledCard title="Ventas por hora" right={<Muted>Hoy</Muted>}>
        <BarChart data={report.hourlySales} />
      </TitledCard>
      <CashSection {...view.cash} onOpen={() => open("/admin-cash")} />
      <PaymentsSection {...view.payments} />
      <AdjustmentsSection {...view.adjustments} />
      <Section title="Top del día">
        <Card>
          <SoldItems
            items={view.topItems}
            positionText={(position) => `${position}.`}
            countText={(count) => `${count} vendidos`}
          />
        </Card>
      </Section>
      {view.multiBranch.show && <BranchesSection {...view.multiBranch} onSelect={showBranch} />}
      <Muted align="center" size={12}>
        Datos al corte de la última sincronización. El análisis profundo, edición de menú y configuración del
        negocio viven en el panel web.
      </Muted>
    </>
  );
}

/**
 * Meant for the case without a ready panel. The order of the checks matters: state.data can be
 * read only once loading and error are ruled out. Whatever isn't "denied" then falls to the
 * message about linking the device, so a ready panel must not be passed here.
 */
function Placeholder({ state }: { state: LoadState<ManagerPanel> }) {
  if (state.status === "loading")
    return <EmptyPanel icon="trend" title="Cargando panel" message="Un momento…" />;
  if (state.status === "error") {
    return <EmptyPanel icon="warning" tone="danger" title="No se pudo cargar" message={state.error} />;
  }
  return state.data.status === "denied" ? (
    <EmptyPanel
      icon="fingerprint"
      title="Acceso restringido"
      message="Este panel es para propietario, administrador o gerente."
    />
  ) : (
    <NoRestaurantPanel icon="building" message="Vincula este dispositivo para ver el panel del dueño." />
  );
}
