/*
 * Lists the recipes with a search and a filter, and hosts the sheets opened from the list.
 * `useRecipes` is called once here, and the resulting book goes to every card and sheet, so they
 * share the loaded data, the open sheet and the busy state. A press on a card changes the book,
 * and the matching sheet is then drawn from it. Search and filter live in this screen and don't
 * touch the loaded list.
 */
import { useState } from "react";
import { AdminScreen, BACK_TO_MENU } from "#src/identity/screens/admin/AdminScreen.tsx";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { countText } from "#src/lib/text.ts";
import { SegmentedControl } from "#src/ui/controls/SegmentedControl.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { filterRecipes, RECIPE_FILTER_LABELS, type RecipeFilter } from "../../rules/recipes/recipeRules.ts";
import { DishLinkSheet } from "./DishLinkSheet.tsx";
import { ProductionSheet } from "./ProductionSheet.tsx";
import { RecipeCard } from "./RecipeCard.tsx";
import { RecipeSheet } from "./RecipeSheet.tsx";
import { type Recipes, useRecipes } from "./useRecipes.ts";

const TEXTS = {
  loading: "Cargando recetas",
  empty: "Vincula esta tablet para administrar recetas.",
  error: "No se pudo cargar recetas",
};

/**
 * Built once for the module, since the labels don't depend on any state.
 */
const FILTERS = optionsFromLabels(RECIPE_FILTER_LABELS);

export function RecipesScreen() {
  const book = useRecipes();
  const [search, setSearch] = useState("");
  const [filter, setFilter] = useState<RecipeFilter>("all");
  // Computed on every render, even before the data has arrived, hence the empty list as a
  // fallback.
  const shown = filterRecipes(book.load.data?.recipes ?? [], search, filter);

  // `recipes` is the full list and `shown` the filtered one, and the empty card needs both. With
  // 12 recipes and no match it blames the filter; with none at all it invites to create the first.
  // The pill counts what is shown. The add button opens the recipe sheet without a detail, which
  // makes it a new recipe.
  return (
    <AdminScreen
      admin={book.admin}
      load={book.load}
      title="Recetas"
      subtitle="Gestiona recetas y su consumo de inventario"
      back={BACK_TO_MENU}
      add={{ tone: "accent", onPress: () => book.open({ kind: "recipe" }) }}
      texts={TEXTS}
      sheets={<OpenSheet book={book} />}
    >
      {({ recipes }) => (
        <>
          <ConsumptionCard book={book} />
          <Section title="Recetas" right={<Pill>{countText(shown.length, "receta")}</Pill>}>
            <SearchField placeholder="Buscar por nombre..." value={search} onChangeText={setSearch} />
            <SegmentedControl
              accessibilityLabel="Filtro"
              options={FILTERS}
              value={filter}
              onChange={setFilter}
            />
            {shown.map((recipe) => (
              <RecipeCard key={recipe.id} book={book} recipe={recipe} />
            ))}
            {shown.length > 0 ? (
              <Muted align="center">Las recetas activas descuentan inventario al vender.</Muted>
            ) : (
              <EmptyCard
                message={
                  recipes.length === 0
                    ? "Sin recetas. Crea la primera para descontar inventario por venta."
                    : "Sin recetas que coincidan con el filtro actual."
                }
              />
            )}
          </Section>
        </>
      )}
    </AdminScreen>
  );
}

/**
 * Starts the stock update from recent sales. While it runs the row is disabled, so a second press
 * can't start another, and a spinner takes the place of the chevron.
 */
function ConsumptionCard({ book: { consuming, consumeSales } }: { book: Recipes }) {
  return (
    <ListCard>
      <ListRow
        icon="refresh"
        tone="accent"
        title="Sincronizar consumo de ventas"
        subtitle="Actualiza existencias con ventas recientes"
        right={consuming && <Spinner />}
        chevron={!consuming}
        disabled={consuming}
        onPress={consumeSales}
      />
    </ListCard>
  );
}

/**
 * Turns the book's `sheet` value into the matching component, or into nothing when none is open.
 * As there is a single value, one sheet at most is drawn by this component.
 */
function OpenSheet({ book }: { book: Recipes }) {
  const { sheet } = book;
  if (!sheet) return null;
  // Without a detail the sheet creates a recipe; with one it edits that recipe.
  if (sheet.kind === "recipe") return <RecipeSheet book={book} detail={sheet.detail} />;
  // The two components take the same props, so picking one is enough. Any kind other than "recipe"
  // and "dish" lands on the production sheet, so a new kind needs its own branch before this line.
  const Sheet = sheet.kind === "dish" ? DishLinkSheet : ProductionSheet;
  return <Sheet book={book} recipe={sheet.recipe} />;
}
