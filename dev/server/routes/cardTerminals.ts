/*
 * Imitates two card payment providers so that devices can charge without a real terminal. Creating
 * an order stores a charge in the organization's own section, and reading it back is what moves it
 * from waiting to paid; no timer runs. Both providers share `createCharge` and `readCharge`, and
 * differ in the shape and status words of their replies. Managers can also connect Clip, list its
 * devices and add terminals, which must exist before a charge can name them.
 */
import { nowIso } from "#src/lib/dates.ts";
import { createLocalId } from "#src/lib/ids.ts";
import { MANAGER_ROLES, requireBranch, requireEmployee, requireRole } from "../access/callers.ts";
import { badRequest, conflict, notFound } from "../http/errors.ts";
import { integer, readBody, text } from "../http/input.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";
import { defineSection } from "../organization/sections.ts";

type Provider = "mercado_pago" | "clip";

interface TerminalCharge {
  id: string;
  provider: Provider;
  /** The provider's own id for it. */
  providerId: string;
  paymentTerminalId: string;
  posOrderId: string;
  /** Tip included. */
  amountCents: number;
  /**
   * Already contained in `amountCents`, so the two must not be added up.
   */
  tipAmountCents: number;
  description: string;
  status: "waiting" | "paid" | "declined";
  createdAt: string;
}

interface CardTerminals {
  /** How the person at the terminal behaves. With "waits", a test sets each charge's status itself. */
  customer: "paysShortly" | "paysAtOnce" | "waits";
  /** Every charge ever sent to a terminal, to compare with the payments that devices stored. */
  charges: TerminalCharge[];
  /**
   * Null until a manager connects an account.
   */
  clipConnection: { apiKeyLast4: string; updatedAt: string } | null;
}

export const cardTerminals = defineSection(
  "cardTerminals",
  (): CardTerminals => ({ customer: "paysShortly", charges: [], clipConnection: null }),
);

/**
 * Counted from the charge's creation and used only when the customer is "paysShortly".
 */
const TIME_TO_PAY_MS = 3_000;
/**
 * Each provider has its own word for the same three states, so a new state needs an entry in both
 * tables.
 */
const MERCADO_PAGO_STATUSES = { waiting: "at_terminal", paid: "processed", declined: "failed" };
const CLIP_STATUSES = { waiting: "PENDING", paid: "COMPLETED", declined: "REJECTED" };
const CLIP_DEVICES = ["PINPAD-DEMO-0001", "PINPAD-DEMO-0002"];

export const cardTerminalRoutes = createRoutes();

cardTerminalRoutes.post("/v1/mercadopago/point/orders", async (c) =>
  c.json(pointOrder(await createCharge(c, "mercado_pago")), 201),
);

// Looked up by the provider's id, whereas the Clip route below uses the charge's own id.
cardTerminalRoutes.get("/v1/mercadopago/point/orders/provider/:id", (c) =>
  c.json(pointOrder(readCharge(c, (charge) => charge.providerId === c.req.param("id")))),
);

cardTerminalRoutes.post("/v1/clip/pinpad/orders", async (c) =>
  c.json(pinpadPayment(await createCharge(c, "clip")), 201),
);

cardTerminalRoutes.get("/v1/clip/pinpad/orders/:id", (c) =>
  c.json(pinpadPayment(readCharge(c, (charge) => charge.id === c.req.param("id")))),
);

cardTerminalRoutes.get("/v1/clip/connection", (c) => {
  const { clipConnection } = cardTerminals(requireRole(c, MANAGER_ROLES).organization);
  // The nulls come first and the connection overwrites them. Spreading a null connection adds
  // nothing, so an unconnected account still gets every field.
  return c.json({
    connected: clipConnection !== null,
    updatedAt: null,
    apiKeyLast4: null,
    ...clipConnection,
  });
});

// No provider stands behind this server, so the credentials themselves need not be kept.
cardTerminalRoutes.post("/v1/clip/connection", async (c) => {
  const { organization } = requireRole(c, MANAGER_ROLES);
  const body = await readBody(c);
  text(body, "apiSecret");
  // Only the end of the key is kept, enough to recognise it: "abcd1234" is stored as "1234".
  const connection = { apiKeyLast4: text(body, "apiKey").slice(-4), updatedAt: nowIso() };
  cardTerminals(organization).clipConnection = connection;
  return c.json({ connected: true, ...connection });
});

cardTerminalRoutes.get("/v1/clip/pinpad/devices", (c) => {
  const { clipConnection } = cardTerminals(requireRole(c, MANAGER_ROLES).organization);
  if (!clipConnection) throw conflict("Conecta tu cuenta de Clip primero.");
  return c.json({ devices: CLIP_DEVICES.map((serialNumber) => ({ serialNumber, status: "online" })) });
});

