/*
 * Maps the PIN change route to the identity area's screen.
 */
import { ChangePinScreen } from "#src/identity/screens/changePin/ChangePinScreen.tsx";

export default ChangePinScreen;
