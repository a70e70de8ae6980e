/*
 * Passes the back-office stations screen on as this route's default export.
 */
import { StationsScreen } from "#src/backoffice/screens/stations/StationsScreen.tsx";

export default StationsScreen;
