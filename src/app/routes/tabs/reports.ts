/*
 * Loads the reports tab from the report catalog's ReportsScreen.
 */
import { ReportsScreen } from "#src/reports/screens/catalog/ReportsScreen.tsx";

export default ReportsScreen;
