/*
 * Shows the company's ticket logo as it will print and lets those with permission upload, replace
 * or remove it. The logo comes from the loaded cards, while useTicketLogo supplies the actions and
 * the permission for the organization's scope. The editor's busy flag disables both buttons, so a
 * logo change can't be started while another action of the ticket screen is running.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { LOGO_RECOMMENDED_WIDTH_PX, type TicketLogo } from "../../rules/ticketLogoRules.ts";
import type { TicketCards } from "./scopeCards.ts";
import styles from "./tickets.module.css";
import type { TicketEditor } from "./useTicketEditor.ts";
import { useTicketLogo } from "./useTicketLogo.ts";

/**
 * Sizes in CSS pixels. The width is fixed and the height follows the logo's proportions.
 */
const PREVIEW = { width: 220, minHeight: 24, unknownHeight: 80 };

/**
 * The recommended width is taken from the logo rules, so the advice changes along with them.
 */
const HELP = `PNG, JPEG o WebP de hasta 900 KB. Recomendado: al menos ${LOGO_RECOMMENDED_WIDTH_PX} px de ancho (un logo chico sale chico). Se imprime en blanco y negro, centrado arriba del ticket. Actívalo con "Logo de la empresa" en comanda y en recibo; la impresora de 76 mm no lo imprime.`;

export function LogoPanel({ editor, cards }: { editor: TicketEditor; cards: TicketCards }) {
  const { logo } = cards;
  const actions = useTicketLogo(editor, cards.organization.scopeId);
  return (
    <Stack gap={10} align="start" className={styles.panel}>
      <Text as="h2" size={15} weight={700}>
        Logo de la empresa
      </Text>
      {logo ? (
        <img
          className={styles.logo}
          src={logo.previewPng}
          alt="Vista previa del logo en blanco y negro, como se imprime"
          width={PREVIEW.width}
          height={previewHeight(logo)}
        />
      ) : (
        <Text color="ink2">Todavía no hay logo.</Text>
      )}
      <Muted>{HELP}</Muted>
      {actions.canEdit ? (
        <Row wrap>
          <Button
            variant="secondary"
            icon="plus"
            label={logo ? "Reemplazar logo" : "Subir logo"}
            busy={actions.uploading}
            disabled={editor.busy}
            onPress={actions.choose}
          />
          {logo && (
            <Button
              variant="dangerSoft"
              icon="trash"
              label="Quitar logo"
              busy={actions.removing}
              disabled={editor.busy}
              onPress={actions.remove}
            />
          )}
        </Row>
      ) : (
        <Muted>Solo propietario o administrador pueden cambiar el logo.</Muted>
      )}
    </Stack>
  );
}

/**
 * Scales the height to the fixed preview width: a logo of 440 by 200 gets 220 × 200 / 440 = 100. A
 * very flat one of 2200 by 100 would get 10 and is raised to 24 to stay visible. A size that isn't
 * positive can't be scaled, and a zero width would divide by zero, so it gets 80.
 */
function previewHeight({ width, height }: TicketLogo): number {
  if (width <= 0 || height <= 0) return PREVIEW.unknownHeight;
  return Math.max(PREVIEW.minHeight, Math.round((PREVIEW.width * height) / width));
}
