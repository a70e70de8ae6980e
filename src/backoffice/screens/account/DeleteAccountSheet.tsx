/*
 * Asks for confirmation to delete the account with all its data. It fills the shared EraseSheet
 * with the consequences, a checkbox and an optional reason, and keeps the last two in its own
 * state. EraseSheet checks the phrase and the checkbox, asks for the PIN and then calls back with
 * it, and only then does the deletion start.
 */
import { useState } from "react";
import { WebsiteLink } from "#src/identity/screens/parts/WebsiteLink.tsx";
import { websitePage } from "#src/store/api/website.ts";
import { CheckboxRow } from "#src/ui/controls/Switch.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { type EraseRequest, EraseSheet } from "./EraseSheet.tsx";
import { deleteAccount } from "./eraseFlows.ts";

/**
 * Has to be in capitals, because EraseSheet turns what is typed into capitals before comparing.
 * The instructions print this same constant, so the two can't drift apart.
 */
const PHRASE = "ELIMINAR CUENTA";
/**
 * Feeds both the link and its visible label, so the address shown is the one that opens.
 */
const DETAILS_PATH = "/legal/eliminar-cuenta";

/**
 * Each text is also its React key, so no two may be the same.
 */
const CONSEQUENCES = [
  "• La cuenta queda marcada como cancelada y otros dispositivos vinculados pierden acceso de inmediato.",
  "• Los datos personales y la configuración del restaurante se eliminan dentro de los 30 días siguientes.",
  "• Los registros vinculados a obligaciones fiscales se conservan por el plazo legal aplicable.",
];

const PIN_PROMPT = {
  title: "Autorizar eliminación de cuenta",
  description: "Ingresa el PIN del propietario para eliminar la cuenta y sus datos.",
};

export function DeleteAccountSheet(request: EraseRequest) {
  // Passed on as an explicit false until ticked. Left undefined, EraseSheet would take it as true
  // and the phrase alone would be enough.
  const [acknowledged, setAcknowledged] = useState(false);
  // Not part of the confirmation: an empty reason doesn't hold back the button. It goes to
  // deleteAccount as typed, without trimming, together with the PIN.
  const [reason, setReason] = useState("");
  return (
    <EraseSheet
      {...request}
      title="Eliminar cuenta y datos"
      submitLabel="Eliminar cuenta"
      refusal="Solo el propietario puede eliminar la cuenta."
      phrase={PHRASE}
      acknowledged={acknowledged}
      pinPrompt={PIN_PROMPT}
      erase={(pin) => deleteAccount(pin, reason)}
      below={
        <TextField
          multiline
          label="Motivo (opcional)"
          placeholder="Cuéntanos por qué cierras la cuenta"
          maxLength={500}
          value={reason}
          onChangeText={setReason}
        />
      }
    >
      <Card tone="danger" gap={6}>
        <Text weight={700}>Lo que sucede al confirmar</Text>
        {CONSEQUENCES.map((consequence) => (
          <Text key={consequence} size={13} color="ink2">
            {consequence}
          </Text>
        ))}
        <Muted color="ink2">
          Detalles completos en <WebsiteLink path={DETAILS_PATH} label={websitePage(DETAILS_PATH)} />
        </Muted>
      </Card>
      <CheckboxRow
        label="Entiendo que esta acción no se puede deshacer una vez vencido el período de gracia y que mis empleados perderán acceso al restaurante."
        value={acknowledged}
        onChange={setAcknowledged}
      />
      <Text>
        Para confirmar escribe <strong>{PHRASE}</strong> y después autoriza con el PIN del propietario.
      </Text>
    </EraseSheet>
  );
}
