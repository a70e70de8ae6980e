/*
 * Maps module ids to functions that import a screen and return its component. The Record type
 * makes the map complete: a new AdminModuleId without an entry here fails type checking.
 */
import type { ComponentType } from "react";
import type { AdminModuleId } from "#src/store/rules/screenPaths.ts";

/** The screen that each module shows in the hub's pane. Each is fetched when it is first chosen. */
export const EMBEDDED_SCREENS: Record<AdminModuleId, () => Promise<ComponentType>> = {
  // The import stands inside the function, so building the map loads no screen. It resolves to the
  // module's namespace, from which the named component is picked, because the caller renders the
  // resolved value directly.
  cash: async () => (await import("#src/checkout/screens/cash/CashAdminScreen.tsx")).CashAdminScreen,
  menu: async () => (await import("#src/catalog/screens/MenuAdminScreen.tsx")).MenuAdminScreen,
  "order-recovery": async () =>
    (await import("../orderRecovery/OrderRecoveryScreen.tsx")).OrderRecoveryScreen,
  stations: async () => (await import("../stations/StationsScreen.tsx")).StationsScreen,
  tickets: async () =>
    (await import("#src/printing/screens/tickets/TicketSettingsScreen.tsx")).TicketSettingsScreen,
  "printer-status": async () =>
    (await import("#src/printing/screens/printers/PrinterStatusScreen.tsx")).PrinterStatusScreen,
  devices: async () => (await import("../devices/DevicesScreen.tsx")).DevicesScreen,
  employees: async () => (await import("../employees/EmployeesScreen.tsx")).EmployeesScreen,
  tables: async () => (await import("../tables/TablesAdminScreen.tsx")).TablesAdminScreen,
  sync: async () => (await import("#src/sync/screens/admin/SyncAdminScreen.tsx")).SyncAdminScreen,
  inventory: async () => (await import("#src/stock/screens/inventory/InventoryScreen.tsx")).InventoryScreen,
  suppliers: async () => (await import("#src/stock/screens/suppliers/SuppliersScreen.tsx")).SuppliersScreen,
  // Calling an entry again is cheap after a successful import, since the runtime hands back the
  // module it has already loaded.
  expenses: async () => (await import("#src/stock/screens/expenses/ExpensesScreen.tsx")).ExpensesScreen,
};