cardTerminalRoutes.post("/v1/clip/pinpad/terminals", async (c) => {
  const caller = requireRole(c, MANAGER_ROLES);
  const body = await readBody(c);
  const serialNumber = text(body, "serialNumber");
  // The branch id comes from the branch that `requireBranch` returns for this caller.
  const terminal = {
    id: createLocalId("terminal"),
    organizationId: caller.organization.id,
    branchId: requireBranch(caller, text(body, "branchId")).id,
    name: text(body, "name"),
    status: "active",
  } as const;
  // From this list `buildWorkspace` passes the terminal on to devices, and `createCharge` looks it
  // up. The serial number is stored as `terminalReference`, while the reply calls it
  // `providerTerminalId`.
  caller.organization.paymentTerminals.push({
    ...terminal,
    provider: "clip",
    integrationType: "integrated",
    providerLabel: "Clip",
    terminalReference: serialNumber,
    notes: "",
  });
  return c.json(
    { ...terminal, providerTerminalId: serialNumber, createdAt: nowIso(), updatedAt: nowIso() },
    201,
  );
});

/** Always a new charge: a split bill repeats its order's id, and the order may not have been pushed yet. */
async function createCharge(c: RouteContext, provider: Provider): Promise<TerminalCharge> {
  const caller = requireEmployee(c);
  const body = await readBody(c);
  const branch = requireBranch(caller, text(body, "branchId"));
  const terminal = caller.organization.paymentTerminals.find(({ id }) => id === body.paymentTerminalId);
  // An id that matches nothing leaves `terminal` undefined and fails the first comparison. It gets
  // the same answer as a terminal of the other provider, of another branch or one that isn't
  // active.
  if (terminal?.provider !== provider || terminal.branchId !== branch.id || terminal.status !== "active") {
    throw notFound("La terminal no está disponible en esta sucursal.");
  }
  const amountCents = integer(body, "amountCents");
  const tipAmountCents = integer(body, "tipAmountCents", 0);
  // The amount includes the tip: 11500 with a tip of 1500 stands for a bill of 10000 and passes,
  // while a tip of 12000 on 11500 is refused.
  if (amountCents <= 0 || tipAmountCents > amountCents) throw badRequest("El importe no es válido.");

  const { customer, charges } = cardTerminals(caller.organization);
  const charge: TerminalCharge = {
    id: createLocalId("charge"),
    provider,
    providerId: createLocalId(provider),
    paymentTerminalId: terminal.id,
    posOrderId: text(body, "posOrderId"),
    amountCents,
    tipAmountCents,
    description: text(body, "description"),
    status: customer === "paysAtOnce" ? "paid" : "waiting",
    createdAt: nowIso(),
  };
  // The stored object is the one returned, so a later change of status is seen by every reader.
  charges.push(charge);
  return charge;
}

/**
 * Reading has a side effect: a waiting charge whose time is up becomes paid and stays so, because
 * the stored object itself is changed. A charge that nobody asks about stays waiting.
 */
function readCharge(c: RouteContext, matches: (charge: TerminalCharge) => boolean): TerminalCharge {
  const { customer, charges } = cardTerminals(requireEmployee(c).organization);
  const charge = charges.findLast(matches);
  if (!charge) throw notFound("El cobro no existe.");
  // With 3000 ms, a charge read 2999 ms after its creation is still waiting, and one read at 3000
  // ms can be paid.
  const hadTime = Date.now() - Date.parse(charge.createdAt) >= TIME_TO_PAY_MS;
  // A charge that is already paid or declined is left alone. With "waits" nothing changes here, so
  // a status set by a test is returned as it is.
  if (customer === "paysShortly" && charge.status === "waiting" && hadTime) charge.status = "paid";
  return charge;
}

/**
 * The reference is derived from the charge's id, so creating and reading give the same one.
 */
function pointOrder({ id, providerId, status }: TerminalCharge) {
  return {
    id,
    providerOrderId: providerId,
    externalReference: `ref_${id}`,
    status: MERCADO_PAGO_STATUSES[status],
  };
}

/**
 * The Clip counterpart of `pointOrder`: the same charge under other field names, with its status
 * taken from `CLIP_STATUSES`.
 */
function pinpadPayment({ id, providerId, status }: TerminalCharge) {
  return { id, providerPaymentRequestId: providerId, reference: `ref_${id}`, status: CLIP_STATUSES[status] };
}
