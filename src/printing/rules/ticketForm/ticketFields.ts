/*
 * Describes, as plain data, how each ticket setting is edited: its label, its kind of input and
 * the limits or options that kind needs. Two tables are built once when the module loads, and
 * `inGroup` stamps their rows with the group they belong to. Callers go from a scope to its groups
 * with `groupsForScope`, then from a group to its rows with `fieldsForGroup`; validation walks
 * exactly that path. Limits and choices come from the settings store, so the form and the
 * sanitizer work from the same numbers.
 */
import {
  type ComandaTicketSettings,
  DRAWER_PINS,
  TICKET_SETTINGS_LIMITS as LIMITS,
  type ReceiptTicketSettings,
  TICKET_COPIES,
  type TicketSettings,
  type TicketSettingsScope,
} from "#src/store/rules/ticketSettings.ts";

export type TicketGroup = keyof TicketSettings;
/**
 * Both groups own keys such as `showLogo` and `copies`, so a key alone does not identify a
 * setting. Pass it along with its group.
 */
export type TicketFieldKey = keyof ComandaTicketSettings | keyof ReceiptTicketSettings;
export type TicketFieldValue = boolean | string | number | string[] | number[];

/**
 * `kind` is the discriminant: it decides which limits a row must carry, and validation switches on
 * it. A new kind needs its own case there.
 */
type FieldKind =
  | { kind: "boolean" }
  | { kind: "choice"; options: readonly { value: string | number; label: string }[] }
  | { kind: "text"; maxLength: number; multiline?: boolean }
  | { kind: "textList"; maxItems: number; maxLength: number }
  | { kind: "percentList"; maxItems: number; min: number; max: number };

type Field<Key> = FieldKind & { key: Key; label: string; help?: string };

export type TicketFieldSpec = Field<TicketFieldKey> & { group: TicketGroup };
/**
 * Narrows the spec to one kind. `Extract` can do this because intersecting a union with an object
 * type spreads over its members, leaving one complete spec type per kind.
 */
export type TicketFieldOfKind<Kind extends FieldKind["kind"]> = Extract<TicketFieldSpec, { kind: Kind }>;

/**
 * The value stays a number and just the label becomes text. Choices are compared with `===`, so a
 * "2" taken from an input would not match the option 2.
 */
const COPIES = TICKET_COPIES.map((value) => ({ value, label: String(value) }));

/**
 * The type argument rejects a key that is not a comanda setting at compile time. It does not
 * notice a missing or repeated key; the test that compares these keys with the defaults does.
 * Calling `inGroup` above its definition works because function declarations are hoisted.
 */
const COMANDA_FIELDS = inGroup<keyof ComandaTicketSettings>("comanda", [
  {
    key: "showLogo",
    kind: "boolean",
    label: "Logo de la empresa",
    help: "Se imprime arriba de la comanda. Súbelo en la sección Empresa; si no hay logo o la impresora es de 76 mm, sale sin él.",
  },
  {
    key: "productTextSize",
    kind: "choice",
    label: "Tamaño de los platillos",
    help: "Qué tan grande sale cada platillo. El encabezado y el pie no cambian.",
    options: [
      { value: "normal", label: "Normal" },
      { value: "tall", label: "Doble alto" },
      { value: "double", label: "Doble ancho y alto" },
    ],
  },
  { key: "showRestaurantName", kind: "boolean", label: "Nombre del restaurante" },
  { key: "showBranchName", kind: "boolean", label: "Nombre de la sucursal" },
  { key: "showWaiter", kind: "boolean", label: "Mesero" },
  { key: "showGuestCount", kind: "boolean", label: "Número de comensales" },
  {
    key: "showOrderType",
    kind: "boolean",
    label: "Tipo de servicio",
    help: "MESA, PARA LLEVAR o DELIVERY en letra grande.",
  },
  { key: "highlightNotes", kind: "boolean", label: "Resaltar las notas" },
  { key: "copies", kind: "choice", label: "Copias", options: COPIES },
  {
    key: "onePerLine",
    kind: "boolean",
    label: "Un ticket por platillo",
    help: "Imprime un ticket aparte por cada línea de la orden, sin consolidar.",
  },
  {
    key: "beep",
    kind: "boolean",
    label: "Zumbador",
    help: 'Depende del modelo de impresora. Usa "Imprimir prueba" para comprobarlo.',
  },
  {
    key: "cut",
    kind: "choice",
    label: "Corte",
    options: [
      { value: "full", label: "Total" },
      { value: "partial", label: "Parcial" },
      { value: "none", label: "Sin corte" },
    ],
  },
  { key: "footerText", kind: "text", label: "Texto al pie", maxLength: LIMITS.footerText, multiline: true },
]);

/**
 * Some help texts spell out limits by hand, such as 3 extra lines or 4 percentages from 1 to 50,
 * while the rule itself comes from `LIMITS`. Change both together. Row order is the order shown to
 * the user.
 */
