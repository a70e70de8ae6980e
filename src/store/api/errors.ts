import { errorMessage } from "#src/lib/errorMessage.ts";

export const ADMIN_OFFLINE_MESSAGE = "Este modulo requiere conexion a internet.";
export const ADMIN_PIN_REQUIRED_MESSAGE = "Confirma tu PIN para continuar.";

/** `place` is where the staff sees whether the server took the request all the same. */
export function unansweredMessage(place: string): string {
  return `El servidor no respondió y puede que sí lo haya registrado. Actualiza y revisa ${place} antes de repetirlo.`;
}

/** The server answered, and the answer was not a success. */
export class BackendApiError extends Error {
  override readonly name = "BackendApiError";
  readonly status: number;
  readonly code: string | null;

  constructor(message: string, status: number, code: string | null = null) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

/** The request never reached the server, or its answer never came back. */
export class AdminApiConnectionError extends Error {
  override readonly name = "AdminApiConnectionError";

  constructor(message = ADMIN_OFFLINE_MESSAGE) {
    super(message);
  }
}

/** There is no session with a role, and no PIN was given to obtain one. */
export class AdminApiPinRequiredError extends Error {
  override readonly name = "AdminApiPinRequiredError";

  constructor(message = ADMIN_PIN_REQUIRED_MESSAGE) {
    super(message);
  }
}

/** What a screen shows of a request that failed. */
export function requestErrorText(error: unknown): string {
  return errorMessage(error, "No se pudo completar la solicitud.");
}
