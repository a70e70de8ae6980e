/** The whole message of a Bluetooth job whose printer has no outgoing serial port. */
export const BT_NOT_PAIRED = "TOLMAR_BT_NOT_PAIRED";

/** Begins the message of every other failed Bluetooth job; a blank and the detail follow. */
export const BT_PRINT_FAILED = "TOLMAR_BT_PRINT_FAILED:";
