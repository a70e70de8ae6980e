/*
 * Hands the back-office devices screen to the router as default export.
 */
import { DevicesScreen } from "#src/backoffice/screens/devices/DevicesScreen.tsx";

export default DevicesScreen;
