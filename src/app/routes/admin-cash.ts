/*
 * Makes the checkout area's cash administration screen the route's default export.
 */
import { CashAdminScreen } from "#src/checkout/screens/cash/CashAdminScreen.tsx";

export default CashAdminScreen;
