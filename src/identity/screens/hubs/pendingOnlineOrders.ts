import { createContext } from "react";

/** How many online orders await confirmation: counted once, for the tab bar and the sub-tabs alike. */
export const PendingOnlineOrders = createContext(0);
