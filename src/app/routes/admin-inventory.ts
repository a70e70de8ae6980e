/*
 * Gives the inventory route its component, the stock area's InventoryScreen.
 */
import { InventoryScreen } from "#src/stock/screens/inventory/InventoryScreen.tsx";

export default InventoryScreen;
