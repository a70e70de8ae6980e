/*
 * Resolves the tokenized public ordering route to the customers area's storefront screen.
 */
import { PublicOrderingScreen } from "#src/customers/screens/storefront/PublicOrderingScreen.tsx";

export default PublicOrderingScreen;
