/*
 * Sets the identity area's StartScreen as the default of the index route.
 */
import { StartScreen } from "#src/identity/screens/signIn/StartScreen.tsx";

export default StartScreen;
