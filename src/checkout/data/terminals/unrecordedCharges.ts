import * as read from "#src/lib/readers.ts";
import { deleteSecret, getSecret, setSecret } from "#src/store/session/secrets.ts";
import type { TerminalCharge } from "../../rules/terminalCharges.ts";

// A charge waits here from the terminal's reply until its payment is committed. The database may be the
// very thing that fails, so it waits in the secure store, a file of its own, and in memory besides.

/** By order. Null hides what the secure store still has. */
const inMemory = new Map<string, TerminalCharge | null>();

const keyOf = (orderId: string) => `tolmar.unrecordedCharge.${orderId}`;

const terminalCharge: read.Reader<TerminalCharge> = read.record({
  paymentId: read.nonEmptyText,
  orderId: read.nonEmptyText,
  status: read.oneOf(["approved", "pending_integrated"]),
  amount: read.number,
  tipAmount: read.number,
  lineIds: read.list(read.text),
  externalReference: read.text,
  paymentTerminalId: read.text,
});

export async function findUnrecordedCharge(orderId: string): Promise<TerminalCharge | null> {
  const known = inMemory.get(orderId);
  if (known !== undefined) return known;
  return read.attempt(terminalCharge, await readStored(orderId));
}

async function readStored(orderId: string): Promise<unknown> {
  return read.parseJson(await getSecret(keyOf(orderId)).catch(() => null));
}

/**
 * Until the terminal answers, its id waits in the charge's place, for the next start alone. It stays there when the
 * request fails, because all of them do in a page that is being closed.
 */
export async function keepAskedTerminal(orderId: string, terminalId: string): Promise<void> {
  inMemory.set(orderId, null);
  await setSecret(keyOf(orderId), JSON.stringify(terminalId)).catch(() => {});
}

/** The terminal whose answer never reached the page that asked it. Given once, and never where the cashier was told. */
export async function takeInterruptedTerminal(orderId: string): Promise<string | null> {
  const wasTold = inMemory.has(orderId);
  const terminalId = read.attempt(read.nonEmptyText, await readStored(orderId));
  if (terminalId) await forgetUnrecordedCharge(orderId);
  return wasTold ? null : terminalId;
}

/** Never rejects: nothing may come between a charged card and the attempt to store its payment. */
export async function keepUnrecordedCharge(charge: TerminalCharge): Promise<void> {
  inMemory.set(charge.orderId, charge);
  await setSecret(keyOf(charge.orderId), JSON.stringify(charge)).catch(() => {});
}

/** Never rejects: the payment stands, and storing it again would change nothing. */
export async function forgetUnrecordedCharge(orderId: string): Promise<void> {
  await deleteSecret(keyOf(orderId)).then(
    () => inMemory.delete(orderId),
    () => inMemory.set(orderId, null),
  );
}
