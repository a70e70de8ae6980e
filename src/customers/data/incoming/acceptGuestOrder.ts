import { removeUnsentGuestLines } from "#src/orders/data/lines/sharedLines.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { requireStaffSession } from "../../api/staffApi.ts";
import { AlreadyAnsweredError } from "../../rules/orderAnswers.ts";

interface Acceptance<Bill> {
  db: LocalDatabase;
  orderId: string;
  /** Says that it was answered. */
  answered: string;
  /** As the server has them, whatever became of them. */
  loadOrders(): Promise<{ id: string; status: string }[]>;
  takeIn(): Promise<Bill>;
  findBill(): Promise<Bill | null>;
  accept(): Promise<unknown>;
}

const WAITING = ["pending", "pending_confirmation"];
const REFUSED = ["rejected", "cancelled"];

/**
 * What "Aceptar" does: the bill first, then the server, so that the guest is told only of dishes that are here. Safe to
 * repeat after any failure. A colleague may have rejected the order meanwhile, and that is what its guest has read: its
 * dishes go again.
 */
export async function acceptGuestOrder<Bill>(order: Acceptance<Bill>): Promise<Bill> {
  const { db, orderId, answered, loadOrders, takeIn, findBill, accept } = order;
  const readStatus = async () => (await loadOrders()).find(({ id }) => id === orderId)?.status ?? "";
  await requireStaffSession();
  let status = await readStatus();
  if (WAITING.includes(status)) {
    const bill = await takeIn();
    try {
      await accept();
      return bill;
    } catch (error) {
      if (error instanceof BackendApiError) status = await readStatus();
      if (WAITING.includes(status)) throw error;
    }
  }
  if (REFUSED.includes(status)) await removeUnsentGuestLines(db, orderId);
  const bill = status && !REFUSED.includes(status) ? await findBill() : null;
  if (!bill) throw new AlreadyAnsweredError(answered);
  return bill;
}
