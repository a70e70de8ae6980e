import { removeUnsentGuestLines } from "#src/orders/data/lines/sharedLines.ts";
import { BackendApiError } from "#src/store/api/errors.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";

interface TakenIn {
  db: LocalDatabase;
  orderId: string;
  accept(): Promise<unknown>;
  loadOrders(): Promise<{ id: string; status: string }[]>;
}

/**
 * Tells the server that an order was taken in here. A colleague may have rejected it meanwhile, and that is what its
 * guest has read, so its dishes go again.
 */
export async function confirmAcceptance({ db, orderId, accept, loadOrders }: TakenIn): Promise<void> {
  try {
    await accept();
  } catch (error) {
    const isRejected =
      error instanceof BackendApiError &&
      (await loadOrders()).some(({ id, status }) => id === orderId && status === "rejected");
    if (isRejected) await removeUnsentGuestLines(db, orderId);
    throw error;
  }
}
