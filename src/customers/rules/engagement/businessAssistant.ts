/*
 * Turns six counts into a list of suggestions for the owner, each with a severity, Spanish text
 * and, except for pending payments, an action that names a route to open. Five counts go through
 * whenAny, which normalizes the number and calls the matching builder only when it is above zero.
 * Active promotions work the other way round and give an insight at zero. Nothing is stored or
 * fetched, so the same signals give the same list.
 */
import { wholeAmount } from "#src/lib/numbers.ts";
import type { CampaignChannel } from "./customerSegments.ts";

export interface BusinessAssistantSignals {
  pendingIntegratedPaymentCount: number;
  /**
   * When it is absent, whenAny gives no insight, just as for a count of zero.
   */
  lowMarginProductCount?: number;
  lowStockCount: number;
  expiringGiftCardCount: number;
  customersWithoutVisitCount: number;
  activePromotionCount: number;
}

export interface BusinessAssistantAction {
  id: string;
  type: "review_price" | "adjust_stock_minimum" | "contact_customer" | "create_promotion";
  label: string;
  description: string;
  /** Ends in the count, so a decision stops hiding its insight once the count changes. */
  evidenceKey: string;
  route: "/admin-menu" | "/admin-inventory" | "/admin-engagement";
  /**
   * Set by the two contact actions only. contactCampaignOf reads it to choose the segment, the
   * channel and the message.
   */
  payload?: { segmentId: string; channel: CampaignChannel; template: string };
}

export interface BusinessAssistantInsight {
  id: string;
  severity: "critical" | "warning" | "info";
  title: string;
  body: string;
  /**
   * Absent on pending payments, so whoever shows an insight must cope with one that has no action.
   */
  action?: BusinessAssistantAction;
}

/** What deserves the owner's attention, the most urgent first. */
export function buildBusinessAssistantInsights(
  signals: BusinessAssistantSignals,
): BusinessAssistantInsight[] {
  // No sorting by severity takes place: the order of these spreads is the order of the result, so
  // a new insight has to be placed among those of its own severity.
  return [
    ...whenAny(signals.pendingIntegratedPaymentCount, pendingPayments),
    ...whenAny(signals.lowMarginProductCount, lowMargin),
    ...whenAny(signals.lowStockCount, lowStock),
    ...whenAny(signals.expiringGiftCardCount, expiringGiftCards),
    ...whenAny(signals.customersWithoutVisitCount, customersWithoutVisit),
    ...(wholeAmount(signals.activePromotionCount) === 0 ? [noActivePromotions()] : []),
  ];
}

/**
 * Gives a list of one or none, so the caller can spread it without filtering out gaps. The builder
 * receives the normalized count, not the raw signal, which keeps the text and the evidence key on
 * the same number.
 */
function whenAny(signal: number | undefined, describe: (count: number) => BusinessAssistantInsight) {
  const count = wholeAmount(signal);
  return count > 0 ? [describe(count)] : [];
}

function pendingPayments(count: number): BusinessAssistantInsight {
  return {
    id: "pending-integrated-payments",
    severity: "critical",
    title: "Pagos integrados pendientes",
    body: `${count} cobro(s) requieren conciliación antes del cierre.`,
  };
}

function lowMargin(count: number): BusinessAssistantInsight {
  return {
    id: "low-margin-products",
    severity: "warning",
    title: "Productos con margen bajo",
    body: `${count} producto(s) estan vendiendo por debajo del margen mínimo sugerido.`,
    action: {
      id: "review-low-margin-price",
      type: "review_price",
      label: "Revisar precio",
      description:
        "Registra la revision del producto con menor margen y abre el modulo de menu para ajustar precio o receta.",
      evidenceKey: `low-margin-products:${count}`,
      route: "/admin-menu",
    },
  };
}

/**
 * A count of 3 gives the key "low-stock:3". If one more ingredient runs low the key becomes
 * "low-stock:4", and a decision stored under the old key no longer matches.
 */
function lowStock(count: number): BusinessAssistantInsight {
  return {
    id: "low-stock",
    severity: "warning",
    title: "Inventario bajo",
    body: `${count} ingrediente(s) estan debajo del mínimo configurado.`,
    action: {
      id: "adjust-low-stock-minimum",
      type: "adjust_stock_minimum",
      label: "Ajustar mínimo",
      description:
        "Aumenta el punto mínimo del ingrediente mas critico para disparar reposicion con mas anticipacion.",
      evidenceKey: `low-stock:${count}`,
      route: "/admin-inventory",
    },
  };
}

/**
 * The 30 days are only wording, since the count arrives ready made. The template name must match
 * the one contactCampaignOf compares with, or the campaign falls back to the reactivation message.
 */
function expiringGiftCards(count: number): BusinessAssistantInsight {
  return {
    id: "expiring-gift-cards",
    severity: "warning",
    title: "Gift cards por vencer",
    body: `${count} tarjeta(s) con saldo vencen en los proximos 30 días.`,
    action: {
      id: "contact-expiring-gift-cards",
      type: "contact_customer",
      label: "Contactar clientes",
      description: "Crea una campana por WhatsApp para recordar saldos de gift cards por vencer.",
      evidenceKey: `expiring-gift-cards:${count}`,
      route: "/admin-engagement",
      payload: { segmentId: "all", channel: "whatsapp", template: "gift_card_expiring" },
    },
  };
}

/**
 * The segment id must be one that buildCustomerSegments produces, because a campaign to an unknown
 * id reaches nobody. The 45 days in the text repeat RECENT_ORDER_DAYS by hand.
 */
function customersWithoutVisit(count: number): BusinessAssistantInsight {
  return {
    id: "customers-without-visit",
    severity: "info",
    title: "Clientes sin visita reciente",
    body: `${count} cliente(s) frecuentes no han comprado en 45 días.`,
    action: {
      id: "contact-inactive-customers",
      type: "contact_customer",
      label: "Contactar clientes",
      description: "Crea una campana de reactivacion para clientes inactivos con consentimiento vigente.",
      evidenceKey: `customers-without-visit:${count}`,
      route: "/admin-engagement",
      payload: { segmentId: "inactive", channel: "whatsapp", template: "inactive_customers" },
    },
  };
}

/**
 * Takes no count because it is called only at zero, which is why its evidence key ends in a fixed
 * 0.
 */
function noActivePromotions(): BusinessAssistantInsight {
  return {
    id: "no-active-promotions",
    severity: "info",
    title: "Sin promociones activas",
    body: "Puedes activar una promocion temporal para impulsar horas o días lentos.",
    action: {
      id: "create-first-active-promotion",
      type: "create_promotion",
      label: "Crear promo",
      description: "Crea una promocion temporal del 10% por 7 días para impulsar demanda.",
      evidenceKey: "active-promotions:0",
      route: "/admin-engagement",
    },
  };
}
