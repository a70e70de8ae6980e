import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { createDice } from "#dev/demo/dice.ts";
import { type SampleSale, sampleSale } from "#dev/demo/sampleSale.ts";
import { createOrganization, type Organization } from "#dev/server/organization/organization.ts";
import { listRecords, putRecord } from "#dev/server/sync/records.ts";
import { DAY_MS } from "#src/lib/dates.ts";
import { SALES_A_DAY } from "./history.ts";

const { branchId } = DEMO;

/** That many paid bills, oldest first, the last of them a day ago. */
export function pastSales(organization: Organization, count: number): SampleSale[] {
  const dice = createDice(count);
  const lastPaidAtMs = Date.now() - DAY_MS;
  return Array.from({ length: count }, (_, index) => {
    const id = `order_${String(index).padStart(6, "0")}`;
    const paidAtMs = lastPaidAtMs - ((count - index) * DAY_MS) / SALES_A_DAY;
    return sampleSale({ organization, branchId, dice, id, paidAtMs });
  });
}

/**
 * Puts that many days of closed sales before all that the server holds, dated as they were paid. To a
 * till that has caught up they are as if it had read them back then, which would take minutes to do.
 */
export function addServerHistory(organization: Organization, days: number): void {
  const past = createOrganization(organization.id, DEMO.name);
  for (const sale of pastSales(organization, days * SALES_A_DAY)) {
    for (const [type, payload] of Object.entries(sale)) {
      putRecord(past, { type, id: payload.id, branchId, payload, occurredAt: sale.payment.createdAt });
    }
  }
  for (const record of listRecords(past)) record.changedAt = record.occurredAt;

  for (const record of listRecords(organization)) record.sequence += past.sync.sequence;
  organization.sync.sequence += past.sync.sequence;
  organization.sync.records = { ...past.sync.records, ...organization.sync.records };
}
