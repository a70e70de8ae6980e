/**
 * Readers turn a value from outside into a typed one. They know no wording: `reply` takes the
 * messages, so that one reader serves clients that word their failures differently.
 *
 *   import * as read from "./readers.ts";
 *   const shelf = read.record({ id: read.text, notes: read.textOr(""), tags: read.list(read.text) });
 *   type Shelf = read.Result<typeof shelf>;
 *   read.reply(shelf, body, "Respuesta incompleta.");
 */
export type Reader<T> = (value: unknown, key: string) => T;

export type Result<R> = R extends Reader<infer T> ? T : never;

export interface ReplyMessages {
  /** For a value that had to be an object or a list. */
  invalid: string;
  invalidField(key: string): string;
}

class Mismatch extends Error {
  readonly wording: (messages: ReplyMessages) => string;

  constructor(wording: (messages: ReplyMessages) => string) {
    super("Respuesta invalida.");
    this.wording = wording;
  }
}

/** Reads a whole reply or throws with the message of the first mismatch. One text words them all. */
export function reply<T>(reader: Reader<T>, value: unknown, messages: ReplyMessages | string): T {
  try {
    return reader(value, "");
  } catch (error) {
    if (!(error instanceof Mismatch)) throw error;
    throw new Error(typeof messages === "string" ? messages : error.wording(messages));
  }
}

/** Reads a value, or gives null when it doesn't fit. */
export function attempt<T>(reader: Reader<T>, value: unknown): T | null {
  return or(reader, null)(value, "");
}

/** The parsed text; null when there is none or it is not JSON. */
export function parseJson(json: string | null | undefined): unknown {
  try {
    return JSON.parse(json ?? "");
  } catch {
    return null;
  }
}

/** An object that is not a list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

// Required values: anything else fails the reply, naming the field.

/** A required value with a test of the caller's own. */
export function satisfying<T>(accepts: (value: unknown) => value is T): Reader<T> {
  return (value, key) => {
    if (accepts(value)) return value;
    throw new Mismatch((messages) => messages.invalidField(key));
  };
}

const isText = (value: unknown): value is string => typeof value === "string";
const isNumber = (value: unknown): value is number => Number.isFinite(value);
const isBoolean = (value: unknown): value is boolean => typeof value === "boolean";

export const text = satisfying(isText);
export const nonEmptyText = satisfying((value): value is string => isText(value) && value !== "");
export const number = satisfying(isNumber);
export const boolean = satisfying(isBoolean);

/** One of the given values. With a `message`, that is what an unlisted text fails with. */
export function oneOf<const T>(values: readonly T[], message?: string): Reader<T> {
  const listed = satisfying((value): value is T => values.includes(value as T));
  return (value, key) => {
    if (message && isText(value) && !values.includes(value as T)) throw new Mismatch(() => message);
    return listed(value, key);
  };
}

/** Null, or what the reader accepts. An absent value still fails. */
export function nullable<T>(reader: Reader<T>): Reader<T | null> {
  return (value, key) => (value === null ? null : reader(value, key));
}

/** The fallback for null or an absent value; any other value must fit the reader. */
export function optional<T, const F>(reader: Reader<T>, fallback: F): Reader<T | F> {
  return (value, key) => (value === null || value === undefined ? fallback : reader(value, key));
}

// Values with a default: these never fail, and can be called on a value directly.

/** The fallback for whatever the reader refuses. An `undefined` fallback leaves the field out. */
export function or<T, const F>(reader: Reader<T>, fallback: F): Reader<T | F> {
  return (value, key) => {
    try {
      return reader(value, key);
    } catch (error) {
      if (error instanceof Mismatch) return fallback;
      throw error;
    }
  };
}

function withDefault<T>(accepts: (value: unknown) => value is T) {
  return <F extends T | null | undefined>(fallback: F) =>
    (value: unknown): T | F =>
      accepts(value) ? value : fallback;
}

