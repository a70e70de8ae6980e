/*
 * A search field and its button in one row, both running onSearch. The caller holds the text, and
 * typing does no more than report through onChangeText.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";

interface SearchBarProps {
  placeholder: string;
  value: string;
  onChangeText(text: string): unknown;
  onSearch(): unknown;
}

export function SearchBar({ onSearch, ...field }: SearchBarProps) {
  return (
    <Row>
      <SearchField {...field} onSubmit={onSearch} style={{ flex: 1 }} />
      <Button variant="secondary" label="Buscar" onPress={onSearch} />
    </Row>
  );
}
