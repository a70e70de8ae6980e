import { badRequest } from "./errors.ts";
import type { RouteContext } from "./routes.ts";

export type Json = Record<string, unknown>;

export function isJsonObject(value: unknown): value is Json {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** The objects of a list; anything that is not a list has none. */
export function objectsOf(value: unknown): Json[] {
  return Array.isArray(value) ? value.filter(isJsonObject) : [];
}

export async function readBody(c: RouteContext): Promise<Json> {
  const body: unknown = await c.req.json().catch(() => null);
  if (!isJsonObject(body)) throw badRequest("El cuerpo de la solicitud no es válido.");
  return body;
}

/**
 * A reader answers the named member of a body, or refuses the request with a 400 that names it.
 * With a fallback, an absent member takes that value, which is what a PATCH needs.
 */
function memberReader<Value>(read: (value: unknown) => Value | undefined) {
  return (body: Json, name: string, fallback?: Value): Value => {
    const value = body[name] === undefined ? fallback : read(body[name]);
    if (value === undefined) throw badRequest(`El campo ${name} no es válido.`);
    return value;
  };
}

const trimmed = (value: unknown) => (typeof value === "string" ? value.trim() : undefined);

/** Trimmed and not empty. */
export const text = memberReader((value) => trimmed(value) || undefined);

/** Trimmed; may be empty. */
export const anyText = memberReader(trimmed);

export const textOrNull = memberReader((value) => (value === null ? null : trimmed(value)));

export const number = memberReader((value) => (typeof value === "number" ? value : undefined));

export const integer = memberReader((value) => (Number.isInteger(value) ? Number(value) : undefined));

export const flag = memberReader((value) => (typeof value === "boolean" ? value : undefined));

export const object = memberReader((value) => (isJsonObject(value) ? value : undefined));

export const objectList = memberReader((value) =>
  Array.isArray(value) && value.every(isJsonObject) ? value : undefined,
);

export const textList = memberReader((value) =>
  Array.isArray(value) && value.every((item) => typeof item === "string") ? value : undefined,
);

export function oneOf<const Value extends string>(
  body: Json,
  name: string,
  allowed: readonly Value[],
  fallback?: Value,
): Value {
  return memberReader((value) => allowed.find((option) => option === value))(body, name, fallback);
}
