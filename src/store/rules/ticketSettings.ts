/**
 * Defines the settings of kitchen tickets and receipts: the allowed choices, the full shape, the
 * partial shape that a scope stores, the limits and the defaults. The choice lists are the source
 * of the literal types and remain available at run time, so an allowed value is added in one
 * place. Overrides reuse the fields of the full shape, so a new setting can be overridden at once,
 * but it also needs a default.
 */
export const TICKET_SETTINGS_SCOPES = ["organization", "branch", "preparation_area"] as const;
export const TICKET_TEXT_SIZES = ["normal", "tall", "double"] as const;
export const TICKET_CUTS = ["full", "partial", "none"] as const;
export const TICKET_COPIES = [1, 2, 3] as const;
/**
 * These are texts, not numbers: a numeric 2 does not match "2".
 */
export const DRAWER_PINS = ["2", "5"] as const;

export type TicketSettingsScope = (typeof TICKET_SETTINGS_SCOPES)[number];
/**
 * The literal union 1, 2 or 3, so a count of 0 or 4 does not compile.
 */
type TicketCopies = (typeof TICKET_COPIES)[number];

/** What a kitchen ticket shows. */
export interface ComandaTicketSettings {
  productTextSize: (typeof TICKET_TEXT_SIZES)[number];
  showRestaurantName: boolean;
  showBranchName: boolean;
  showWaiter: boolean;
  showGuestCount: boolean;
  showOrderType: boolean;
  highlightNotes: boolean;
  copies: TicketCopies;
  onePerLine: boolean;
  beep: boolean;
  cut: (typeof TICKET_CUTS)[number];
  footerText: string;
  showLogo: boolean;
}

/** What the sales ticket and the account show, and how the cash drawer opens. */
export interface ReceiptTicketSettings {
  /** Null prints the organization's name; a blank text prints no name. */
  commercialName: string | null;
  legalName: string;
  taxId: string;
  address: string;
  phone: string;
  extraLines: string[];
  showBranchName: boolean;
  showWaiter: boolean;
  showGuestCount: boolean;
  footerMessage: string;
  showFiscalDisclaimer: boolean;
  showTaxBreakdown: boolean;
  showItemNotes: boolean;
  suggestedTipPercents: number[];
  showSelfInvoiceQr: boolean;
  selfInvoiceText: string;
  /** Of the sales ticket; the account always prints once. */
  copies: TicketCopies;
  showTolmarFooter: boolean;
  showLogo: boolean;
  openDrawerOnCash: boolean;
  drawerPin: (typeof DRAWER_PINS)[number];
}

export interface TicketSettings {
  comanda: ComandaTicketSettings;
  receipt: ReceiptTicketSettings;
}

/**
 * A missing field means inherit, and null is removed from the field types so that it cannot be
 * mistaken for a value. For `commercialName` an override may therefore be a text, even a blank one
 * that prints no name, but not null.
 */
type Overrides<Group> = { [Field in keyof Group]?: NonNullable<Group[Field]> };

/** Only the fields that one scope changes; `{}` inherits everything. */
export interface TicketSettingsOverrides {
  comanda?: Overrides<ComandaTicketSettings>;
  receipt?: Overrides<ReceiptTicketSettings>;
}

export interface TicketSettingsRecord {
  scopeType: TicketSettingsScope;
  /**
   * Has to be read together with `scopeType`, which says what kind of thing the id belongs to.
   */
  scopeId: string;
  settings: TicketSettingsOverrides;
}

/** The documents that apply to one ticket. */
export interface TicketSettingsSources {
  organization?: TicketSettingsOverrides;
  branch?: TicketSettingsOverrides;
  /**
   * The scope is spelled "preparation_area" in a record but `preparationArea` here, so `scopeType`
   * cannot serve directly as the key.
   */
  preparationArea?: TicketSettingsOverrides;
}

export const DEFAULT_RECEIPT_FOOTER_MESSAGE = "GRACIAS POR SU PREFERENCIA";
export const DEFAULT_SELF_INVOICE_TEXT = "Autofactura";

/**
 * The field types cannot express these bounds, so settings that compile may still exceed them.
 */
export const TICKET_SETTINGS_LIMITS = {
  footerText: 200,
  commercialName: 80,
  legalName: 120,
  taxId: 20,
  address: 200,
  phone: 30,
  extraLines: 3,
  extraLineLength: 64,
  footerMessage: 200,
  selfInvoiceText: 120,
  suggestedTipPercents: 4,
  tipPercentMin: 1,
  tipPercentMax: 50,
} as const;

/**
 * The annotation requires a value for every field, so a setting added to either group fails to
 * compile until it has a default here. The object and its two empty lists are shared by all
 * importers and are not frozen; copy them before changing anything, or the change becomes the
 * default everywhere.
 */
export const TICKET_SETTINGS_DEFAULTS: TicketSettings = {
  comanda: {
    productTextSize: "normal",
    showRestaurantName: true,
    showBranchName: true,
    showWaiter: true,
    showGuestCount: false,
    showOrderType: false,
    highlightNotes: false,
    copies: 1,
    onePerLine: false,
    beep: false,
    cut: "full",
    footerText: "",
    showLogo: false,
  },
  receipt: {
    commercialName: null,
    legalName: "",
    taxId: "",
    address: "",
    phone: "",
    extraLines: [],
    showBranchName: true,
    showWaiter: true,
    showGuestCount: true,
    footerMessage: DEFAULT_RECEIPT_FOOTER_MESSAGE,
    showFiscalDisclaimer: true,
    showTaxBreakdown: true,
    showItemNotes: true,
    suggestedTipPercents: [],
    showSelfInvoiceQr: true,
    selfInvoiceText: DEFAULT_SELF_INVOICE_TEXT,
    copies: 1,
    showTolmarFooter: true,
    showLogo: false,
    openDrawerOnCash: false,
    drawerPin: "2",
  },
};
