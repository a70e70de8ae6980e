/**
 * Holds the Spanish texts for moving a table's bill, merging two bills and passing a bill to
 * another waiter. The list of kinds is the source of the type, and the text tables are keyed by
 * that type, so a screen looks its text up by kind. Only the success message and the merge
 * confirmation are put together from table numbers or names.
 */
export const TABLE_ACTION_KINDS = ["move", "merge", "transfer"] as const;

export type TableActionKind = (typeof TABLE_ACTION_KINDS)[number];

/**
 * A kind added to the list fails to compile until each of these tables has a text for it.
 */
type Texts = Readonly<Record<TableActionKind, string>>;

export const TABLE_ACTION_BLOCK_TITLE = "Mesa";

export const TABLE_ACTION_LABELS: Texts = {
  move: "Cambiar de mesa",
  merge: "Juntar con otra mesa",
  transfer: "Pasar a otro mesero",
};

export const TABLE_ACTION_PICKER_TITLES: Texts = {
  move: "¿A qué mesa la pasas?",
  merge: "¿Con qué mesa la juntas?",
  transfer: "¿A quién le pasas la cuenta?",
};

export const TABLE_ACTION_EMPTY_TEXT: Texts = {
  move: "No hay mesas libres.",
  merge: "No hay otras mesas con cuenta abierta.",
  transfer: "No hay otros meseros activos.",
};

export const TABLE_ACTION_PIN_REASONS: Texts = {
  move: "Autoriza un gerente: la cuenta es de otro mesero.",
  merge: "Autoriza un gerente: la cuenta es de otro mesero.",
  transfer: "Autoriza un gerente para pasar la cuenta.",
};

const SUCCESS_OPENINGS: Texts = {
  move: "Cuenta pasada a la Mesa",
  merge: "Mesas juntadas en la Mesa",
  transfer: "Cuenta pasada a",
};

/** `target` is the table's number, or the waiter's name. */
export function tableActionSuccessMessage(kind: TableActionKind, target: string): string {
  // The openings end without a space: "move" to 7 gives "Cuenta pasada a la Mesa 7".
  return `${SUCCESS_OPENINGS[kind]} ${target}`;
}

/**
 * One table can hold several bills, so source and target may be the same; naming it twice would
 * read oddly.
 */
export function mergeConfirmationTitle(source: string, target: string): string {
  if (source === target) return `Juntar las cuentas de la Mesa ${target}`;
  return `Juntar Mesa ${source} con Mesa ${target}`;
}

/** A table that has other bills does not become free. */
export function mergeConfirmationBody(source: string, target: string, hasOtherBills: boolean): string {
  const outcome = hasOtherBills
    ? `Esta cuenta pasa a la otra cuenta de la Mesa ${target}`
    : `Lo de la Mesa ${source} pasa a la cuenta de la Mesa ${target} y la Mesa ${source} queda libre`;
  return `${outcome}. Lo que ya se envió a cocina no se vuelve a imprimir.`;
}
