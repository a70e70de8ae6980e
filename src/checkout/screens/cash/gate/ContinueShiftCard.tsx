/*
 * Offers to carry on in the old shift, first as a single button and then as a form asking for a
 * reason. The card owns just the expanded state; the form, the PIN prompt and `submit` come from
 * `useContinueShift` through the props.
 */
import { useState } from "react";
import { AuthorizationPinModal } from "#src/identity/screens/authorization/AuthorizationPinModal.tsx";
import { Button } from "#src/ui/controls/Button.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { InView } from "#src/ui/layout/InView.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { ShiftContinuation } from "./useContinueShift.ts";

const TITLE = "Continuar en el turno de ayer";

export function ContinueShiftCard({ form, prompt, submit }: ShiftContinuation) {
  const [expanded, setExpanded] = useState(false);

  // Resets the form to the values it already holds, so the typed reason is kept and shows again if
  // the card is reopened.
  function collapse(): void {
    form.reset(form.values);
    setExpanded(false);
  }

  // The PIN modal stands outside the expanded branch, so switching between button and form does
  // not unmount it. The reason's own error takes precedence over the form's general one, as both
  // share the field.
  return (
    <TitledCard
      title={TITLE}
      hint="Las ventas de hoy se mezclarán con el corte de ayer. Requiere motivo y autorización de gerente, administrador o propietario; queda registrado en auditoría y vale solo por hoy."
    >
      {expanded ? (
        <>
          <TextField
            autoFocus
            label="Motivo"
            placeholder="Ej. ayer no se pudo hacer corte"
            value={form.values.reason}
            error={form.errors.reason ?? form.error}
            onChangeText={(reason) => form.reset({ reason })}
          />
          <InView>
            <Row wrap>
              <Button
                variant="danger"
                label={form.saving ? "Autorizando…" : "Continuar con autorización"}
                disabled={form.saving}
                onPress={submit}
              />
              <Button variant="ghost" label="Cancelar" disabled={form.saving} onPress={collapse} />
            </Row>
          </InView>
        </>
      ) : (
        <Button full variant="secondary" label={TITLE} onPress={() => setExpanded(true)} />
      )}
      <AuthorizationPinModal {...prompt} />
    </TitledCard>
  );
}
