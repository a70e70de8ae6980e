/*
 * Routes printer status to the screen that the printing area defines.
 */
import { PrinterStatusScreen } from "#src/printing/screens/printers/PrinterStatusScreen.tsx";

export default PrinterStatusScreen;
