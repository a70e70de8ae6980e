/*
 * Issues a self-invoicing link for a sale and returns the same one whenever it is asked for again.
 * Links are kept in a section of the organization, so the route checks the employee and the order
 * first, then looks for an issued link before it makes one.
 */
import { DAY_MS } from "#src/lib/dates.ts";
import { requireEmployee } from "../access/callers.ts";
import { isoFromNow } from "../expiry.ts";
import { notFound } from "../http/errors.ts";
import { createRoutes } from "../http/routes.ts";
import { defineSection } from "../organization/sections.ts";
import { findRecord } from "../sync/records.ts";

type SelfInvoiceLink = { orderId: string; token: string; expiresAt: string; publicUrl: string };

const LINK_LIFETIME_MS = 30 * DAY_MS;

export const selfInvoiceLinks = defineSection("selfInvoiceLinks", (): SelfInvoiceLink[] => []);

export const selfInvoiceRoutes = createRoutes();

// Asked again for every print; all of an order's tickets carry the same link.
selfInvoiceRoutes.post("/v1/admin/facturacion/tickets/:orderId/autofactura", (c) => {
  const { organization } = requireEmployee(c);
  const orderId = c.req.param("orderId");
  if (!findRecord(organization, "order", orderId)) throw notFound("La venta todavía no llega al servidor.");

  const links = selfInvoiceLinks(organization);
  const issued = links.find((link) => link.orderId === orderId);
  // A repeat answers 200 with the stored token and expiry unchanged, so tickets already printed
  // still match; the first request answers 201.
  if (issued) return c.json(issued);
  const token = crypto.randomUUID();
  const publicUrl = new URL(`/facturar/${token}`, c.req.url).href;
  const link = { orderId, token, expiresAt: isoFromNow(LINK_LIFETIME_MS), publicUrl };
  links.push(link);
  return c.json(link, 201);
});
