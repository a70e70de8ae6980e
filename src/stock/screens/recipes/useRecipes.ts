/*
 * Holds the state and actions behind the recipe administration screen. One load brings recipes,
 * articles, units and dishes together, and a change to a recipe ends in `changed`, which stores a
 * notice and reloads them. The notice waits in a ref until new data arrives, so the message and
 * the updated lists show up together. A single `sheet` value says which sheet is open, and row
 * actions run through `admin.runRowAction`, which is given an id for each.
 */
import { useEffect, useRef, useState } from "react";
import { listWholeAdminMenu } from "#src/catalog/api/catalogListing.ts";
import { canManageMenu } from "#src/catalog/rules/menuAccess.ts";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import { listAdminInventoryUnits, listWholeAdminInventory } from "../../api/adminInventoryClient.ts";
import {
  deleteAdminRecipe,
  getAdminRecipeDetail,
  listWholeAdminRecipes,
  syncAdminRecipeConsumption,
} from "../../api/adminRecipesClient.ts";
import type { AdminRecipe, AdminRecipeDetail } from "../../rules/recipes/adminRecipeRecords.ts";
import { describeConsumption } from "../../rules/recipes/recipeRules.ts";

const GATE = { allows: canManageMenu, refusal: "Tu rol no permite administrar recetas." };
/**
 * Syncing consumption belongs to no row, so it borrows a fixed id. `consuming` asks `isBusy` about
 * the same id, so the two uses must stay equal.
 */
const CONSUMPTION_RUN = "consumption";

/**
 * Editing passes the detail fetched from the server, while the other two kinds need just the
 * recipe record the caller already has.
 */
type RecipeSheet =
  { kind: "recipe"; detail?: AdminRecipeDetail } | { kind: "dish" | "production"; recipe: AdminRecipe };

export type Recipes = ReturnType<typeof useRecipes>;

export function useRecipes() {
  const admin = useAdminScreen({ gate: GATE });
  const { api, setNotice } = admin;
  const [sheet, setSheet] = useState<RecipeSheet | null>(null);
  /** A sheet that had to wait for the server never replaces one opened meanwhile. */
  const open = (next: RecipeSheet) => setSheet((shown) => shown ?? next);

  async function fetchAll() {
    // A failed unit list becomes an empty one and the load goes on. A failure of the recipes, the
    // articles or the dishes rejects the whole load.
    const [recipes, articles, units, dishes] = await Promise.all([
      listWholeAdminRecipes(api),
      listWholeAdminInventory(api),
      listAdminInventoryUnits(api).catch(() => []),
      listWholeAdminMenu(undefined, api),
    ]);
    return { recipes, articles, units, dishes };
  }

  const load = useAdminLoad(admin, fetchAll);

  // A notice appears with the lists that follow its change, and leaves with the next ones.
  const nextNotice = useRef("");
  // Taking the notice also empties the ref. After `changed("A")`, the next data shows "A", and the
  // load after that shows "".
  useEffect(() => {
    setNotice(nextNotice.current);
    nextNotice.current = "";
  }, [load.data, setNotice]);

  // The ref must be filled before the reload starts, because the effect reads it when the data
  // changes. A second change before then replaces the first notice.
  function changed(notice: string): Promise<void> {
    nextNotice.current = notice;
    return load.reload();
  }

  // The sheet opens after the detail has arrived, so a failed request opens nothing.
  const edit = ({ id }: AdminRecipe) =>
    admin.runRowAction({
      id,
      failureTitle: "No se pudo abrir la receta",
      run: async () => open({ kind: "recipe", detail: await getAdminRecipeDetail(id, api) }),
    });

  const remove = ({ id, name }: AdminRecipe) =>
    admin.runRowAction({
      id,
      confirm: {
        title: "Eliminar receta",
        message: `¿Eliminar "${name}"? Esta acción no se puede deshacer.`,
        confirmLabel: "Eliminar",
      },
      failureTitle: "No se pudo eliminar",
      // The chain returns the reload's promise, so the action lasts until the lists have been
      // fetched again, not just until the delete is accepted.
      run: () => deleteAdminRecipe(id, api).then(() => changed(`Receta ${name} eliminada.`)),
    });

  const consumeSales = () =>
    admin.runRowAction({
      id: CONSUMPTION_RUN,
      failureTitle: "No se pudo sincronizar",
      async run() {
        const result = await syncAdminRecipeConsumption({}, api);
        // The dialog is not awaited, so the action ends without waiting for someone to dismiss it.
        void showAlert("Consumo sincronizado", describeConsumption(result));
      },
    });

  return {
    admin,
    load,
    sheet,
    open,
    close: () => setSheet(null),
    changed,
    /** What follows a sheet's successful save. */
    finish(notice: string): void {
      // The sheet goes away at once, and the reload continues behind it without the caller
      // waiting.
      setSheet(null);
      void changed(notice);
    },
    edit,
    remove,
    consumeSales,
    consuming: admin.isBusy(CONSUMPTION_RUN),
  };
}
