import { askConfirmation } from "#src/ui/overlays/dialogs.ts";

/** A rejection reaches the customer at once and can't be taken back, and its button stands beside "Aceptar". */
export function askRejection(customer: string): Promise<boolean> {
  return askConfirmation({
    title: "¿Rechazar este pedido?",
    message: `${customer} verá que el restaurante no lo aceptó.`,
    cancelLabel: "Volver",
    confirmLabel: "Sí, rechazar",
    destructive: true,
  });
}
