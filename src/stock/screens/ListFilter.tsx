/*
 * Shows a status control above a search row and holds no state of its own: values come from filter
 * and changes go back through its setters. Typing only calls setSearch, while onSearch runs on
 * submit or from the button.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";

/**
 * Status is inferred from filter.status alone. NoInfer keeps the setter and the labels from
 * widening it, so a label record that lacks a status doesn't compile.
 */
interface ListFilterProps<Status extends string> {
  filter: {
    status: Status;
    search: string;
    setStatus(status: NoInfer<Status>): unknown;
    setSearch(text: string): unknown;
  };
  statusLabels: Record<NoInfer<Status>, string>;
  placeholder: string;
  onSearch(): unknown;
}

/** The status and the search by which the server narrows a list. */
export function ListFilter<Status extends string>({
  filter,
  statusLabels,
  placeholder,
  onSearch,
}: ListFilterProps<Status>) {
  return (
    <>
      <SegmentedControl
        accessibilityLabel="Estado"
        options={optionsFromLabels(statusLabels)}
        value={filter.status}
        onChange={filter.setStatus}
      />
      <Row>
        <SearchField
          placeholder={placeholder}
          value={filter.search}
          onChangeText={filter.setSearch}
          onSubmit={onSearch}
          style={{ flex: 1 }}
        />
        <Button variant="secondary" label="Buscar" onPress={onSearch} />
      </Row>
    </>
  );
}
