/*
 * Converts between a customer's registration and the form that edits it. The form holds text in
 * every field, so a missing value is "" there, while an optional phone left blank becomes null on
 * the way back.
 */
import { requiredText } from "#src/lib/text.ts";
import { trimmedOrNull } from "../inputText.ts";
import type {
  PublicOrderingChannel,
  PublicOrderingCustomer,
  PublicOrderingRegistration,
} from "./storefront.ts";

export type RegistrationForm = Record<keyof PublicOrderingRegistration, string>;

export function registrationFormOf(customer: PublicOrderingCustomer | null): RegistrationForm {
  return { name: customer?.name ?? "", email: customer?.email ?? "", phone: customer?.phone ?? "" };
}

/** Throws at the first missing field. The e-mail is asked for whatever the channel says. */
export function toRegistration(
  form: RegistrationForm,
  channel: Pick<PublicOrderingChannel, "customerPhoneRequired">,
): PublicOrderingRegistration {
  // The fields are evaluated in this order, so a form that lacks both name and e-mail complains
  // about the name.
  return {
    name: requiredText(form.name, "Captura tu nombre para registrarte."),
    email: requiredText(form.email, "Captura tu correo para registrarte."),
    phone: channel.customerPhoneRequired
      ? requiredText(form.phone, "Captura tu teléfono para registrarte.")
      : trimmedOrNull(form.phone),
  };
}
