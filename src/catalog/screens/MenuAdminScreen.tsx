import { AdminScreen } from "#src/identity/screens/admin/AdminScreen.tsx";
import { CategoryList } from "./categories/CategoryList.tsx";
import { MenuHub } from "./MenuHub.tsx";
import { MenuSheets } from "./MenuSheets.tsx";
import { ProductList } from "./products/ProductList.tsx";
import { type MenuAdmin, useMenuAdmin } from "./useMenuAdmin.ts";

const TEXTS = {
  loading: "Cargando menu",
  loadingMessage: "Consultando categorías y productos.",
  empty: "Configura o sincroniza un restaurante para administrar menu.",
  error: "No se pudo cargar menu",
};

export function MenuAdminScreen() {
  const menu = useMenuAdmin();
  const { view } = menu;
  return (
    <AdminScreen
      {...headerOf(menu)}
      admin={menu.admin}
      load={menu.catalog}
      texts={TEXTS}
      body={view === "hub" && <MenuHub menu={menu} />}
      sheets={<MenuSheets menu={menu} />}
      plainPinSheet
    >
      {() => (view === "categories" ? <CategoryList menu={menu} /> : <ProductList menu={menu} />)}
    </AdminScreen>
  );
}

function headerOf({ view, showView, openSheet }: MenuAdmin) {
  if (view === "hub") return { title: "Menu" };
  return {
    title: view === "categories" ? "Categorías" : "Productos",
    subtitle: "Menu",
    back: { label: "Menú", subView: true, onPress: () => showView("hub") },
    add: { onPress: () => openSheet({ kind: view === "categories" ? "category" : "product" }) },
  };
}
