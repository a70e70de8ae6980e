/*
 * Offers a searchable sheet from which one customer is picked. Each change of the text filters the
 * customers already at hand and also goes to `onSearch`, through which the parent can add more.
 * The matches are worked out on each render, so customers that arrive late appear under the text
 * typed by then. A press on a row only reports the id; closing the sheet is left to the parent.
 */
import { useState } from "react";
import type { CustomerOption } from "#src/customers/rules/customerRecords.ts";
import { Avatar, initialsOf } from "#src/ui/display/Avatar.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { describeCustomerOption, filterCustomerOptions } from "../../rules/pedidos/customerSearch.ts";

interface CustomerPickerSheetProps {
  customers: readonly CustomerOption[];
  /** What it finds beyond `customers` is added to them. */
  onSearch(text: string): void;
  onPick(customerId: string): void;
  onClose(): void;
}

/**
 * Used when `customers` itself is empty, whatever the search text says. With customers at hand but
 * none that match, `NO_MATCHES` is used.
 */
const NO_CUSTOMERS = {
  title: "Sin clientes registrados",
  message: "Agrega clientes desde el módulo de Clientes para seleccionarlos aquí.",
};
const NO_MATCHES = { title: "Sin resultados", message: "Prueba con otro nombre, teléfono o dirección." };

/** Fixed, so that the search field stays in place while the list shrinks. */
const LIST_HEIGHT = "min(380px, 48vh)";

export function CustomerPickerSheet({ customers, onSearch, onPick, onClose }: CustomerPickerSheetProps) {
  const [search, setSearch] = useState("");
  // Not kept in state, as it depends on both the text and the prop. If 80 customers are given and
  // none matches, the list is empty until a search adds one that does.
  const matches = filterCustomerOptions(customers, search);

  // The local text changes at once, so the first matches do not wait for what `onSearch` may find.
  function type(text: string): void {
    setSearch(text);
    onSearch(text);
  }

  return (
    <AdaptiveSheet
      scroll
      title="Agregar cliente"
      subtitle="Busca y selecciona el cliente para esta orden."
      onClose={onClose}
    >
      <SearchField
        autoFocus
        placeholder="Buscar por nombre, teléfono o dirección"
        value={search}
        onChangeText={type}
      />
      <Stack scroll style={{ flex: "none", height: LIST_HEIGHT }}>
        {matches.length === 0 ? (
          <EmptyPanel compact icon="users" {...(customers.length === 0 ? NO_CUSTOMERS : NO_MATCHES)} />
        ) : (
          <ListCard style={{ flex: "none" }}>
            {matches.map((customer) => (
              <ListRow
                key={customer.id}
                left={<Avatar initials={initialsOf(customer.name)} />}
                title={customer.name}
                subtitle={describeCustomerOption(customer)}
                accessibilityLabel={customer.name}
                onPress={() => onPick(customer.id)}
              />
            ))}
          </ListCard>
        )}
      </Stack>
    </AdaptiveSheet>
  );
}
