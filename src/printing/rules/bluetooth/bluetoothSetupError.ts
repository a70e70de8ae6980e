const SETUP_MESSAGES = {
  permission:
    'Este equipo no tiene permiso de Bluetooth ("Dispositivos cercanos"). Autorízalo para imprimir.',
  disabled: "El Bluetooth de este equipo está apagado. Enciéndelo para imprimir.",
  not_paired: "La impresora Bluetooth no está vinculada con este equipo.",
};

type BluetoothSetupReason = keyof typeof SETUP_MESSAGES;

/** What must be done to a printer before a job that failed can print. */
export interface BluetoothSetupNeed {
  printerAddress: string;
  printerName: string;
  reason: BluetoothSetupReason;
}

/** For senders on devices that pair printers themselves. The desktop leaves pairing to Windows. */
export class BluetoothPrinterSetupRequiredError extends Error {
  override readonly name = "BluetoothPrinterSetupRequiredError";
  readonly reason: BluetoothSetupReason;
  readonly printerAddress: string;

  constructor(reason: BluetoothSetupReason, printerAddress: string) {
    super(SETUP_MESSAGES[reason]);
    this.reason = reason;
    this.printerAddress = printerAddress;
  }
}
