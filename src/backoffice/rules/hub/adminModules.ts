import type { AdminModuleId } from "#src/identity/rules/roleAccess.ts";

/** By the moment of the working day in which they are used. */
export const ADMIN_GROUPS = ["shift", "service", "inventory", "team", "support"] as const;
type AdminGroup = (typeof ADMIN_GROUPS)[number];

export const ADMIN_GROUP_LABELS: Record<AdminGroup, string> = {
  shift: "Durante el turno",
  service: "Menú y servicio",
  inventory: "Inventario y compras",
  team: "Equipo",
  support: "Soporte",
};

const MODULES = [
  {
    id: "cash",
    group: "shift",
    icon: "cash",
    title: "Caja",
    description: "Abre, opera y cierra el turno de caja.",
    route: "/admin-cash",
  },
  {
    id: "order-recovery",
    group: "shift",
    icon: "receipt",
    title: "Cobros cerrados",
    description: "Consulta cobros y reabre cuentas autorizadas.",
    route: "/admin-order-recovery",
  },
  {
    id: "expenses",
    group: "shift",
    icon: "receipt",
    title: "Gastos",
    description: "Registra y consulta gastos del turno.",
    route: "/admin-expenses",
  },
  {
    id: "printer-status",
    group: "shift",
    icon: "print",
    title: "Impresoras",
    description: "Revisa impresoras y reintenta trabajos.",
    route: "/printer-status",
  },
  {
    id: "menu",
    group: "service",
    icon: "menu",
    title: "Menú",
    description: "Cambia disponibilidad, productos y precios.",
    route: "/admin-menu",
  },
  {
    id: "stations",
    group: "service",
    icon: "flame",
    title: "Estaciones",
    description: "Cocina, barra, parrilla: dónde se prepara cada cosa.",
    route: "/admin-stations",
  },
  {
    id: "tickets",
    group: "service",
    icon: "ticket",
    title: "Tickets",
    description: "Qué imprimen la comanda y el recibo.",
    route: "/admin-tickets",
  },
  {
    id: "tables",
    group: "service",
    icon: "tables",
    title: "Configurar mesas",
    description: "Organiza zonas, mesas y códigos QR.",
    route: "/admin-tables",
  },
  {
    id: "inventory",
    group: "inventory",
    icon: "bag",
    title: "Inventario",
    description: "Consulta existencias, ajustes y mermas.",
    route: "/admin-inventory",
  },
  {
    id: "suppliers",
    group: "inventory",
    icon: "building",
    title: "Proveedores",
    description: "Administra proveedores y compras recibidas.",
    route: "/admin-suppliers",
  },
  {
    id: "employees",
    group: "team",
    icon: "user",
    title: "Empleados",
    description: "Gestiona personal, PIN y acceso por sucursal.",
    route: "/admin-employees",
  },
  {
    id: "devices",
    group: "team",
    icon: "device",
    title: "Dispositivos",
    description: "Revisa equipos vinculados y su estado.",
    route: "/admin-devices",
  },
  {
    id: "sync",
    group: "support",
    icon: "send",
    title: "Sincronización",
    description: "Consulta pendientes, errores y reintentos.",
    route: "/admin-sync",
  },
] as const;

export interface AdminModule {
  id: AdminModuleId;
  group: AdminGroup;
  icon: (typeof MODULES)[number]["icon"];
  title: string;
  description: string;
  status: "ready";
  route: string;
}

export const ADMIN_MODULES: readonly AdminModule[] = MODULES.map((module) => ({
  ...module,
  status: "ready",
}));

export function getAdminModulesByGroup(group: AdminGroup): AdminModule[] {
  return ADMIN_MODULES.filter((module) => module.group === group);
}
