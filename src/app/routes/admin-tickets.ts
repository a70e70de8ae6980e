/*
 * Links the admin tickets route to the printing area's TicketSettingsScreen.
 */
import { TicketSettingsScreen } from "#src/printing/screens/tickets/TicketSettingsScreen.tsx";

export default TicketSettingsScreen;
