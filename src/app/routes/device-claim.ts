/*
 * Ties the device claim route to the identity area's pairing screen.
 */
import { DeviceClaimScreen } from "#src/identity/screens/pairing/DeviceClaimScreen.tsx";

export default DeviceClaimScreen;
