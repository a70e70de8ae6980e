/*
 * Forwards the checkout area's ChargeScreen as the default export of this route.
 */
import { ChargeScreen } from "#src/checkout/screens/charge/ChargeScreen.tsx";

export default ChargeScreen;
