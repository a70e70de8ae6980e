/*
 * Collects the authorizer's PIN and submits it to the recovery hook, which holds the value, the
 * error and the busy state.
 */
import type { FormEvent } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { PinCodeInput } from "#src/ui/fields/PinCodeInput.tsx";
import type { OrderRecovery } from "./useOrderRecovery.ts";

export function RecoveryPinCard({ recovery }: { recovery: OrderRecovery }) {
  function submit(event: FormEvent): void {
    // Keeps the browser from submitting the form itself, which would reload the page and lose the
    // state.
    event.preventDefault();
    // The result isn't awaited here; it comes back through the hook's view and pinError.
    void recovery.authorize();
  }

  // noValidate turns off the browser's own validation messages, leaving the notice to report a
  // refused PIN.
  return (
    <form noValidate onSubmit={submit} style={{ width: "100%", maxWidth: 480, marginInline: "auto" }}>
      <Card gap={14}>
        <Display as="h2" size={22}>
          Autorizar consulta
        </Display>
        <Muted size={13}>
          Captura PIN de gerente, administrador o propietario para revisar mesas pagadas y abrir su cobro.
        </Muted>
        <PinCodeInput
          autoFocus
          accessibilityLabel="PIN autorizador"
          value={recovery.pin}
          error={recovery.pinError !== null}
          onChangeText={recovery.setPin}
        />
        <Notice tone="danger">{recovery.pinError}</Notice>
        <Button submit full icon="check" label="Entrar" busy={recovery.authorizing} />
      </Card>
    </form>
  );
}
