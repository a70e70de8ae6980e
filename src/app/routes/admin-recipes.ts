/*
 * Supplies the recipes route with the screen defined under stock.
 */
import { RecipesScreen } from "#src/stock/screens/recipes/RecipesScreen.tsx";

export default RecipesScreen;
