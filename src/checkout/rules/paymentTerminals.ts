/*
 * Describes card terminals and the rules for entering and sorting them. The provider typed in the
 * form decides the integration type and the label, while the two predicates at the end sort
 * finished records for the rest of checkout.
 */
import { type FormValidation, formValidation, isBlank } from "#src/lib/formValidation.ts";

type PaymentTerminalProvider = "mercado_pago" | "clip" | "external";

export interface PaymentTerminal {
  id: string;
  organizationId: string;
  branchId: string;
  branchName: string;
  name: string;
  provider: PaymentTerminalProvider;
  /** An integrated terminal is driven through the server; on an external one the cashier charges by hand. */
  integrationType: "integrated" | "external";
  providerLabel: string;
  /** Its id, alias or serial number. */
  terminalReference: string;
  notes: string;
  status: "active" | "disabled";
}

/**
 * The integration type is left out because it follows from the provider.
 */
export type PaymentTerminalForm = Pick<
  PaymentTerminal,
  "branchId" | "name" | "provider" | "providerLabel" | "terminalReference" | "notes"
> & { authorizedByUserId: string };

const PAYMENT_TERMINAL_PROVIDER_LABELS: Readonly<Record<PaymentTerminalProvider, string>> = {
  mercado_pago: "Mercado Pago",
  clip: "Clip",
  external: "Terminal externa",
};

/**
 * Every provider but "external" counts as integrated, so a provider added to the union becomes
 * integrated unless this changes.
 */
export function getPaymentTerminalIntegrationType(provider: PaymentTerminalProvider) {
  return provider === "external" ? "external" : "integrated";
}

/**
 * A typed label counts only for an external terminal, where " Banco " becomes "Banco"; the other
 * providers ignore it and use the fixed names.
 */
export function getPaymentTerminalProviderLabel(
  form: Pick<PaymentTerminal, "provider" | "providerLabel">,
): string {
  return form.provider === "external"
    ? form.providerLabel.trim()
    : PAYMENT_TERMINAL_PROVIDER_LABELS[form.provider];
}

/**
 * A field that passes yields false in place of a message. Notes are optional and the authorizing
 * user is not checked here.
 */
export function validatePaymentTerminalForm(form: PaymentTerminalForm): FormValidation {
  return formValidation({
    branchId: isBlank(form.branchId) && "Selecciona una sucursal.",
    name: isBlank(form.name) && "Captura el nombre de la terminal.",
    providerLabel:
      form.provider === "external" && isBlank(form.providerLabel) && "Captura el banco o proveedor externo.",
    terminalReference: isBlank(form.terminalReference) && "Captura el ID, alias o número de serie.",
  });
}

/** Integrated, and of a provider that has a client here. */
export function isIntegratedTerminal({ integrationType, provider }: PaymentTerminal): boolean {
  return integrationType === "integrated" && (provider === "mercado_pago" || provider === "clip");
}

/**
 * This is not the opposite of isIntegratedTerminal: a record marked integrated whose provider is
 * "external" satisfies neither.
 */
export function isExternalTerminal(terminal: PaymentTerminal): boolean {
  return terminal.integrationType === "external";
}
