/*
 * Shows the branch, status, search and category controls above the product list. It holds no
 * state: values come from the menu's filter, and a change goes back through changeFilter, carrying
 * just the fields that control touches.
 */
import { Chip } from "#src/ui/controls/Chip.tsx";
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { Grid, Row, Stack } from "#src/ui/layout/Stack.tsx";
import { CATALOG_STATUS_LABELS } from "../../rules/catalogFilter.ts";
import type { MenuAdmin } from "../useMenuAdmin.ts";

/**
 * Built once, as the module loads, because the labels do not depend on props.
 */
const STATUS_OPTIONS = optionsFromLabels(CATALOG_STATUS_LABELS);
/**
 * Stands before the real categories as the choice of not filtering by one. Picking another branch
 * returns the category filter to this choice, since a category chosen for the old branch could
 * leave the new one's list empty.
 */
const ALL_CATEGORIES = { id: "", name: "Todas" };

export function ProductFilters({ menu }: { menu: MenuAdmin }) {
  const { filter, changeFilter, categories } = menu;
  return (
    <Stack gap={10}>
      <BranchSelector
        branches={menu.admin.branches}
        selectedBranchId={filter.branchId}
        onChange={(branchId) => changeFilter({ branchId, categoryId: "" })}
      />
      <Grid minWidth={300}>
        <SegmentedControl
          accessibilityLabel="Estado"
          options={STATUS_OPTIONS}
          value={filter.status}
          onChange={(status) => changeFilter({ status })}
        />
        <SearchField
          placeholder="Buscar producto"
          value={filter.search}
          onChangeText={(search) => changeFilter({ search })}
        />
      </Grid>
      <Row scroll role="group" aria-label="Categoría">
        {[ALL_CATEGORIES, ...categories].map(({ id, name }) => (
          <Chip
            key={id}
            label={name}
            active={id === filter.categoryId}
            onPress={() => changeFilter({ categoryId: id })}
          />
        ))}
        {categories.length === 0 && <Muted>Sin categorías.</Muted>}
      </Row>
    </Stack>
  );
}
