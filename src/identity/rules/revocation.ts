/** The code with which the server refuses a device that was unlinked. */
export const DEVICE_REVOKED_CODE = "DEVICE_REVOKED";
export const DEVICE_REVOKED_MESSAGE =
  "Este dispositivo fue desvinculado desde el panel. Vuelve a vincularlo.";

export class BackendDeviceRevokedError extends Error {
  override readonly name = "BackendDeviceRevokedError";

  constructor(message = DEVICE_REVOKED_MESSAGE) {
    super(message);
  }
}
