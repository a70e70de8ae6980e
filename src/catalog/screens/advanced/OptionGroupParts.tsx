/*
 * Provides the pieces that the option group screens share: the card that shows a group, the frame
 * of a small form, and the fields for a group's name and limits. They hold no state and send
 * nothing. What a card offers to press comes in as children, and the field values live in the form
 * that the caller passes.
 */
import type { ReactNode } from "react";
import { Card } from "#src/ui/display/Card.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import type { Form } from "#src/ui/hooks/useForm.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { AdminCatalogOptionGroup } from "../../rules/catalogRecords.ts";
import type { OptionGroupForm } from "../../rules/forms/optionForms.ts";
import { CardHeading } from "../CardHeading.tsx";

/** A modifier group or a combo group; its options and buttons are the children. */
export function OptionGroupCard({
  group,
  children,
}: {
  group: AdminCatalogOptionGroup;
  children: ReactNode;
}) {
  // A minimum of 0 and a maximum of 1 read "Seleccion 0-1". The `active` flag goes to the heading
  // twice, as it is and as the words "Activo" or "Oculto".
  const { name, minSelected, maxSelected, active } = group;
  return (
    <Card accessibilityLabel={name}>
      <CardHeading
        name={name}
        detail={`Seleccion ${minSelected}-${maxSelected}`}
        active={active}
        status={active ? "Activo" : "Oculto"}
      />
      {children}
    </Card>
  );
}

/** One of the small forms among the cards. */
export function FormCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card accessibilityLabel={title}>
      <Text weight={700}>{title}</Text>
      {children}
    </Card>
  );
}

interface OptionGroupFieldsProps {
  form: Form<OptionGroupForm>;
  busy: boolean;
  /**
   * ModifierGroupForm sets this just when editing. Its empty form stands below the cards all the
   * time and would otherwise ask for the focus on first showing.
   */
  autoFocus?: boolean;
}

export function OptionGroupFields({ form, busy, autoFocus }: OptionGroupFieldsProps) {
  return (
    <>
      <TextField
        label="Nombre"
        placeholder="Extras"
        autoFocus={autoFocus}
        readOnly={busy}
        {...form.text("name")}
      />
      <Row equal align="start">
        <TextField
          label="Mínimo"
          inputMode="numeric"
          placeholder="0"
          readOnly={busy}
          {...form.text("minSelected")}
        />
        <TextField
          label="Máximo"
          inputMode="numeric"
          placeholder="1"
          readOnly={busy}
          {...form.text("maxSelected")}
        />
      </Row>
    </>
  );
}
