/*
 * Takes the correction of an order line from its loaded options to the saved and reported change.
 * Loaded options stay in state until the correction is saved or closed; a blocked line only leaves
 * its reason as the account's message. Saving turns the draft into changes, writes them inside the
 * authorization and then reports. A failure to open ends in the account's message, while a failure
 * to save reaches the caller.
 */
import { useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { correctOrderLine } from "../../../data/lines/lineCorrection.ts";
import { loadLineCorrectionOptions } from "../../../data/lines/lineCorrectionOptions.ts";
import {
  type CorrectionDraft,
  changesInDraft,
  correctionAmount,
} from "../../../rules/order/correctionDraft.ts";
import type {
  LineCorrectionOptions,
  LineCorrectionResult,
} from "../../../rules/order/lineCorrectionRules.ts";
import { linePinTexts, type OrderAccount } from "./useOrderAccount.ts";

export function useLineCorrection({ load, busy, authorization, setMessage, reportWithNotice }: OrderAccount) {
  const [options, setOptions] = useState<LineCorrectionOptions | null>(null);

  async function open({ id }: { id: string }): Promise<void> {
    try {
      const loaded = await loadLineCorrectionOptions(await getLocalDatabase(), id);
      if (loaded.blockedReason) setMessage(loaded.blockedReason);
      else setOptions(loaded);
    } catch (error) {
      setMessage(errorMessage(error, "No se pudo abrir la correccion."));
    }
  }

  /** A refusal rejects, for the correction sheet to show. */
  async function save(line: LineCorrectionOptions, draft: CorrectionDraft): Promise<void> {
    // A reason made of blanks is refused before anyone is asked for a PIN.
    if (!draft.reason.trim()) throw new Error("Escribe el motivo de la correccion.");
    const changes = changesInDraft(line, draft);
    await busy.during(`correct:${line.lineId}`, async () => {
      // Filled from inside the authorized callback. It stays undefined when that callback never
      // runs, and then nothing is reported and the options stay open.
      let result: LineCorrectionResult | undefined;
      await authorization.run(
        {
          action: "order.line.correct",
          amount: correctionAmount(line, draft),
          ...linePinTexts(line.productName),
        },
        async (db, authorizedByUserId) => {
          result = await correctOrderLine(db, { ...changes, lineId: line.lineId, authorizedByUserId });
        },
      );
      if (result) await report(line, result);
    });
  }

  async function report(
    { lineId }: LineCorrectionOptions,
    { summary, requiresKitchenReprint }: LineCorrectionResult,
  ): Promise<void> {
    // The correction is already written at this point, so its options are dropped without waiting
    // for the reload.
    setOptions(null);
    await load.loadAll();
    // Without a summary, a colleague has made the same correction while the sheet was open.
    const done = summary ? `Linea corregida: ${summary}.` : "La línea ya estaba corregida así.";
    // Left unawaited so that saving does not wait for a printer; without a kitchen ticket the
    // message alone is enough.
    if (requiresKitchenReprint) void reportWithNotice(done, lineId, "CAMBIO");
    else setMessage(done);
  }

  return { options, open, save, close: () => setOptions(null) };
}
