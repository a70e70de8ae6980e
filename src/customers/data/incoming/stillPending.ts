import { requireStaffSession } from "../../api/staffApi.ts";
import { AlreadyAnsweredError } from "../../rules/orderAnswers.ts";

/** A screen keeps its list for minutes, in which another device may have answered any order on it. */
export async function assertIsPending(
  orderId: string,
  loadPending: () => Promise<{ id: string }[]>,
  answered: string,
): Promise<void> {
  // Without a session an empty list would say nothing of the order.
  await requireStaffSession();
  if (!(await loadPending()).some(({ id }) => id === orderId)) throw new AlreadyAnsweredError(answered);
}
