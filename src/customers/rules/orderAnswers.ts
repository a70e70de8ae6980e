/** The order no longer awaits an answer, so the list that still shows it is out of date. */
export class AlreadyAnsweredError extends Error {}

export const ONLINE_ORDER_ANSWERED = "El pedido publico ya fue resuelto.";
export const QR_ORDER_ANSWERED = "El pedido QR ya fue resuelto.";

/** Rejecting it would tell the customer "no" and leave the dishes on a bill. */
export const ORDER_ALREADY_IMPORTED = "Este pedido ya está en una cuenta. Presiona Aceptar para confirmarlo.";
