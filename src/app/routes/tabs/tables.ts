/*
 * Places the orders area's floor screen, TablesScreen, on the tables tab.
 */
import { TablesScreen } from "#src/orders/screens/floor/TablesScreen.tsx";

export default TablesScreen;
