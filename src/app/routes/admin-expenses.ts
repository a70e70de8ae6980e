/*
 * Binds the expenses route to the screen kept under stock.
 */
import { ExpensesScreen } from "#src/stock/screens/expenses/ExpensesScreen.tsx";

export default ExpensesScreen;
