/**
 * Records what becomes of each admin route in the application and which web route, if any, stands
 * beside it. The rows are built by `row`, which derives the copy policy from the state, and two
 * functions read them: one looks up a single route, the other gathers the routes of a state. The
 * policy at the end is a separate table that neither function reads, so an edit to the rows
 * doesn't reach it and has to be repeated there where the two should agree.
 */
type MigrationState = "keep" | "reduce" | "remove";

/** Whether the application keeps an admin route, reduces it, or leaves it to the web back office. */
export interface AdminMigrationRoute {
  route: string;
  state: MigrationState;
  /**
   * Null in the rows that are kept; those reduced or removed each name a web route.
   */
  webRoute: string | null;
  mobileCopyPolicy: "operational_only" | "no_payment_steering";
  /** For whoever reads the table; no screen shows it. */
  reason: string;
}

/**
 * The route and the reason are both plain strings, so the compiler says nothing if they are
 * swapped.
 */
function row(
  state: MigrationState,
  route: string,
  webRoute: string | null,
  reason: string,
): AdminMigrationRoute {
  // The policy follows from the state and can't be set by hand. A removed route such as
  // "/admin-users" gets "no_payment_steering"; a kept or reduced one such as "/admin-cash" gets
  // "operational_only".
  const mobileCopyPolicy = state === "remove" ? "no_payment_steering" : "operational_only";
  return { route, state, webRoute, mobileCopyPolicy, reason };
}

/**
 * A route should have one row only: the lookup stops at the first match, while the lists by state
 * would show the route once for each row. Changing the state of a row changes its copy policy too,
 * and a row that becomes "reduce" or "remove" needs a web route in place of null.
 */
const ADMIN_MOBILE_MIGRATION_ROUTES = [
  row("keep", "/admin-web-access", null, "Es la puerta al panel web."),
  row("remove", "/admin-branches", "/configuracion/sucursales", "Las sucursales rara vez cambian."),
  row(
    "remove",
    "/admin-rooms-tables",
    "/configuracion/zonas-mesas",
    "El plano se diseña fuera del servicio.",
  ),
  row("remove", "/admin-users", "/configuracion/usuarios", "Las cuentas valen para toda la organización."),
  row("reduce", "/admin-menu", "/catalogo", "En el turno bastan precios y disponibilidad."),
  row("remove", "/admin-printers", "/hardware/impresoras", "Una impresora se instala una sola vez."),
  row("keep", "/printer-status", null, "Una falla de impresión se atiende en el local."),
  row("reduce", "/admin-cash", "/operacion/caja", "El turno se opera aquí y se analiza en la web."),
  row("reduce", "/admin-order-recovery", "/operacion/pedidos", "Aquí solo se corrigen cobros recientes."),
  row("reduce", "/admin-staff", "/equipo/staff", "En el local basta con el personal en turno."),
  row("reduce", "/admin-terminals", "/hardware/terminales", "Aquí solo se consulta su estado."),
  row("reduce", "/admin-sync", "/sincronizacion", "Cada equipo atiende sus propios pendientes."),
  row("reduce", "/admin-inventory", "/inventario", "En el turno bastan ajustes y mermas."),
  row("reduce", "/admin-customers", "/clientes", "En el servicio basta con buscar y dar de alta."),
  row("remove", "/admin-suppliers", "/proveedores", "Las compras son trabajo de oficina."),
  row("remove", "/admin-expenses", "/gastos", "Los gastos se concilian en la oficina."),
  row("reduce", "/admin-delivery", "/delivery", "Aquí solo se siguen los repartos en curso."),
  row("remove", "/admin-import-export", "/migracion", "Los archivos se preparan en la oficina."),
  row("remove", "/admin-engagement", "/engagement", "Las campañas se planean fuera del servicio."),
  row("reduce", "/admin-audit", "/configuracion/auditoria", "Aquí basta con los eventos recientes."),
];

export function getAdminMobileMigrationRoute(route: string): AdminMigrationRoute | null {
  // The match is exact, so a route with a trailing slash or a query string gives null. Null says
  // that the table has no such row, which isn't the same as "keep".
  return ADMIN_MOBILE_MIGRATION_ROUTES.find((migration) => migration.route === route) ?? null;
}

/** @public */
export function getMobileAdminRoutesByMigrationState(state: MigrationState): string[] {
  // The routes come in the order of the table: "keep" gives "/admin-web-access" and then
  // "/printer-status". A state without rows would give an empty list.
  return ADMIN_MOBILE_MIGRATION_ROUTES.filter((migration) => migration.state === state).map(
    ({ route }) => route,
  );
}

/**
 * Where each route is meant to end up. It decides nothing yet, and parts from the table above on the
 * terminals, the sync and the audit.
 * @public
 */
export const FINAL_ADMIN_ROUTE_POLICY: Readonly<Record<MigrationState, readonly string[]>> = {
  keep: ["/admin-web-access", "/admin-terminals", "/admin-sync", "/printer-status"],
  reduce: [
    "/admin-menu",
    "/admin-customers",
    "/admin-inventory",
    "/admin-cash",
    "/admin-staff",
    "/admin-delivery",
    "/admin-order-recovery",
  ],
  remove: [
    "/admin-printers",
    "/admin-branches",
    "/admin-rooms-tables",
    "/admin-users",
    "/admin-suppliers",
    "/admin-expenses",
    "/admin-import-export",
    "/admin-engagement",
    "/admin-audit",
  ],
};
