/*
 * Attaches the order route to OrderScreen from the orders area.
 */
import { OrderScreen } from "#src/orders/screens/order/OrderScreen.tsx";

export default OrderScreen;
