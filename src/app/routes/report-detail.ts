/*
 * Delivers the reports area's detail screen as the default of this route.
 */
import { ReportDetailScreen } from "#src/reports/screens/detail/ReportDetailScreen.tsx";

export default ReportDetailScreen;
