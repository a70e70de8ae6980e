import { useState } from "react";
import { failureNotice } from "#src/lib/actionNotice.ts";
import { createLock } from "#src/lib/createLock.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { useBusyKeys } from "../../order/useBusyKeys.ts";
import type { ShowNotice } from "../../service/useRowAction.ts";

type Write = (db: LocalDatabase) => Promise<unknown>;

interface BillWritesInput {
  showNotice: ShowNotice;
  onRefused(): void;
  /** Reads the bill again: also after a refusal, which usually means that another device has changed it. */
  reload(): Promise<unknown>;
}

/** Writes to a bill in the order of the taps, so that a send carries every product tapped before it. */
export function useBillWrites({ showNotice, onRefused, reload }: BillWritesInput) {
  const busy = useBusyKeys();
  const [inTurn] = useState(createLock);

  async function apply(fallbackError: string, write: Write): Promise<void> {
    showNotice(null);
    try {
      await inTurn(async () => write(await getLocalDatabase()));
    } catch (error) {
      showNotice(failureNotice(error, fallbackError));
      onRefused();
    }
    await reload();
  }

  return {
    apply,
    /** As `apply`, with whatever has this key shown as busy. */
    run: (key: string, fallbackError: string, write: Write) =>
      busy.during(key, () => apply(fallbackError, write)),
    busy,
  };
}
