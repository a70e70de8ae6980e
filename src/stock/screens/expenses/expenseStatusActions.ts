/*
 * Maps an expense's status to the one status change its list entry offers, with the button, the
 * question, the request and the texts for success and failure. Nothing is sent here: the caller
 * asks for confirmation first and then calls `send` with its API options.
 */
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import type { ButtonVariant } from "#src/ui/controls/Button.tsx";
import type { IconName } from "#src/ui/display/Icon.tsx";
import type { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import { deleteAdminExpense, setAdminExpenseStatus } from "../../api/adminExpensesClient.ts";
import type { AdminExpense } from "../../rules/expenses/adminExpenseRecords.ts";

interface StatusAction {
  button: { label: string; variant: ButtonVariant; icon: IconName };
  /**
   * Takes its type from the dialog function, so the two cannot drift apart unnoticed.
   */
  confirm: Parameters<typeof askConfirmation>[0];
  failureTitle: string;
  send(api: AdminApiOptions): Promise<unknown>;
  notice: string;
}

/** Only a draft can be deleted; what was once posted stays on record, cancelled or not. */
export function statusActionOf({ id, status, category }: AdminExpense): StatusAction {
  // Shared by cancelling and restoring, which undo each other. Deleting a draft leaves these
  // options out and so falls to the dialog's own defaults.
  const reversible = { cancelLabel: "Volver", destructive: false };
  switch (status) {
    case "draft":
      return {
        button: { label: "Eliminar", variant: "dangerSoft", icon: "trash" },
        confirm: {
          title: "Eliminar borrador",
          message: `¿Eliminar permanentemente el borrador "${category}"?`,
          confirmLabel: "Eliminar",
        },
        failureTitle: "No se pudo eliminar",
        // The id is captured from the expense, so the caller supplies only the API options.
        send: (api) => deleteAdminExpense(id, api),
        notice: `Borrador ${category} eliminado.`,
      };
    // Cancelling changes the status to voided and keeps the record, which is what makes the
    // restore below possible.
    case "posted":
      return {
        button: { label: "Cancelar", variant: "ghost", icon: "close" },
        confirm: {
          ...reversible,
          title: "Cancelar gasto",
          message: `¿Cancelar el gasto "${category}"? Se conserva en el histórico.`,
          confirmLabel: "Cancelar gasto",
        },
        failureTitle: "No se pudo actualizar",
        send: (api) => setAdminExpenseStatus(id, "voided", api),
        notice: `Gasto ${category} cancelado.`,
      };
    case "voided":
      return {
        button: { label: "Restaurar", variant: "ghost", icon: "switch" },
        confirm: {
          ...reversible,
          title: "Restaurar gasto",
          message: `¿Restaurar el gasto "${category}" como registrado?`,
          confirmLabel: "Restaurar",
        },
        failureTitle: "No se pudo actualizar",
        // Goes back to posted, never to draft, so a restored expense cannot be deleted from here.
        send: (api) => setAdminExpenseStatus(id, "posted", api),
        notice: `Gasto ${category} restaurado.`,
      };
  }
}
