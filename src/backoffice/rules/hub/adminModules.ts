/*
 * Defines the modules of the admin hub and the groups that they fall into. `MODULES` is the
 * source: `ADMIN_MODULES` turns its entries into a list, adding to each its id, its path and a
 * fixed status, and `getAdminModulesByGroup` picks from that list. The order of the keys carries
 * through all of this, so moving an entry moves the module wherever the list is shown in order.
 */
import { ADMIN_MODULE_PATHS, type AdminModuleId } from "#src/store/rules/screenPaths.ts";

/** By the moment of the working day in which they are used. */
export const ADMIN_GROUPS = ["shift", "service", "inventory", "team", "support"] as const;
type AdminGroup = (typeof ADMIN_GROUPS)[number];

/**
 * The `Record` makes the compiler ask for a label as soon as a group is added.
 */
export const ADMIN_GROUP_LABELS: Record<AdminGroup, string> = {
  shift: "Durante el turno",
  service: "Menú y servicio",
  inventory: "Inventario y compras",
  team: "Equipo",
  support: "Soporte",
};

/** In the order of the hub, so each beside those of its group. */
const MODULES = {
  cash: {
    group: "shift",
    icon: "cash",
    title: "Caja",
    description: "Abre, opera y cierra el turno de caja.",
  },
  "order-recovery": {
    group: "shift",
    icon: "receipt",
    title: "Cobros cerrados",
    description: "Consulta cobros y reabre cuentas autorizadas.",
  },
  expenses: {
    group: "shift",
    icon: "receipt",
    title: "Gastos",
    description: "Registra y consulta gastos del turno.",
  },
  "printer-status": {
    group: "shift",
    icon: "print",
    title: "Impresoras",
    description: "Revisa impresoras y reintenta trabajos.",
  },
  menu: {
    group: "service",
    icon: "menu",
    title: "Menú",
    description: "Cambia disponibilidad, productos y precios.",
  },
  stations: {
    group: "service",
    icon: "flame",
    title: "Estaciones",
    description: "Cocina, barra, parrilla: dónde se prepara cada cosa.",
  },
  tickets: {
    group: "service",
    icon: "ticket",
    title: "Tickets",
    description: "Qué imprimen la comanda y el recibo.",
  },
  tables: {
    group: "service",
    icon: "tables",
    title: "Configurar mesas",
    description: "Organiza zonas, mesas y códigos QR.",
  },
  inventory: {
    group: "inventory",
    icon: "bag",
    title: "Inventario",
    description: "Consulta existencias, ajustes y mermas.",
  },
  suppliers: {
    group: "inventory",
    icon: "building",
    title: "Proveedores",
    description: "Administra proveedores y compras recibidas.",
  },
  employees: {
    group: "team",
    icon: "user",
    title: "Empleados",
    description: "Gestiona personal, PIN y acceso por sucursal.",
  },
  devices: {
    group: "team",
    icon: "device",
    title: "Dispositivos",
    description: "Revisa equipos vinculados y su estado.",
  },
  sync: {
    group: "support",
    icon: "send",
    title: "Sincronización",
    description: "Consulta pendientes, errores y reintentos.",
  },
} as const satisfies Record<
  AdminModuleId,
  { group: AdminGroup; icon: string; title: string; description: string }
>;

export interface AdminModule {
  id: AdminModuleId;
  group: AdminGroup;
  /**
   * Takes the icon names from the table itself, so a new icon there widens this type. It works
   * because `as const` keeps each name as a literal.
   */
  icon: (typeof MODULES)[AdminModuleId]["icon"];
  title: string;
  description: string;
  status: "ready";
  route: string;
}

/**
 * `Object.keys` gives plain strings, hence the cast; the `satisfies` above makes the compiler
 * refuse a missing or an unknown id. Keys that aren't whole numbers keep the order in which they
 * were written, and the order of the hub rests on that.
 */
export const ADMIN_MODULES: readonly AdminModule[] = (Object.keys(MODULES) as AdminModuleId[]).map((id) => ({
  id,
  ...MODULES[id],
  status: "ready",
  route: ADMIN_MODULE_PATHS[id],
}));

/**
 * Filtering keeps the order of the list, so "inventory" gives "Inventario" and then "Proveedores".
 * The array is a new one, but the modules in it are shared with `ADMIN_MODULES`, so changing one
 * would change it for every reader.
 */
export function getAdminModulesByGroup(group: AdminGroup): AdminModule[] {
  return ADMIN_MODULES.filter((module) => module.group === group);
}
