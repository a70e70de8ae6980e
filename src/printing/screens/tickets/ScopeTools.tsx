/*
 * Provides the extra tools of a scope card: copying the branch's address into the receipt settings
 * and printing sample tickets. A sample is described by its texts and the function that queues it,
 * and one shared button does the rest. It runs through the editor's perform, which receives an
 * action name for the busy state and a function that resolves to the notice. Samples print what is
 * saved, so unsaved changes block them.
 */
import { dangerNotice } from "#src/lib/actionNotice.ts";
import type { LocalDatabase } from "#src/store/database/localDatabase.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { processPrintJob } from "../../data/printJobAgent.ts";
import { queueKitchenSampleTicket, queueReceiptSampleTicket } from "../../data/testPrints.ts";
import { printOutcomeNotice } from "../../rules/jobs/printOutcomeNotice.ts";
import { setOverride } from "../../rules/ticketForm/ticketSettingsForm.ts";
import type { ScopeProps } from "./ScopeEditor.tsx";
import { isDirty } from "./scopeCards.ts";
import styles from "./tickets.module.css";

/**
 * What sets one sample apart from another. queue stores the job and resolves to its id, which is
 * then used to process that very job.
 */
interface Sample {
  label: string;
  hint: string;
  printed: string;
  queue(db: LocalDatabase, scopeId: string): Promise<string>;
}

const RECEIPT_SAMPLE: Sample = {
  label: "Imprimir recibo de prueba",
  hint: "Imprime un recibo de ejemplo en la impresora de caja, con lo guardado y el logo. No crea ninguna venta.",
  printed: "Recibo de prueba impreso.",
  queue: queueReceiptSampleTicket,
};

const KITCHEN_SAMPLE: Sample = {
  label: "Imprimir prueba",
  hint: "Imprime una comanda de ejemplo en la impresora de esta estación, con lo guardado.",
  printed: "Comanda de prueba impresa.",
  queue: queueKitchenSampleTicket,
};

/**
 * The outcome text for the case in which the processing finds no job to print.
 */
const NOTHING_TO_PRINT = dangerNotice("No hay trabajos pendientes para imprimir.");

export function BranchTools(props: ScopeProps) {
  const { editor, card } = props;
  // Trimmed so that an address made of spaces counts as missing, which disables the button and
  // shows the explanation.
  const address = editor.branch?.address.trim();
  return (
    <Stack gap={14} className={styles.panel}>
      <Stack gap={6} align="start">
        <Button
          variant="secondary"
          label="Copiar dirección de la sucursal"
          disabled={!address}
          onPress={() => editor.edit(card, setOverride(card.draft, "receipt", "address", address))}
        />
        {!address && <Muted>La sucursal no tiene dirección registrada en este equipo.</Muted>}
      </Stack>
      <SampleButton {...props} sample={RECEIPT_SAMPLE} action="receipt:test" />
    </Stack>
  );
}

/**
 * The scope id is part of the action name, so with several stations on screen only the pressed
 * button shows as busy.
 */
export function StationTest(props: ScopeProps) {
  return (
    <div className={styles.panel}>
      <SampleButton {...props} sample={KITCHEN_SAMPLE} action={`${props.card.scopeId}:test`} />
    </div>
  );
}

function SampleButton({
  editor,
  cards,
  card,
  sample,
  action,
}: ScopeProps & { sample: Sample; action: string }) {
  // The organization's card counts too, because its settings are inherited by this scope and an
  // unsaved change there would be missing from the sample.
  const unsaved = isDirty(card) || isDirty(cards.organization);

  async function print() {
    const db = await getLocalDatabase();
    // Queues first and then processes by the returned id, so the sample prints even if older jobs
    // are waiting, and those are left alone.
    const outcome = await processPrintJob(db, await sample.queue(db, card.scopeId));
    return printOutcomeNotice(outcome, sample.printed, NOTHING_TO_PRINT);
  }

  return (
    <Stack gap={6} align="start">
      <Button
        variant="secondary"
        icon="print"
        label={sample.label}
        busy={editor.runningAction === action}
        disabled={editor.busy || unsaved}
        onPress={() => editor.perform(action, print)}
      />
      <Muted>
        {unsaved ? "Guarda los cambios para probar con ellos: la prueba usa lo guardado." : sample.hint}
      </Muted>
    </Stack>
  );
}
