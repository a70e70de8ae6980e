/*
 * Points the suppliers route at the stock area's SuppliersScreen.
 */
import { SuppliersScreen } from "#src/stock/screens/suppliers/SuppliersScreen.tsx";

export default SuppliersScreen;
