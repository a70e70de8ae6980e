/*
 * Asks for confirmation to erase the restaurant's data from this device, with the phrase, the PIN
 * and the order of steps left to EraseSheet.
 */
import { Text } from "#src/ui/display/Text.tsx";
import { type EraseRequest, EraseSheet } from "./EraseSheet.tsx";
import { eraseLocalRestaurant } from "./eraseFlows.ts";

const PIN_PROMPT = {
  title: "Autorizar eliminación local",
  description: "Ingresa un PIN local activo para eliminar los datos de este restaurante en el dispositivo.",
};

/**
 * No `acknowledged` is passed, which EraseSheet takes as given, so the phrase alone enables the
 * button. The phrase is written out again in the text below, and the two have to change together.
 */
export function EraseLocalDataSheet(request: EraseRequest) {
  return (
    <EraseSheet
      {...request}
      title="Eliminar datos locales"
      submitLabel="Eliminar"
      refusal="No hay restaurante local para eliminar en este dispositivo."
      phrase="ELIMINAR"
      pinPrompt={PIN_PROMPT}
      erase={eraseLocalRestaurant}
    >
      <Text color="ink2">
        Esta acción borrará de este dispositivo la configuración local, mesas, productos, caja, ventas y
        accesos del restaurante. Es irreversible en este dispositivo. Tu cuenta y los datos en el servidor no
        se eliminan desde aquí.
      </Text>
      <Text weight={600}>Para confirmar, escribe ELIMINAR. Después se solicitará tu PIN local.</Text>
    </EraseSheet>
  );
}
