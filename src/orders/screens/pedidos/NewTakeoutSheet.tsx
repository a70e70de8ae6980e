/*
 * Starts a takeout order, with a customer or as a general sale. The parent holds the chosen
 * customer as an id, and only the open or closed state of the picker is kept here. The button in
 * the customer section opens the picker, and a choice there goes up to the parent and closes the
 * picker again. The order itself is created by the parent when the sheet is submitted.
 */
import { useState } from "react";
import type { CustomerOption } from "#src/customers/rules/customerRecords.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { describeCustomerOption } from "../../rules/pedidos/customerSearch.ts";
import { CustomerPickerSheet } from "./CustomerPickerSheet.tsx";

interface NewTakeoutSheetProps {
  visible: boolean;
  customers: readonly CustomerOption[];
  /** Empty for none, here and in `onSelectCustomer`. */
  selectedCustomerId: string;
  onSelectCustomer(customerId: string): void;
  onSearchCustomers(text: string): void;
  onClose(): void;
  /**
   * Gets no customer, because the parent already knows the id from `onSelectCustomer`.
   */
  onCreateOrder(): void;
}

export function NewTakeoutSheet(props: NewTakeoutSheetProps) {
  const { visible, customers, selectedCustomerId, onSelectCustomer, onClose, onCreateOrder } = props;
  // The picker is drawn only while this and `visible` are both true. It sits beside the sheet and
  // not inside it, so without the second condition it could stay up after the sheet is hidden.
  const [picking, setPicking] = useState(false);
  // The row needs the full record, so an id that is not in `customers` is drawn as no customer.
  // Someone found through a search must therefore stay in that list after being picked.
  const customer = customers.find(({ id }) => id === selectedCustomerId);

  // The picker does not close itself after a choice, so that is done here. Removing the customer
  // goes straight to `onSelectCustomer`, as no picker is open then.
  function pick(customerId: string): void {
    onSelectCustomer(customerId);
    setPicking(false);
  }

  return (
    <>
      <AdaptiveSheet
        closeButton
        visible={visible}
        title="Nueva orden para llevar"
        subtitle="Captura directa al mostrador. Asigna un cliente si quieres ligarla a su historial."
        footer={<Button full submit label="Crear orden" />}
        onSubmit={onCreateOrder}
        onClose={onClose}
      >
        <Section title="Cliente (opcional)">
          <ListCard>
            {customer ? (
              <ListRow
                icon="user"
                tone="accent"
                title={customer.name}
                subtitle={describeCustomerOption(customer)}
                actions={
                  <IconButton
                    icon="close"
                    accessibilityLabel="Quitar cliente"
                    onPress={() => onSelectCustomer("")}
                  />
                }
              />
            ) : (
              <ListRow
                icon="user"
                title="Sin cliente seleccionado"
                subtitle="La orden se creará como venta general."
              />
            )}
          </ListCard>
          <Button
            full
            variant="secondary"
            icon="search"
            label={customer ? "Cambiar cliente" : "Agregar cliente"}
            onPress={() => setPicking(true)}
          />
        </Section>
      </AdaptiveSheet>
      {visible && picking && (
        <CustomerPickerSheet
          customers={customers}
          onSearch={props.onSearchCustomers}
          onPick={pick}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  );
}
