/*
 * Assigns the back-office hub's MoreScreen to the tab called more.
 */
import { MoreScreen } from "#src/backoffice/screens/hub/MoreScreen.tsx";

export default MoreScreen;
