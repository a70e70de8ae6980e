/** The demo's fixed ids and names, for the launcher and for tests. */
export const DEMO = {
  organizationId: "org_demo",
  name: "Taquería El Trompo",
  /** The branch that devices pair with unless told otherwise. */
  branchId: "branch_centro",
  secondBranchId: "branch_roma",
  kitchenAreaId: "area_cocina",
  barAreaId: "area_barra",
  cashRegisterId: "register_caja",
  giftCardCode: "REGALO500",
} as const;

/** One employee for each role. These PINs open nothing but the demo restaurant of the stand-in server. */
export const DEMO_STAFF = {
  owner: { id: "user_owner", name: "Lupita Hernández", pin: "111111" },
  admin: { id: "user_admin", name: "Andrés Molina", pin: "222222" },
  manager: { id: "user_manager", name: "Marisol Vega", pin: "333333" },
  cashier: { id: "user_cashier", name: "Carmen Ríos", pin: "444444" },
  server: { id: "user_server", name: "Diego Salas", pin: "555555" },
  kitchen: { id: "user_kitchen", name: "Chuy Ramírez", pin: "666666" },
  kitchen_manager: { id: "user_kitchen_manager", name: "Rosa Aguilar", pin: "777777" },
  reportViewer: { id: "user_reports", name: "Ernesto Paz", pin: "888888" },
} as const;

/**
 * The id of a demo row, from its kind and name: `demoId("item", "Tacos al pastor")` is
 * "item_tacos_al_pastor", `demoId("table", "4")` is "table_4". Those of the second branch end in "_roma".
 */
export function demoId(kind: string, name: string, branchId: string = DEMO.branchId): string {
  const slug = name
    .normalize("NFD")
    .replace(/\p{Diacritic}/gu, "")
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "_");
  return `${kind}_${slug}${branchId === DEMO.branchId ? "" : "_roma"}`;
}

/** The members that every row of a demo branch starts with. */
export function demoRow(kind: string, name: string, branchId: string) {
  return { id: demoId(kind, name, branchId), organizationId: DEMO.organizationId, branchId };
}
