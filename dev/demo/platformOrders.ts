import { nowIso } from "#src/lib/dates.ts";
import type { StandInServer } from "../server/standInServer.ts";
import { putRecord } from "../server/sync/records.ts";
import { DEMO, demoId } from "./demoRestaurant.ts";

/** An order of tacos from Rappi, as the server hands it to the devices: already sent to the kitchen. */
export function putPlatformOrder(server: StandInServer, id: string): void {
  const { organizationId, branchId } = DEMO;
  const name = "Tacos al pastor";
  const line = { id: `line_${id}`, menuItemId: demoId("item", name), name, quantity: 1, unitPrice: 8500 };
  const lines = [{ ...line, status: "sent", sentAt: nowIso(), preparationAreaId: demoId("area", "Cocina") }];
  const payload = { id, organizationId, branchId, source: "rappi", total: 8500, lines };
  server.edit(organizationId, (organization) =>
    putRecord(organization, { type: "order", id, branchId, payload }),
  );
}
