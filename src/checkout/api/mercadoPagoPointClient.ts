/*
 * Creates a Mercado Pago Point order through the server and looks one up again by the provider's
 * order id. Both calls meet in `requestOrder`, where a body makes the request a POST and its
 * absence a GET, and where the reply must read as a `pointOrder` or the promise rejects.
 */
import * as read from "#src/lib/readers.ts";
import { type NewTerminalCharge, requestTerminalApi, type TerminalConnection } from "./terminalRequest.ts";

const ORDERS = "/v1/mercadopago/point/orders";
const PAID_STATUSES = ["processed", "approved", "paid"];

const pointOrder = read.record({
  id: read.text,
  providerOrderId: read.nullable(read.text),
  externalReference: read.text,
  status: read.text,
});

type MercadoPagoPointOrder = read.Result<typeof pointOrder>;

export function createMercadoPagoPointOrder(input: NewTerminalCharge): Promise<MercadoPagoPointOrder> {
  const { branchId, paymentTerminalId, posOrderId, amountCents, description } = input;
  // Only the charge itself is sent; the connection fields of `input` stay out of the body.
  return requestOrder(input, ORDERS, { branchId, paymentTerminalId, posOrderId, amountCents, description });
}

export function getMercadoPagoPointOrderByProviderOrderId(
  input: TerminalConnection & { providerOrderId: string },
): Promise<MercadoPagoPointOrder> {
  return requestOrder(input, `${ORDERS}/provider/${encodeURIComponent(input.providerOrderId)}`);
}

export function isMercadoPagoPointOrderPaidStatus(status: string): boolean {
  // The letter case counts here: "processed" is paid, "Approved" is not.
  return PAID_STATUSES.includes(status);
}

async function requestOrder(connection: TerminalConnection, path: string, body?: object) {
  const reply = await requestTerminalApi("Mercado Pago", connection, path, body);
  return read.reply(pointOrder, reply, "El servidor devolvio una orden Mercado Pago incompleta.");
}
