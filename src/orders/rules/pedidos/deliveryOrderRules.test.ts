/*
 * Follows pairs of bill and trip status to the pill and button they produce. An open bill offers
 * editing though its trip is ready: the trip chooses the button only when the bill is neither open
 * nor ready_for_payment.
 */
import { expect, test } from "vitest";
import type { OrderStatus } from "#src/store/rules/orderVocabulary.ts";
import {
  type DeliveryStatus,
  deliveryActionLabel,
  deliveryStatusLabel,
  getDeliveryOrderListAction,
} from "./deliveryOrderRules.ts";

test.each<[OrderStatus, string, string, string]>([
  ["open", "ready", "Lista", "Editar"],
  ["ready_for_payment", "preparing", "En cocina", "Cobrar"],
  ["sent", "preparing", "En cocina", "Lista"],
  ["sent", "ready", "Lista", "En camino"],
  ["paid", "out_for_delivery", "En ruta", "Entregar"],
  ["sent", "delivered", "Entregada", "Cobrar"],
  ["sent", "cancelled", "Cancelada", "Ver"],
  ["sent", "unheard_of", "En cocina", "Ver"],
])("a %s bill whose trip is %s reads %s and offers %s", (status, trip, pill, button) => {
  // The cast lets through a status outside the type, which must fall back to a label instead of
  // throwing.
  const deliveryStatus = trip as DeliveryStatus;
  expect(deliveryStatusLabel(deliveryStatus)).toBe(pill);
  expect(deliveryActionLabel(getDeliveryOrderListAction({ status, deliveryStatus }))).toBe(button);
});
