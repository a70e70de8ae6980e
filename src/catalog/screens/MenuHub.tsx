import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Mono } from "#src/ui/display/Text.tsx";
import { router } from "#src/ui/navigation/router.ts";
import type { MenuAdmin } from "./useMenuAdmin.ts";

export function MenuHub({ menu }: { menu: MenuAdmin }) {
  const { data } = menu.catalog;
  return (
    <>
      <ListCard>
        <ListRow
          icon="menu"
          title="Categorías"
          subtitle="Organiza y ordena las secciones del menu."
          right={data && <Metric>{`${data.categories.length} categorías`}</Metric>}
          onPress={() => menu.showView("categories")}
        />
      </ListCard>
      <ListCard>
        <ListRow
          icon="bag"
          title="Productos"
          subtitle="Administra platillos, precios y disponibilidad."
          right={data && <Metric>{`${data.products.meta.total} productos`}</Metric>}
          onPress={() => menu.showView("products")}
        />
      </ListCard>
      <ListCard>
        <ListRow
          icon="note"
          title="Recetas"
          subtitle="Vincula recetas e insumos con tus platillos."
          onPress={() => router.push("/admin-recipes")}
        />
      </ListCard>
    </>
  );
}

function Metric({ children }: { children: string }) {
  return (
    <Mono size={13} weight={600} color="ink2">
      {children}
    </Mono>
  );
}
