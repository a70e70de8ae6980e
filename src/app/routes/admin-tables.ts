/*
 * Serves the back-office table administration screen as the route's default export.
 */
import { TablesAdminScreen } from "#src/backoffice/screens/tables/TablesAdminScreen.tsx";

export default TablesAdminScreen;
