import { DAY_MS } from "#src/lib/dates.ts";
import { issuePairingCode } from "../server/access/pairingCodes.ts";
import type { Organization } from "../server/organization/organization.ts";
import type { StandInServer } from "../server/standInServer.ts";
import { seedCustomers } from "./customers.ts";
import { DEMO, DEMO_STAFF } from "./demoRestaurant.ts";
import { seedMenu } from "./menu.ts";
import { seedOnlineOrdering } from "./onlineOrdering.ts";
import { pointPrintersAt, seedPremises } from "./premises.ts";
import { seedSpending } from "./spending.ts";
import { seedStaff } from "./staff.ts";
import { seedStoreroom } from "./storeroom.ts";

const SEEDS: ((organization: Organization) => void)[] = [
  // Each may rely on those above it.
  seedPremises,
  seedStaff,
  seedMenu,
  seedCustomers,
  seedStoreroom,
  seedSpending,
  seedOnlineOrdering,
];

/**
 * Gives the server the demo restaurant, unless it has it from an earlier run. `printerAddress` is the
 * virtual printer's "host:port".
 */
export function seedDemoRestaurant(
  server: StandInServer,
  { printerAddress }: { printerAddress?: string } = {},
) {
  const isNew = !server.state.organizations.some(({ id }) => id === DEMO.organizationId);
  if (isNew) server.addOrganization({ id: DEMO.organizationId, name: DEMO.name });
  server.edit(DEMO.organizationId, (organization) => {
    if (isNew) for (const seed of SEEDS) seed(organization);
    if (printerAddress) pointPrintersAt(organization, printerAddress);
  });
}

/** A code that pairs one device. It lasts a day, since it may wait on a terminal for a while. */
export function issueDemoPairingCode(server: StandInServer, branchId: string = DEMO.branchId): string {
  return server.edit(DEMO.organizationId, ({ id, devices }) => {
    const claim = { organizationId: id, branchId, userId: DEMO_STAFF.owner.id, lifetimeMs: DAY_MS };
    return issuePairingCode(server.state, { ...claim, deviceName: `Equipo ${devices.length + 1}` })
      .pairingCode;
  });
}
