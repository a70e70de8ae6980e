/*
 * Records cash put into or taken out of a register's drawer outside a sale. The `type` selects the
 * wording and is sent with the request, but the draft is kept in `cash.drafts.movement` by
 * register alone, so both directions share what was typed. Submitting validates the draft, sends
 * the request and passes the clearing of the draft as a callback.
 */
import { useState } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { validateCashMovementForm } from "../../../rules/cash/cashForms.ts";
import type { CashAdjustmentType } from "../../../rules/cash/cashSummary.ts";
import { CashField } from "../CashField.tsx";
import { addCashAdjustmentRequest } from "../cashRequests.ts";
import type { CashAdmin } from "../useCashAdmin.ts";

/**
 * `as const` keeps the variants and icon names as literal types, which the spread onto `Button`
 * relies on.
 */
const WORDING = {
  cash_in: {
    title: "Ingresar dinero",
    hint: "Agrega efectivo a la caja que no viene de una venta (fondo, devolución, etc.).",
    reasons: ["Fondo adicional", "Recibido de mesero", "Devolución"],
    button: { label: "Registrar ingreso", variant: "primary", icon: "plus" },
  },
  cash_out: {
    title: "Sacar dinero",
    hint: "Retira efectivo de la caja (gasto, propina, retiro a caja fuerte).",
    reasons: ["Gasto / proveedor", "Propina (tip-out)", "Retiro a caja fuerte"],
    button: { label: "Registrar retiro", variant: "ink", icon: "cash" },
  },
} as const;

interface MovementTabProps {
  cash: CashAdmin;
  registerId: string;
  type: CashAdjustmentType;
}

export function MovementTab({ cash, registerId, type }: MovementTabProps) {
  const { title, hint, reasons, button } = WORDING[type];
  const { movement } = cash.drafts;
  const draft = movement.of(registerId);
  // Built on every render, before any validation, because the button needs its busy key. `submit`
  // sends this same object, so what goes out is the draft as last rendered.
  const request = addCashAdjustmentRequest({ ...draft, cashRegisterId: registerId, type });
  const [amountError, setAmountError] = useState<string>();
  // Chips and text field share this one value. Pressing "Devolución" writes it into the field,
  // pressing it again empties it, and typing further text leaves no chip selected, as none equals
  // the value any more.
  const setReason = (reason: string) => movement.change(registerId, { reason });

  function typeAmount(amount: string): void {
    movement.change(registerId, { amount });
    setAmountError(undefined);
  }

  async function submit(): Promise<void> {
    const { valid, errors } = validateCashMovementForm(draft);
    // Set on every submit, so a valid amount also removes an earlier error.
    setAmountError(errors.amount);
    // The last movement's "Retiro registrado." would read as the answer to this one.
    if (!valid) return cash.clearNotice();
    await cash.send(request, () => movement.clear(registerId));
  }

  return (
    <TitledCard title={title} hint={hint}>
      <CashField label="Importe" value={draft.amount} error={amountError} onChangeText={typeAmount} />
      <ChoiceChips<string>
        label="Motivo"
        options={reasons.map((reason) => ({ value: reason, label: reason }))}
        value={draft.reason}
        onChange={(reason) => setReason(reason === draft.reason ? "" : reason)}
      />
      <TextField
        label="Detalle (opcional)"
        placeholder="Describe el motivo"
        value={draft.reason}
        onChangeText={setReason}
      />
      <Button {...button} busy={cash.busyKey === request.busyKey} onPress={submit} />
    </TitledCard>
  );
}
