/*
 * Puts OrdersScreen from the orders area behind the pedidos tab.
 */
import { OrdersScreen } from "#src/orders/screens/pedidos/OrdersScreen.tsx";

export default OrdersScreen;
