/*
 * Edits the invoice number, the date and the lines of a purchase inside a form owned by the
 * caller. Nothing is kept in local state: a change to the lines builds a new `items` array and
 * sets it on the form, which renders the boxes again. Each box looks at the other lines too, to
 * block an article that one of them has taken and to know whether it may be removed. The wording
 * object supplies the texts and two switches that change how the boxes behave.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { AmountField, TextField } from "#src/ui/fields/TextField.tsx";
import type { Form } from "#src/ui/hooks/useForm.ts";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { AdminInventoryItem } from "../../rules/inventory/adminInventoryRecords.ts";
import {
  MAX_INVOICE_LENGTH,
  MAX_PURCHASE_LINES,
  newPurchaseLine,
  type SupplierPurchaseForm,
  type SupplierPurchaseFormLine,
  withArticle,
} from "../../rules/suppliers/purchaseForm.ts";
import { readCents, readQuantity } from "../../rules/typedNumbers.ts";
import { LongChoice } from "../LongChoice.tsx";
import styles from "../stock.module.css";

type Line = SupplierPurchaseFormLine;
type FieldTexts = { label?: string; placeholder?: string };

/** The inventory and the directory take the same purchase, each in its own words. */
export interface PurchaseWording {
  invoicePlaceholder: string;
  lineTitle: string;
  articleLabel(article: AdminInventoryItem): string;
  quantity: FieldTexts;
  unitCost: FieldTexts;
  removeLabel: string;
  /** The only line has no remove button at all, rather than a disabled one. */
  hidesLastRemove?: boolean;
  /** Choosing an article leaves alone a cost that was already typed. */
  keepsTypedCost?: boolean;
}

export interface PurchaseFieldsProps {
  form: Form<SupplierPurchaseForm>;
  /** Of any branch: each line offers those of the form's. */
  articles: readonly AdminInventoryItem[];
  wording: PurchaseWording;
}

/** The invoice, the date and the lines of a purchase. */
export function PurchaseFields(props: PurchaseFieldsProps) {
  const { form, wording } = props;
  const lines = form.values.items;
  // Titles follow the position while React keys follow the line. When the second of three lines is
  // removed, the third is retitled with a 2 but keeps its key, and so its mounted box. The add
  // button stops at MAX_PURCHASE_LINES.
  return (
    <>
      <Row equal align="start" gap={10}>
        <TextField
          label="Factura"
          placeholder={wording.invoicePlaceholder}
          maxLength={MAX_INVOICE_LENGTH}
          {...form.text("invoiceNumber")}
        />
        <TextField label="Fecha" placeholder="YYYY-MM-DD" {...form.text("occurredAt")} />
      </Row>
      <Field accessibilityLabel="Partidas" error={form.errors.items}>
        <Row justify="between">
          <Text size={15} weight={700}>
            Partidas
          </Text>
          <Button
            variant="secondary"
            size="sm"
            icon="plus"
            label="Agregar"
            disabled={lines.length >= MAX_PURCHASE_LINES}
            onPress={() => form.set("items", [...lines, newPurchaseLine()])}
          />
        </Row>
        {lines.map((line, index) => (
          <LineBox key={line.key} {...props} line={line} title={`${wording.lineTitle} ${index + 1}`} />
        ))}
      </Field>
    </>
  );
}

function LineBox({
  form,
  articles,
  wording,
  line,
  title,
}: PurchaseFieldsProps & { line: Line; title: string }) {
  const { items: lines, branchId } = form.values;
  // Lines are compared by object identity, so `line` has to be the very object held in
  // `form.values.items`. With a copy, the line would count among its own others, its own article
  // would show as taken, and changes would match nothing.
  const others = lines.filter((other) => other !== line);
  // The line's own article is left out on purpose. With lines on A, B and C, the first one gets
  // {B, C}, so A stays selectable there while B and C are disabled.
  const taken = new Set(others.map(({ ingredientId }) => ingredientId));
  // Undefined until the line points to a known article; the quantity field then shows no unit.
  const article = articles.find(({ id }) => id === line.ingredientId);
  /** The one message for all the lines doesn't tell which of them it means. */
  const isRefused = Boolean(form.errors.items);
  // An article used by another line stays in the list but disabled, which keeps one article from
  // being chosen on two lines. Those of other branches are left out altogether.
  const options = articles
    .filter((article) => article.branchId === branchId)
    .map((article) => ({
      value: article.id,
      label: wording.articleLabel(article),
      disabled: taken.has(article.id),
    }));

  // Replaces this line with a new object and keeps the order and the other line objects as they
  // are. The spread carries the key over, so the box stays mounted and the field keeps its focus
  // while somebody types.
  function change(changes: Partial<Line>): void {
    form.set(
      "items",
      lines.map((other) => (other === line ? { ...line, ...changes } : other)),
    );
  }

  // Removing sets `others`, and the button is disabled or hidden when that is empty, so one line
  // remains. A field is marked only when the form has an error on the lines and its own text can't
  // be read: if just the second line has an unreadable cost, just that cost is marked.
  return (
    <Stack role="group" aria-label={title} className={styles.well} gap={10}>
      <Row justify="between">
        <Text weight={700}>{title}</Text>
        {(others.length > 0 || !wording.hidesLastRemove) && (
          <Button
            variant="ghost"
            size="sm"
            icon="trash"
            label={wording.removeLabel}
            disabled={others.length === 0}
            onPress={() => form.set("items", others)}
          />
        )}
      </Row>
      <LongChoice
        accessibilityLabel="Artículo"
        options={options}
        value={line.ingredientId}
        onChange={(chosen) => change(withArticle(line, chosen, articles, wording.keepsTypedCost ?? false))}
      />
      <Row equal align="start" gap={10}>
        <TextField
          {...wording.quantity}
          right={article && <Muted style={{ paddingRight: 8 }}>{article.unit_code}</Muted>}
          inputMode="decimal"
          maxLength={13}
          invalid={isRefused && readQuantity(line.quantity) === null}
          value={line.quantity}
          onChangeText={(quantity) => change({ quantity })}
        />
        <AmountField
          {...wording.unitCost}
          maxLength={11}
          invalid={isRefused && readCents(line.unitCost) === null}
          value={line.unitCost}
          onChangeText={(unitCost) => change({ unitCost })}
        />
      </Row>
    </Stack>
  );
}
