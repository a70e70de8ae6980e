/*
 * Checks the Clip and Mercado Pago clients at two levels. Most tests hand a canned or failing
 * fetch to the client and look at the request it sent, the value it returned or the message it
 * rejected with. The last one runs the Clip connection steps against a demo server, where each
 * step uses what the previous one left behind.
 */
import { expect, test } from "vitest";
import { DEMO, DEMO_STAFF } from "#dev/demo/demoRestaurant.ts";
import { cannedFetch, failingFetch } from "#dev/testing/cannedFetch.ts";
import { startDemoServer } from "#dev/testing/syncedDevices.ts";
import { terminalPaymentDescription } from "../rules/terminalCharges.ts";
import {
  configureClipConnection,
  createClipPinpadPayment,
  getClipConnectionStatus,
  isClipPinpadPaymentPaidStatus,
  listClipPinpadDevices,
  registerClipTerminal,
} from "./clipPinpadClient.ts";
import { createMercadoPagoPointOrder, isMercadoPagoPointOrderPaidStatus } from "./mercadoPagoPointClient.ts";

/**
 * The spaces and trailing slashes are deliberate: the expected request address below has neither.
 */
const CONNECTION = { apiBaseUrl: " https://api.test// ", accessToken: "token" };
const CHARGE = {
  branchId: "branch",
  paymentTerminalId: "terminal",
  posOrderId: "order",
  amountCents: 16500,
  description: terminalPaymentDescription({ id: "order_abc_123456", service_type: "takeout" }),
};

test("Clip is told the tip only when there is one", async () => {
  // The status is in capitals and the provider id is null, and the reply must still be accepted as
  // a complete payment.
  const fetchImpl = cannedFetch(200, {
    id: "1",
    providerPaymentRequestId: null,
    reference: "r",
    status: "PENDING",
  });
  // Run one after the other, so `sent[0]` is the charge with no tip and `sent[1]` the one with
  // 1500.
  for (const tipAmountCents of [0, 1500])
    await createClipPinpadPayment({ ...CONNECTION, ...CHARGE, fetchImpl, tipAmountCents });

  // The description ends in the last eight characters of the order id: `order_abc_123456` gives
  // `c_123456`.
  expect(fetchImpl.sent[0]).toEqual({
    url: "https://api.test/v1/clip/pinpad/orders",
    method: "POST",
    headers: {
      authorization: "Bearer token",
      "ngrok-skip-browser-warning": "true",
      "content-type": "application/json",
    },
    body: { ...CHARGE, description: "Tolmar Para llevar c_123456" },
  });
  // The amount stays 16500 with a tip of 1500, since the tip is already inside it.
  expect(fetchImpl.sent[1]?.body).toEqual({ ...CHARGE, tipAmountCents: 1500 });
});

test("only Clip's statuses are read in any letter case", () => {
  expect(["COMPLETED", "pending"].map(isClipPinpadPaymentPaidStatus)).toEqual([true, false]);
  expect(["processed", "Approved"].map(isMercadoPagoPointOrderPaidStatus)).toEqual([true, false]);
});

// Each row overrides part of a valid connection and names the exact message expected. The rows
// cover a blank address, an unreachable server with and without the localhost hint, a 400 whose
// `issues` win over its `message`, a 502 that falls back to the status code, and a successful
// reply that lacks order fields.
test.for([
  [{ apiBaseUrl: " " }, "Configura la URL del servidor antes de conectar Mercado Pago."],
  [{ fetchImpl: failingFetch("Sin red.") }, "No se pudo conectar al backend de Tolmar. Sin red."],
  [
    { apiBaseUrl: "http://localhost:1", fetchImpl: failingFetch("Sin red.") },
    "No se pudo conectar al backend de Tolmar. Sin red. En teléfono fisico usa la IP LAN o URL publica en VITE_API_BASE_URL.",
  ],
  [{ fetchImpl: cannedFetch(400, { issues: ["Uno.", "Dos."], message: "Mal." }) }, "Uno. Dos."],
  [{ fetchImpl: cannedFetch(502) }, "No se pudo completar la solicitud de Mercado Pago. Código 502."],
  [
    { fetchImpl: cannedFetch(200, { id: "1", status: "paid" }) },
    "El servidor devolvio una orden Mercado Pago incompleta.",
  ],
] as const)("failure %#", async ([connection, message]) => {
  await expect(
    createMercadoPagoPointOrder({ ...CONNECTION, ...CHARGE, ...connection }),
  ).rejects.toMatchObject({ message });
});

test("a device list drops the entries that are no device", async () => {
  const device = { serialNumber: "SN-1", status: null };
  // A numeric serial number and a null are both dropped, without failing the valid device between
  // them.
  const fetchImpl = cannedFetch(200, { devices: [{ serialNumber: 7 }, device, null] });
  expect(await listClipPinpadDevices({ ...CONNECTION, fetchImpl })).toEqual([device]);
});

test("a Clip account is connected and one of its devices becomes a terminal of the branch", async () => {
  const server = await startDemoServer();
  const { accessToken } = server.issueSession({
    organizationId: DEMO.organizationId,
    userId: DEMO_STAFF.owner.id,
  });
  // From here on no `fetchImpl` is given, so the requests use the platform's fetch against the
  // demo server.
  const connection = { apiBaseUrl: server.url, accessToken };
  expect(await getClipConnectionStatus(connection)).toEqual({
    connected: false,
    updatedAt: null,
    apiKeyLast4: null,
  });

  const connected = await configureClipConnection({ ...connection, apiKey: "key-1234", apiSecret: "secret" });
  // Devices are listed only after the account is connected. The second one is taken, and its
  // serial number must come back as the new terminal's reference.
  const serialNumber = (await listClipPinpadDevices(connection))[1]?.serialNumber ?? "";
  const { id } = await registerClipTerminal({
    ...connection,
    branchId: DEMO.branchId,
    name: "Terraza",
    serialNumber,
  });

  expect(connected.apiKeyLast4).toBe("1234");
  expect(server.organization(DEMO.organizationId).paymentTerminals.at(-1)).toMatchObject({
    id,
    terminalReference: serialNumber,
  });
});
