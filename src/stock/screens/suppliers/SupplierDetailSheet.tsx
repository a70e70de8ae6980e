/*
 * Shows one supplier in a sheet, with contact data, actions and past purchases. The header is
 * drawn from the supplier record straight away, while the body follows the state of
 * `directory.history`: loading, error or ready. Editing and buying are passed up to the owner,
 * whereas closing the sheet and cancelling a purchase go directly to the shared directory.
 */
import { formatDayMonth } from "#src/lib/dates.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { SectionLabel, Text } from "#src/ui/display/Text.tsx";
import { Grid, Row, Stack } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { branchLabel } from "../../rules/stockTexts.ts";
import type { AdminSupplier, AdminSupplierPurchase } from "../../rules/suppliers/adminSupplierRecords.ts";
import { EntryList } from "../Entry.tsx";
import { PurchaseEntry } from "../purchases/PurchaseEntry.tsx";
import { SupplierStatusPill } from "./SupplierEntry.tsx";
import type { Suppliers } from "./useSuppliers.ts";

interface SupplierDetailSheetProps {
  /**
   * The result of the suppliers hook as it stands, which gives this sheet the same history,
   * branches and permissions as the list behind it.
   */
  directory: Suppliers;
  supplier: AdminSupplier;
  onEdit(supplier: AdminSupplier): unknown;
  onBuy(supplier: AdminSupplier): unknown;
}

/**
 * "Editar" depends on `canMutate`, but "Compra" does not: someone who may not change the supplier
 * can still be offered a purchase.
 */
export function SupplierDetailSheet({ directory, supplier, onEdit, onBuy }: SupplierDetailSheetProps) {
  const { state } = directory.history;
  // Whether the sheet is open is the directory's state. Clearing it there also takes away the
  // supplier id that the purchase history is loaded for.
  const close = () => directory.openDetail(null);
  // An error replaces the whole body, contact card and buttons included. The title, the status
  // pill and the close button stay, so the sheet can still be left.
  return (
    <AdaptiveSheet
      icon="building"
      title={supplier.name}
      subtitle={branchLabel(directory.admin.branches, supplier.branchId)}
      headerRight={<SupplierStatusPill supplier={supplier} />}
      maxWidth={600}
      footer={<Button full variant="secondary" label="Cerrar" onPress={close} />}
      onClose={close}
    >
      {state.status === "loading" && <LoadingPanel compact title="Cargando detalle" />}
      {state.status === "error" && <Notice tone="danger">{state.error}</Notice>}
      {state.status === "ready" && (
        <>
          <ContactCard supplier={supplier} />
          <Row equal gap={10}>
            {directory.canMutate(supplier) && (
              <Button variant="secondary" icon="edit" label="Editar" onPress={() => onEdit(supplier)} />
            )}
            <Button icon="plus" label="Compra" onPress={() => onBuy(supplier)} />
          </Row>
          <Section title="Historial de compras">
            <Purchases directory={directory} purchases={state.data.purchases} />
          </Section>
        </>
      )}
    </AdaptiveSheet>
  );
}

function ContactCard({ supplier }: { supplier: AdminSupplier }) {
  // An empty value is replaced by a phrase built from the label and drawn in another ink. A phone
  // of "" under "Teléfono" reads "Sin teléfono".
  const pair = (label: string, value: string) => (
    <Stack gap={2}>
      <SectionLabel style={{ margin: 0 }}>{label}</SectionLabel>
      <Text selectable color={value ? "ink1" : "ink3"}>
        {value || `Sin ${label.toLowerCase()}`}
      </Text>
    </Stack>
  );
  return (
    <Card>
      <Grid columns={2}>
        {pair("Contacto", supplier.contactName)}
        {pair("Teléfono", supplier.phone)}
      </Grid>
      {pair("Correo", supplier.email)}
      {pair("Notas", supplier.notes)}
    </Card>
  );
}

/**
 * Lists the purchases given, taking the branch names and the cancelling from the directory. The
 * branch shown is the one of the purchase, which need not be the supplier's own.
 */
function Purchases({
  directory: { admin, history },
  purchases,
}: {
  directory: Suppliers;
  purchases: AdminSupplierPurchase[];
}) {
  // The busy mark is asked for per purchase, so cancelling one does not depend on the state of its
  // neighbours.
  const cancelButton = (purchase: AdminSupplierPurchase) => (
    <Button
      variant="dangerSoft"
      size="sm"
      icon="close"
      label="Cancelar compra"
      busy={history.isCancelling(purchase)}
      onPress={() => history.cancel(purchase)}
    />
  );
  // The title falls back to the day and month when the invoice number is empty. Cancelling is
  // offered while the status is "received"; for another status `action` is `false`.
  return (
    <EntryList empty="Sin compras registradas.">
      {purchases.map((purchase) => (
        <PurchaseEntry
          key={purchase.id}
          purchase={purchase}
          title={purchase.invoiceNumber || formatDayMonth(purchase.occurredAt)}
          context={branchLabel(admin.branches, purchase.branchId)}
          action={purchase.status === "received" && cancelButton(purchase)}
        />
      ))}
    </EntryList>
  );
}