const RECEIPT_FIELDS = inGroup<keyof ReceiptTicketSettings>("receipt", [
  {
    key: "showLogo",
    kind: "boolean",
    label: "Logo de la empresa",
    help: "Se imprime arriba del ticket de venta y de la cuenta. Si no hay logo o la impresora es de 76 mm, sale sin él.",
  },
  { key: "commercialName", kind: "text", label: "Nombre comercial", maxLength: LIMITS.commercialName },
  { key: "legalName", kind: "text", label: "Razón social", maxLength: LIMITS.legalName },
  { key: "taxId", kind: "text", label: "RFC", maxLength: LIMITS.taxId },
  { key: "address", kind: "text", label: "Dirección", maxLength: LIMITS.address, multiline: true },
  { key: "phone", kind: "text", label: "Teléfono", maxLength: LIMITS.phone },
  {
    key: "extraLines",
    kind: "textList",
    label: "Líneas extra",
    help: "Hasta 3 renglones debajo del encabezado (sitio web, redes, horario).",
    maxItems: LIMITS.extraLines,
    maxLength: LIMITS.extraLineLength,
  },
  { key: "showBranchName", kind: "boolean", label: "Nombre de la sucursal" },
  { key: "showWaiter", kind: "boolean", label: "Mesero" },
  { key: "showGuestCount", kind: "boolean", label: "Número de comensales" },
  {
    key: "footerMessage",
    kind: "text",
    label: "Mensaje de despedida",
    maxLength: LIMITS.footerMessage,
    multiline: true,
  },
  { key: "showFiscalDisclaimer", kind: "boolean", label: "Leyenda fiscal" },
  { key: "showTaxBreakdown", kind: "boolean", label: "Desglose de IVA" },
  {
    key: "showItemNotes",
    kind: "boolean",
    label: "Modificadores y notas",
    help: "Extras y notas de cada platillo. La comanda siempre los imprime.",
  },
  {
    key: "suggestedTipPercents",
    kind: "percentList",
    label: "Propinas sugeridas",
    help: "Solo en la cuenta. Hasta 4 porcentajes del 1 al 50.",
    maxItems: LIMITS.suggestedTipPercents,
    min: LIMITS.tipPercentMin,
    max: LIMITS.tipPercentMax,
  },
  { key: "showSelfInvoiceQr", kind: "boolean", label: "QR de autofactura" },
  { key: "selfInvoiceText", kind: "text", label: "Texto de autofactura", maxLength: LIMITS.selfInvoiceText },
  { key: "copies", kind: "choice", label: "Copias del ticket de venta", options: COPIES },
  { key: "showTolmarFooter", kind: "boolean", label: "Pie con la marca Tolmar" },
  {
    key: "openDrawerOnCash",
    kind: "boolean",
    label: "Abrir el cajón al cobrar en efectivo",
    help: "Solo abre en los equipos de caja que lo tengan activado en Caja, con el cajón conectado a la impresora de caja.",
  },
  {
    key: "drawerPin",
    kind: "choice",
    label: "Conector del cajón",
    help: 'Casi todos los cajones usan el pin 2. Prueba con "Abrir cajón" en Caja y cambia a 5 si no abre.',
    options: DRAWER_PINS.map((value) => ({ value, label: `Pin ${value}` })),
  },
]);

export const TICKET_GROUP_LABELS: Readonly<Record<TicketGroup, string>> = {
  comanda: "Comanda",
  receipt: "Recibo y cuenta",
};

/**
 * An organization edits both groups, a branch just the receipt and a preparation area just the
 * comanda. Validation and the saved payload both go through this table, so a group not listed for
 * a scope is neither checked nor saved there, even if the document holds it.
 */
const GROUPS_OF_SCOPE: Record<TicketSettingsScope, readonly TicketGroup[]> = {
  organization: ["comanda", "receipt"],
  branch: ["receipt"],
  preparation_area: ["comanda"],
};

export function groupsForScope(scope: TicketSettingsScope): readonly TicketGroup[] {
  return GROUPS_OF_SCOPE[scope];
}

/** In display order. */
export function fieldsForGroup(group: TicketGroup): readonly TicketFieldSpec[] {
  // Whatever is not "comanda" gets the receipt rows, so a third group would need its own branch
  // here; the compiler would not ask for it. The module's own array is returned, not a copy, hence
  // the readonly type.
  return group === "comanda" ? COMANDA_FIELDS : RECEIPT_FIELDS;
}

/**
 * Copies each row and adds its group. The narrow `Key` checks the rows as they are written, then
 * widens to `TicketFieldKey` so that both tables share one type.
 */
function inGroup<Key extends TicketFieldKey>(group: TicketGroup, fields: Field<Key>[]): TicketFieldSpec[] {
  return fields.map((field) => ({ ...field, group }));
}
