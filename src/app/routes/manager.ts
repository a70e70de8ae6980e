/*
 * Takes the manager screen from reports and exports it as the route's default.
 */
import { ManagerScreen } from "#src/reports/screens/manager/ManagerScreen.tsx";

export default ManagerScreen;
