/*
 * Collects the reason for opening the drawer by hand and sends the request for the given branch.
 * The reason is normalized before anything is sent, and errors appear at the field.
 */
import { Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { CASH_DRAWER_REASON_MAX, normalizeDrawerReason } from "../../../rules/cash/cashDrawerRules.ts";
import { openCashDrawerRequest } from "../cashRequests.ts";
import type { CashAdmin } from "../useCashAdmin.ts";
import { RequestSheet } from "./RequestSheet.tsx";

export function OpenDrawerSheet({ cash, branchId }: { cash: CashAdmin; branchId: string }) {
  const form = useForm({ reason: "" });
  // Null clears the error. The request also receives this function, so a complaint about the
  // reason can land at the field as well.
  const showAtField = (message: string | null) => form.setErrors({ reason: message });

  async function submit(): Promise<void> {
    // The normalized reason is what gets sent, not the raw text. A rejected one returns before
    // `send`, and an accepted one first clears any earlier error.
    const normalized = normalizeDrawerReason(form.values.reason);
    if (!normalized.ok) return showAtField(normalized.error);
    showAtField(null);
    await cash.send(
      openCashDrawerRequest({ branchId, reason: normalized.reason }, showAtField),
      cash.closeSheet,
    );
  }

  return (
    <RequestSheet cash={cash} title="Abrir cajón" submitLabel="Abrir cajón" onSubmit={submit}>
      <Text color="ink2">
        Captura el motivo. Un gerente, administrador o propietario debe autorizar y la apertura queda en
        auditoría.
      </Text>
      <TextField
        autoFocus
        label={`Motivo (máx. ${CASH_DRAWER_REASON_MAX} caracteres)`}
        placeholder="Ej. dar cambio a un cliente"
        maxLength={CASH_DRAWER_REASON_MAX}
        {...form.text("reason")}
      />
    </RequestSheet>
  );
}
