// No screen leads here.

import { roundHalfUp } from "#src/lib/numbers.ts";
import * as read from "#src/lib/readers.ts";
import type { BusinessAssistantAction } from "./businessAssistant.ts";

const GIFT_CARD_REMINDER = {
  name: "Recordatorio gift cards por vencer",
  messageTemplate: "Hola {{name}}, tienes saldo disponible que vence pronto. Te esperamos para aprovecharlo.",
};

const REACTIVATION = {
  name: "Reactivacion clientes inactivos",
  messageTemplate: "Hola {{name}}, te extranamos. Tenemos novedades para tu próxima visita.",
};

const contactPayload = read.lenientRecord({
  segmentId: read.textOr<string>("inactive"),
  channel: read.oneOfOr(["sms", "email"], "whatsapp"),
  template: read.textOr<string>("inactive_customers"),
});

/** The campaign that a suggestion to contact customers stands for. */
export function contactCampaignOf(action: BusinessAssistantAction) {
  const { segmentId, channel, template } = contactPayload(action.payload);
  return { segmentId, channel, ...(template === "gift_card_expiring" ? GIFT_CARD_REMINDER : REACTIVATION) };
}

/** 15 % more, to two decimals, and never less than one unit. */
export function raisedStockMinimum(minimum: number): number {
  return roundHalfUp(Math.max(minimum * 100 + 1, minimum * 115, 100)) / 100;
}
