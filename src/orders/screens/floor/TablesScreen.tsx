/*
 * Puts the tables tab together around one object from useTablesTab, which the header, the body and
 * the side panel share, so a selection made in the grid reaches the others. A wide screen gets the
 * branch pills and the side panel, a narrow one a refresh button. Inside LoadView, the body
 * chooses between no restaurant, no tables, and the grid with its optional menu.
 */
import { EmptyPanel, LoadView, NoRestaurantPanel } from "#src/ui/display/StatePanel.tsx";
import { RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { GuestCountPrompt } from "../order/GuestCountPrompt.tsx";
import { ServiceHeader } from "../service/ServiceHeader.tsx";
import { BranchPills } from "./BranchPills.tsx";
import { FloorFilters } from "./FloorFilters.tsx";
import type { Floor } from "./loadFloor.ts";
import { QuickMenuOverlay } from "./quickAccount/QuickMenuOverlay.tsx";
import { TableSidePanel } from "./quickAccount/TableSidePanel.tsx";
import { RequestPanels } from "./requests/RequestPanels.tsx";
import { TableGrid } from "./TableGrid.tsx";
import styles from "./TablesScreen.module.css";
import { type TablesTab, useTablesTab } from "./useTablesTab.ts";

export function TablesScreen() {
  const tab = useTablesTab();
  const { floor, wide, selected, account } = tab;
  // Until data has arrived, the wide header has nothing on its right, as the pills need a loaded
  // floor.
  const right = wide ? (
    floor.data && <BranchPills {...floor.data} />
  ) : (
    <RefreshButton refreshing={floor.refreshing} screenStatus={floor.state.status} onPress={tab.refresh} />
  );
  // The header goes to Screen and not into LoadView, so it is not tied to a successful load.
  const header = (
    <ServiceHeader active="tables" right={right} notice={tab.notice} showNotice={tab.showNotice}>
      <FloorFilters tab={tab} />
    </ServiceHeader>
  );

  return (
    <div className={styles.tab}>
      <div className={styles.main}>
        <Screen header={header} scroll={false}>
          <LoadView
            state={floor.state}
            loadingTitle="Cargando mesas"
            errorTitle="No se pudieron cargar las mesas"
            onRetry={tab.refresh}
          >
            {(data) => <FloorBody tab={tab} floor={data} />}
          </LoadView>
        </Screen>
      </div>
      {wide && (
        <TableSidePanel
          table={selected}
          account={account}
          canEnter={tab.canEnter}
          onCharge={account.openCharge}
          onClose={tab.deselect}
        />
      )}
      <GuestCountPrompt {...tab.guestPrompt} />
    </div>
  );
}

function FloorBody({ tab, floor }: { tab: TablesTab; floor: Floor | null }) {
  const { layout, selected, account } = tab;
  // Null here is a finished load on a device without a restaurant, not a pending one.
  if (!floor) {
    return <NoRestaurantPanel message="Crea el restaurante inicial para generar mesas reales en SQLite." />;
  }
  // This looks at the layout, before the status filter; a filter that matches no table is answered
  // by the grid's own message.
  if (layout.rooms.length === 0 || layout.tables.length === 0) {
    return (
      <EmptyPanel
        icon="tables"
        title="Sin mesas configuradas"
        message="Agrega mesas desde Administración antes de tomar ordenes."
      />
    );
  }

  // The menu needs a table to add to, so an open menu without a selection counts as closed and
  // leaves the grid usable.
  const menuTable = account.menuOpen ? selected : undefined;
  // While the menu is up, inert keeps focus and presses away from the grid and the requests
  // beneath it, which stay mounted.
  return (
    <div className={styles.floor}>
      <Stack grow gap={14} className={styles.content} inert={menuTable !== undefined}>
        <Stack scroll gap={14} className={styles.tables}>
          <TableGrid
            tables={tab.room.tables}
            selectedId={selected?.id}
            nowMs={tab.nowMs}
            onPress={tab.pressTable}
          />
        </Stack>
        <RequestPanels requests={tab.requests} />
      </Stack>
      {menuTable && <QuickMenuOverlay table={menuTable} account={account} onClose={account.closeMenu} />}
    </div>
  );
}
