/*
 * Draws the search field and the category tabs of a filter it does not hold: typing and pressing
 * call the filter's setters, and the result returns as a new prop. It is drawn again only when
 * that filter object changes.
 */
import { memo } from "react";
import { TabPill } from "#src/ui/controls/Chip.tsx";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import type { MenuFilter } from "./useMenuFilter.ts";

export const MenuFilterBar = memo(function MenuFilterBar({ filter }: { filter: MenuFilter }) {
  return (
    <Stack gap={8}>
      <SearchField placeholder="Buscar producto" value={filter.search} onChangeText={filter.setSearch} />
      <Row scroll role="tablist" aria-label="Categorías">
        {filter.categories.map(({ id, name, count }) => (
          <TabPill
            key={id}
            label={`${name} ${count}`}
            active={id === filter.categoryId}
            onPress={() => filter.setCategoryId(id)}
          />
        ))}
      </Row>
    </Stack>
  );
});
