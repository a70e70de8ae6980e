/*
 * Asks for the customer's details at checkout. Until someone is registered it shows a registration
 * form, and afterwards the stored contact with a field for notes. The form text and the order
 * draft both live in the shared ordering object, so this card only reads them and passes edits
 * back.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import type { RegistrationForm } from "../../rules/storefront/registrationForm.ts";
import { CustomerBox } from "./CustomerBox.tsx";
import type { Ordering } from "./useOrdering.ts";

export function CustomerCard({ ordering }: { ordering: Ordering }) {
  const { registeredCustomer, draft, editDraft } = ordering;
  return (
    <TitledCard title="Tus datos">
      {registeredCustomer ? (
        <>
          <CustomerBox customer={registeredCustomer} />
          <TextField
            label="Notas"
            value={draft.customerNote}
            onChangeText={(customerNote) => editDraft({ customerNote })}
          />
        </>
      ) : (
        <Registration ordering={ordering} />
      )}
    </TitledCard>
  );
}

/**
 * Registering swaps this form for the contact box, since the card above chooses by
 * registeredCustomer.
 */
function Registration({ ordering }: { ordering: Ordering }) {
  const { form, editForm, register, isRegistering, storefront } = ordering;
  // Ties one text field to the form entry of the same name, so field("email") reads form.email and
  // its edits send { email: text }.
  const field = (name: keyof RegistrationForm) => ({
    value: form[name],
    onChangeText: (text: string) => editForm({ [name]: text }),
  });
  // The channel decides whether a phone is required. Here that changes the label alone; this form
  // does no checking before it calls register.
  const phoneLabel = storefront.channel.customerPhoneRequired ? "Teléfono" : "Teléfono opcional";
  return (
    <>
      <Muted>Puedes revisar el menu como invitado. Para ordenar, registra tus datos.</Muted>
      <TextField label="Nombre" autoComplete="name" {...field("name")} />
      <TextField label={phoneLabel} type="tel" autoComplete="tel" {...field("phone")} />
      <TextField
        label="Correo"
        inputMode="email"
        autoComplete="email"
        autoCapitalize="none"
        {...field("email")}
      />
      <Button
        full
        size="lg"
        label={isRegistering ? "Registrando..." : "Registrarme para ordenar"}
        disabled={isRegistering}
        onPress={register}
      />
    </>
  );
}
