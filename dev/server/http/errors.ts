import type { ContentfulStatusCode } from "hono/utils/http-status";

type ErrorDetails = { code?: string; issues?: string[] };

/** Thrown by a route to answer `{message, code?, issues?}` with the given status. */
export class ApiError extends Error {
  readonly status: ContentfulStatusCode;
  readonly details: ErrorDetails;

  constructor(status: ContentfulStatusCode, message: string, details: ErrorDetails = {}) {
    super(message);
    this.status = status;
    this.details = details;
  }
}

export function badRequest(message: string, code = "VALIDATION_ERROR"): ApiError {
  return new ApiError(400, message, { code });
}

export function notFound(message: string): ApiError {
  return new ApiError(404, message, { code: "NOT_FOUND" });
}

export function conflict(message: string): ApiError {
  return new ApiError(409, message, { code: "CONFLICT" });
}

/** The item with that id, or a 404 with the message. */
export function requireById<Item extends { id: string }>(
  items: readonly Item[],
  id: string,
  missingMessage: string,
): Item {
  const item = items.find((candidate) => candidate.id === id);
  if (!item) throw notFound(missingMessage);
  return item;
}