export const textOr = withDefault(isText);
export const numberOr = withDefault(isNumber);
export const booleanOr = withDefault(isBoolean);
export const textOrEmpty = textOr<string>("");
export const textOrNull = textOr(null);
export const filledTextOrNull = (value: unknown): string | null =>
  isText(value) && value.trim() ? value : null;
export const numberOrZero = numberOr<number>(0);
export const numberOrNull = numberOr(null);
export const isTrue = (value: unknown): boolean => value === true;
export const notFalse = (value: unknown): boolean => value !== false;
export const recordOrEmpty = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

export function oneOfOr<const T, const F>(values: readonly T[], fallback: F): (value: unknown) => T | F {
  return (value) => (values.includes(value as T) ? (value as T) : fallback);
}

// Lists and records. Any function of a value is a reader too: `String` and `Boolean` convert.

/** Each element through the reader; a value that is not a list counts as an empty one. */
export function list<T>(element: Reader<T>): Reader<T[]> {
  return (value, key) => (Array.isArray(value) ? value.map((item) => element(item, key)) : []);
}

export function requiredList<T>(element: Reader<T>): Reader<T[]> {
  return (value, key) => {
    if (!Array.isArray(value)) throw new Mismatch((messages) => messages.invalid);
    return list(element)(value, key);
  };
}

/** A required object, taken with all its members unchecked. A list passes, and then lacks every field. */
export function anyRecord(value: unknown): Record<string, unknown> {
  if (typeof value !== "object" || value === null) throw new Mismatch((messages) => messages.invalid);
  return value as Record<string, unknown>;
}

interface Renamed<T> {
  wireName: string;
  reader: Reader<T>;
}

/** A field that travels under another name, which is also the name that a failure tells. */
export function from<T>(wireName: string, reader: Reader<T>): Renamed<T> {
  return { wireName, reader };
}

type Shape = Record<string, Reader<unknown> | Renamed<unknown>>;
type Field<F> = F extends Renamed<infer T> ? T : Result<F>;
type Flat<T> = { [K in keyof T]: T[K] };
export type Fields<S extends Shape> = Flat<
  { [K in keyof S as undefined extends Field<S[K]> ? never : K]: Field<S[K]> } & {
    [K in keyof S as undefined extends Field<S[K]> ? K : never]?: Field<S[K]>;
  }
>;

/** A required object. Fields are read in the shape's order; those that it doesn't name are dropped. */
export function record<S extends Shape>(shape: S): (value: unknown) => Fields<S> {
  const fields = Object.entries(shape).map(([name, field]) => ({
    name,
    ...(typeof field === "function" ? from(name, field) : field),
  }));
  return (value) => {
    const source = anyRecord(value);
    const result: Record<string, unknown> = {};
    for (const { name, wireName, reader } of fields) {
      const member = reader(source[wireName], wireName);
      if (member !== undefined) result[name] = member;
    }
    return result as Fields<S>;
  };
}

/** Checks some fields ahead of their turn, so that theirs is the mismatch that a failure tells. */
export function checkingFirst<T>(shape: Shape, reader: Reader<T>): Reader<T> {
  const check = record(shape);
  return (value, key) => {
    check(value);
    return reader(value, key);
  };
}

/** As `record`, but a value that is not an object reads as an empty one. */
export function lenientRecord<S extends Shape>(shape: S): (value: unknown) => Fields<S> {
  const reader = record(shape);
  return (value) => reader(recordOrEmpty(value));
}

/** One member of a required object: `member("units", list(unit))`. */
export function member<T>(name: string, reader: Reader<T>): Reader<T> {
  return (value) => reader(anyRecord(value)[name], name);
}

/** Reads, then reshapes: for a field whose default or meaning depends on its neighbours. */
export function map<T, U>(reader: Reader<T>, convert: (value: T) => U): Reader<U> {
  return (value, key) => convert(reader(value, key));
}
