/*
 * Presents the checkout area's cash gate screen as this route's default.
 */
import { CashGateScreen } from "#src/checkout/screens/cash/gate/CashGateScreen.tsx";

export default CashGateScreen;
