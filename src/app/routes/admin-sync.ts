/*
 * Offers the sync administration screen as the default export of its route.
 */
import { SyncAdminScreen } from "#src/sync/screens/admin/SyncAdminScreen.tsx";

export default SyncAdminScreen;
