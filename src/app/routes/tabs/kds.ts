/*
 * Shows the orders area's KitchenDisplayScreen on the kds tab.
 */
import { KitchenDisplayScreen } from "#src/orders/screens/kitchen/KitchenDisplayScreen.tsx";

export default KitchenDisplayScreen;
