/*
 * Builds the physical side of the restaurant: branches with their rooms and tables, preparation
 * areas, a register and printers, then the card terminals. Other seeds depend on it, as the menu
 * loops over these branches and derives area ids from the names used here. Printer rows come from
 * one function that is used both to create them and to recognise them later, which keeps the two
 * in step.
 */
import { deriveShapeFromSeats } from "#src/orders/rules/floor/tableLayout.ts";
import type { Organization, Row } from "../server/organization/organization.ts";
import { DEMO, demoId, demoRow } from "./demoRestaurant.ts";

/**
 * The keys are table numbers as text. JavaScript lists keys such as 1 to 8 in ascending order and
 * keys such as T1 as written, and that order decides each table's place on the floor.
 */
type Zone = { name: string; seatsByTable: Record<string, number> };

const BRANCHES: { id: string; name: string; address: string; zones: Zone[] }[] = [
  {
    id: DEMO.branchId,
    name: "Centro",
    address: "Calle Regina 48, Centro Histórico, Ciudad de México",
    zones: [
      { name: "Salón", seatsByTable: { 1: 2, 2: 4, 3: 4, 4: 4, 5: 2, 6: 4, 7: 6, 8: 6 } },
      { name: "Terraza", seatsByTable: { T1: 2, T2: 2, T3: 4, T4: 8 } },
    ],
  },
  {
    id: DEMO.secondBranchId,
    name: "Roma",
    address: "Calle Colima 212, Roma Norte, Ciudad de México",
    zones: [{ name: "Comedor", seatsByTable: { R1: 2, R2: 4, R3: 4, R4: 6 } }],
  },
];

/**
 * These names feed both the areas and the printers, and they must match the areas that the menu
 * card's sections name.
 */
const STATIONS = [
  { name: "Cocina", station: "kitchen" },
  { name: "Barra", station: "bar" },
] as const;

const TERMINALS = [
  { provider: "mercado_pago", providerLabel: "Mercado Pago", terminalReference: "POINT-DEMO-0001" },
  { provider: "clip", providerLabel: "Clip", terminalReference: "PINPAD-DEMO-0001" },
] as const;

export function seedPremises(organization: Organization): void {
  // Splitting off zones keeps them out of the branch row; they become rooms and tables instead.
  for (const { zones, ...branch } of BRANCHES) {
    const { timezone } = organization.profile;
    organization.branches.push({ ...branch, organizationId: organization.id, timezone });
    for (const [sortOrder, zone] of zones.entries()) addZone(organization, zone, sortOrder, branch.id);
    for (const [sortOrder, area] of STATIONS.entries()) {
      const row = demoRow("area", area.name, branch.id);
      organization.preparationAreas.push({ ...row, ...area, sortOrder, active: true });
    }
    const register = demoRow("register", "Caja", branch.id);
    organization.cashRegisters.push({ ...register, name: "Caja principal", status: "closed" });
    organization.printers.push(...printersOf(branch.id));
  }
  // Replaces the whole list, unlike the pushes above, and gives both terminals to the first branch
  // alone.
  organization.paymentTerminals = TERMINALS.map((terminal) => ({
    ...demoRow("terminal", terminal.provider, DEMO.branchId),
    ...terminal,
    name: `Terminal ${terminal.providerLabel}`,
    integrationType: "integrated",
    notes: "",
    status: "active",
  }));
}

/** Points the demo's own printers, and no others, at the given "host:port". */
export function pointPrintersAt(organization: Organization, address: string): void {
  // Rebuilds the ids from the branch list rather than storing them, so the printers are still
  // found in an organization seeded by an earlier run.
  const demoIds = BRANCHES.flatMap((branch) => printersOf(branch.id)).map(({ id }) => id);
  for (const printer of organization.printers) {
    if (demoIds.includes(printer.id)) printer.address = address;
  }
}

function addZone(organization: Organization, zone: Zone, sortOrder: number, branchId: string): void {
  const room = { ...demoRow("room", zone.name, branchId), name: zone.name, sortOrder, active: true };
  organization.rooms.push(room);
  // The slot is the table's index within its zone. Table 6 of the Salón has slot 5, so it lands in
  // the second column of the second row: layoutX is 8 + 1 * 24 = 32 and layoutY is 14 + 1 * 40 =
  // 54.
  for (const [slot, [number, seats]] of Object.entries(zone.seatsByTable).entries()) {
    organization.tables.push({
      ...demoRow("table", number, branchId),
      roomId: room.id,
      number,
      seats,
      status: "free",
      // Percentages of the floor plan, four tables to a row.
      layoutX: 8 + (slot % 4) * 24,
      layoutY: 14 + Math.floor(slot / 4) * 40,
      shape: deriveShapeFromSeats(seats),
    });
  }
}

function printersOf(branchId: string): Row<"printers">[] {
  // Gives three printers for a branch: one at the cashier, with no preparation area, and one for
  // each station, tied to its area.
  return [{ name: "Caja", station: "cashier" } as const, ...STATIONS].map(({ name, station }) => ({
    ...demoRow("printer", name, branchId),
    name,
    station,
    preparationAreaId: station === "cashier" ? null : demoId("area", name, branchId),
    connection: "lan",
    address: "127.0.0.1:9100",
    paperWidthMm: 80,
    charsPerLine: 48,
  }));
}
