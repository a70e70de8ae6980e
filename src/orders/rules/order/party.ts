import type { OrderRow } from "../orderRecords.ts";

/** Who sits at a table and who serves them: what its next bill starts with. */
export type Party = { guestCount: number | null; openedByUserId?: string | null };

/**
 * The party of the bill on a screen. A colleague may have cancelled its only dish or charged it since: what is ordered
 * next from that screen opens a new bill, but for the same guests, whoever enters it.
 */
export function partyOf({ guest_count, opened_by_user_id }: OrderRow): Party {
  return { guestCount: guest_count, openedByUserId: opened_by_user_id };
}
