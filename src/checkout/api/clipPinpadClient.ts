/*
 * Calls the server's Clip endpoints to create and look up pinpad payments, read and set the
 * account connection, list devices and register one as a branch's terminal. Requests go through
 * `requestClip`, which adds the `/v1/clip` prefix, and each reply is then checked against one of
 * the readers below. A caller therefore gets a typed record or a rejection, not a half-filled
 * object. The module keeps no state: address and token come in with each input.
 */
import * as read from "#src/lib/readers.ts";
import { type NewTerminalCharge, requestTerminalApi, type TerminalConnection } from "./terminalRequest.ts";

/**
 * Entries must be in lower case, because a status is lower-cased before it is looked up here.
 */
const PAID_STATUSES = ["completed", "approved", "paid"];

const nullableText = read.nullable(read.text);

const pinpadPayment = read.record({
  id: read.text,
  providerPaymentRequestId: nullableText,
  reference: read.text,
  status: read.text,
});
const connectionStatus = read.record({
  connected: read.boolean,
  updatedAt: nullableText,
  apiKeyLast4: nullableText,
});
/**
 * Stricter than `connectionStatus`: right after an account is configured, `connected: false` or a
 * null date or key ending counts as an incomplete reply.
 */
const newConnection = read.record({
  connected: read.oneOf([true]),
  updatedAt: read.text,
  apiKeyLast4: read.text,
});
const pinpadDevice = read.record({ serialNumber: read.text, status: nullableText });
/**
 * An entry that does not read as a device becomes null, so one bad entry does not cost the caller
 * the whole list.
 */
const pinpadDevices = read.member("devices", read.requiredList(read.or(pinpadDevice, null)));
const terminalRegistration = read.record({
  id: read.text,
  organizationId: read.text,
  branchId: read.text,
  name: read.text,
  providerTerminalId: read.text,
  status: read.oneOf(["active", "disabled"]),
  createdAt: read.text,
  updatedAt: read.text,
});

type ClipConnectionStatus = read.Result<typeof connectionStatus>;
type ClipPinpadDevice = read.Result<typeof pinpadDevice>;
type ClipPinpadPayment = read.Result<typeof pinpadPayment>;
type ClipTerminalRegistration = read.Result<typeof terminalRegistration>;

/** `amountCents` already holds the tip; `tipAmountCents` only tells the provider how much of it is tip. */
export function createClipPinpadPayment(
  input: NewTerminalCharge & { tipAmountCents?: number },
): Promise<ClipPinpadPayment> {
  const { branchId, paymentTerminalId, posOrderId, amountCents, description } = input;
  // Zero turns into undefined, which JSON leaves out: a tip of 0 sends no `tipAmountCents`, while
  // 1500 is sent as it is.
  const tipAmountCents = input.tipAmountCents || undefined;
  // The fields are picked by name because `input` also carries the access token and `fetchImpl`,
  // which do not belong in the body.
  const body = { branchId, paymentTerminalId, posOrderId, amountCents, tipAmountCents, description };
  return requestPayment(input, "/pinpad/orders", body);
}

export function getClipPinpadPayment(
  input: TerminalConnection & { pinpadOrderId: string },
): Promise<ClipPinpadPayment> {
  // Without a body this goes out as a GET. Encoding keeps an id that contains a slash within one
  // path segment.
  return requestPayment(input, `/pinpad/orders/${encodeURIComponent(input.pinpadOrderId)}`);
}

export function isClipPinpadPaymentPaidStatus(status: string): boolean {
  return PAID_STATUSES.includes(status.toLowerCase());
}

export async function getClipConnectionStatus(input: TerminalConnection): Promise<ClipConnectionStatus> {
  const reply = await requestClip(input, "/connection");
  return read.reply(connectionStatus, reply, "El servidor devolvio un estado de Clip incompleto.");
}

export async function configureClipConnection(
  input: TerminalConnection & { apiKey: string; apiSecret: string },
) {
  const reply = await requestClip(input, "/connection", { apiKey: input.apiKey, apiSecret: input.apiSecret });
  return read.reply(newConnection, reply, "El servidor devolvio una conexion Clip incompleta.");
}

export async function listClipPinpadDevices(input: TerminalConnection): Promise<ClipPinpadDevice[]> {
  const reply = await requestClip(input, "/pinpad/devices");
  const devices = read.reply(
    pinpadDevices,
    reply,
    "El servidor devolvio un listado de dispositivos Clip incompleto.",
  );
  // Removes the nulls the reader put in place of unreadable entries, which also narrows the type
  // to real devices.
  return devices.filter((device) => device !== null);
}

export async function registerClipTerminal(
  input: TerminalConnection & { branchId: string; name: string; serialNumber: string },
): Promise<ClipTerminalRegistration> {
  const { branchId, name, serialNumber } = input;
  const reply = await requestClip(input, "/pinpad/terminals", { branchId, name, serialNumber });
  return read.reply(terminalRegistration, reply, "El servidor devolvio una terminal Clip incompleta.");
}

/**
 * Creating and looking up share this reader, so a payment has the same shape however it was
 * obtained.
 */
async function requestPayment(connection: TerminalConnection, path: string, body?: object) {
  const reply = await requestClip(connection, path, body);
  return read.reply(pinpadPayment, reply, "El servidor devolvio una orden Clip incompleta.");
}

function requestClip(connection: TerminalConnection, path: string, body?: object): Promise<unknown> {
  return requestTerminalApi("Clip", connection, `/v1/clip${path}`, body);
}
