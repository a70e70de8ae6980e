/*
 * Turns the catalog's named MenuAdminScreen export into the route's default export.
 */
import { MenuAdminScreen } from "#src/catalog/screens/MenuAdminScreen.tsx";

export default MenuAdminScreen;
