/*
 * Records a manual stock movement for one article. Choosing an article fills in its default cost
 * and fetches its current record, from which the hint under the quantity is worked out as the user
 * types. Saving sends the form to the server and reports through onSaved, which closes the sheet
 * and reloads the lists.
 */
import { centsToDecimalText } from "#src/lib/money.ts";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { getAdminInventoryItem, recordAdminInventoryMovement } from "../../api/adminInventoryClient.ts";
import {
  ADMIN_INVENTORY_MANUAL_MOVEMENT_TYPES,
  ADMIN_INVENTORY_MOVEMENT_TYPE_LABELS,
} from "../../rules/inventory/adminInventoryRecords.ts";
import {
  type AdminInventoryMovementForm,
  describeOutcome,
  movementFormToInput,
  validateAdminInventoryMovementForm,
} from "../../rules/inventory/movementForm.ts";
import { namesakeSuffix } from "../../rules/stockTexts.ts";
import { LongChoice } from "../LongChoice.tsx";
import type { Inventory } from "./useInventory.ts";

const TYPES = ADMIN_INVENTORY_MANUAL_MOVEMENT_TYPES.map((value) => ({
  value,
  label: ADMIN_INVENTORY_MOVEMENT_TYPE_LABELS[value],
}));

interface MovementSheetProps {
  inventory: Inventory;
  initial: AdminInventoryMovementForm;
  onSaved(notice: string): void;
  onClose(): void;
}

export function MovementSheet({ inventory, initial, onSaved, onClose }: MovementSheetProps) {
  const { admin } = inventory;
  const form = useForm(initial);
  const articles = offeredArticles(inventory);
  const { ingredientId } = form.values;
  // Undefined while nothing is chosen, or when the article is in neither of the joined lists.
  const listed = articles.find(({ id }) => id === ingredientId);
  // A count is typed as its difference from the stock, which may have changed since the list was loaded.
  const current = useLoad(ingredientId ? () => getAdminInventoryItem(ingredientId) : null, [ingredientId], {
    resetOnChange: true,
  });
  // The fetched record wins, and the listed one fills in until it is there. This relies on
  // resetOnChange above: without it, the stock of the article chosen before could serve for the
  // hint of the new one.
  const chosen = current.data ?? listed;
  // The suffix is worked out against the whole offered list, so that articles sharing a name can
  // be told apart.
  const articleOptions = articles.map((article) => ({
    value: article.id,
    label: article.name + namesakeSuffix(article, articles, admin.branches),
  }));

  // Replaces a unit cost already typed, because the cost belongs to the article. Both values go in
  // one patch, and an article without a known cost starts from 0 cents.
  function chooseArticle(ingredientId: string): void {
    const cost = articles.find(({ id }) => id === ingredientId)?.defaultCostCents ?? 0;
    form.patch({ ingredientId, unitCost: centsToDecimalText(cost) });
  }

  // The notice is built from the server's answer, which carries the article's name. If the call
  // rejects, onSaved is not reached and nothing here closes the sheet.
  async function save(values: AdminInventoryMovementForm): Promise<void> {
    const { movementType, ingredientName } = await recordAdminInventoryMovement(
      movementFormToInput(values),
      admin.api,
    );
    onSaved(`${ADMIN_INVENTORY_MOVEMENT_TYPE_LABELS[movementType]} registrado para ${ingredientName}.`);
  }

  // Closing after a failed save goes through onSaved with an empty notice, which closes the sheet
  // just as onClose does but reloads the lists too. Without an error, closing leaves them as they
  // are.
  return (
    <FormSheet
      title="Registrar movimiento"
      dismissable={false}
      maxWidth={620}
      cancelLabel="Cerrar"
      submitLabel="Registrar"
      savingLabel="Guardando..."
      {...form.sheet({ validate: validateAdminInventoryMovementForm, save })}
      // What failed may have been booked all the same, and the list must show it.
      onClose={() => (form.error ? onSaved("") : onClose())}
    >
      <Field label="Artículo" error={form.errors.ingredientId}>
        <LongChoice options={articleOptions} value={form.values.ingredientId} onChange={chooseArticle} />
      </Field>
      <ChoiceChips label="Tipo" options={TYPES} {...form.choice("movementType")} />
      <Row equal align="start" gap={10}>
        <TextField
          label="Cantidad"
          autoFocus
          inputMode="decimal"
          placeholder="-1, 2.5"
          maxLength={14}
          hint={chosen && describeOutcome(form.values.quantityDelta, chosen)}
          {...form.text("quantityDelta")}
        />
        <AmountField label="Costo unit." maxLength={11} {...form.text("unitCost")} />
      </Row>
      <TextField label="Motivo" multiline placeholder="Conteo, merma, ajuste..." {...form.text("reason")} />
    </FormSheet>
  );
}

/** Every active article, and those that the list shows besides, which may be inactive. */
function offeredArticles({ articles, purchaseArticles }: Inventory) {
  // Drops from the list what the purchase catalogue holds as well, so that no id is offered twice
  // on that account. With A and B listed and A and C in the catalogue, the result is B, A, C. If
  // the catalogue is empty, the listed articles stand alone.
  const listed = articles.filter(({ id }) => !purchaseArticles.some((article) => article.id === id));
  return [...listed, ...purchaseArticles];
}
