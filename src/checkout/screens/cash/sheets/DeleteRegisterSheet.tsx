/*
 * Asks for a reason and then a confirmation before requesting that a register be deleted. The
 * reason lives in this component, so it is lost when the sheet unmounts.
 */
import { useState } from "react";
import { Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { askConfirmation } from "#src/ui/overlays/dialogs.ts";
import type { CashAdminRegister } from "../../../rules/cash/cashRecords.ts";
import { deleteCashRegisterRequest } from "../cashRequests.ts";
import type { CashAdmin } from "../useCashAdmin.ts";
import { RequestSheet } from "./RequestSheet.tsx";

const TITLE = "Eliminar caja";

export function DeleteRegisterSheet({ cash, register }: { cash: CashAdmin; register: CashAdminRegister }) {
  const [reason, setReason] = useState("");
  // Shown both in the sheet and in the confirmation, so the two cannot differ.
  const message = `Se eliminará ${register.name}. Si tiene historial, se desactivara para conservar cortes y movimientos.`;

  async function submit(): Promise<void> {
    const confirmed = await askConfirmation({
      title: TITLE,
      message,
      confirmLabel: "Eliminar",
      destructive: true,
    });
    // Closing is left to `send` as a callback. Declining the confirmation sends nothing and leaves
    // the sheet open with the reason still typed.
    if (confirmed) await cash.send(deleteCashRegisterRequest(register.id, reason), cash.closeSheet);
  }

  return (
    <RequestSheet cash={cash} title={TITLE} submitLabel={TITLE} submitVariant="danger" onSubmit={submit}>
      <Text color="ink2">{message}</Text>
      <TextField
        autoFocus
        label="Motivo"
        placeholder="Ej. cambio de equipo"
        value={reason}
        onChangeText={setReason}
      />
    </RequestSheet>
  );
}
