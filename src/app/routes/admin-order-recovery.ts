/*
 * Connects the order recovery route to its screen in the back office.
 */
import { OrderRecoveryScreen } from "#src/backoffice/screens/orderRecovery/OrderRecoveryScreen.tsx";

export default OrderRecoveryScreen;
