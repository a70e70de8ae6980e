/*
 * Shows the menu's categories as cards with buttons to edit, move and delete them. It holds no
 * state: the list comes from `menu`, and moving or deleting is left to the category actions, which
 * also tell `menu` about the change. Editing opens the category sheet through `menu` with the
 * category as its content.
 */
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { AdminCatalogCategory } from "../../rules/catalogRecords.ts";
import { CardAction } from "../CardAction.tsx";
import { CardHeading } from "../CardHeading.tsx";
import type { MenuAdmin } from "../useMenuAdmin.ts";
import { deleteCategory, moveCategory } from "./categoryActions.ts";

export function CategoryList({ menu }: { menu: MenuAdmin }) {
  // Without categories there is nothing to map, so a hint on creating the first one takes the
  // place of the list.
  if (menu.categories.length === 0)
    return <EmptyCard message="Sin categorías. Crea la primera con el boton +." />;
  return menu.categories.map((category) => (
    <CategoryCard key={category.id} menu={menu} category={category} />
  ));
}

/**
 * The step passed to `moveCategory` is -1 for up and 1 for down. In the detail line, a branch
 * without a known name is shown by its id: 3 products in a branch called Centro read "Centro · 3
 * productos".
 */
function CategoryCard({ menu, category }: { menu: MenuAdmin; category: AdminCatalogCategory }) {
  const { name, branchId, itemCount, active } = category;
  return (
    <Card accessibilityLabel={name}>
      <CardHeading
        name={name}
        detail={`${branchNameOf(menu.admin.branches, branchId) ?? branchId} · ${itemCount} productos`}
        active={active}
        status={active ? "Activa" : "Inactiva"}
      />
      <Row wrap>
        <CardAction
          icon="edit"
          label="Editar"
          onPress={() => menu.openSheet({ kind: "category", category })}
        />
        <CardAction icon="chevUp" label="Subir" onPress={() => moveCategory(menu, category, -1)} />
        <CardAction icon="chevDown" label="Bajar" onPress={() => moveCategory(menu, category, 1)} />
        <CardAction
          variant="dangerSoft"
          icon="trash"
          label="Eliminar"
          onPress={() => deleteCategory(menu, category)}
        />
      </Row>
    </Card>
  );
}
