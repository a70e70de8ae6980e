/*
 * Re-exports the back-office employees screen as the default of its route.
 */
import { EmployeesScreen } from "#src/backoffice/screens/employees/EmployeesScreen.tsx";

export default EmployeesScreen;
