/*
 * Lets the welcome route render the identity area's WelcomeScreen.
 */
import { WelcomeScreen } from "#src/identity/screens/welcome/WelcomeScreen.tsx";

export default WelcomeScreen;
