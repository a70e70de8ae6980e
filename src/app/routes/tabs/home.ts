/*
 * Fills the home tab with HomeScreen, which lives under reports.
 */
import { HomeScreen } from "#src/reports/screens/home/HomeScreen.tsx";

export default HomeScreen;
