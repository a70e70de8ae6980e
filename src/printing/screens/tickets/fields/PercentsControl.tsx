/*
 * Edits a list of percentages as chips that are removed by pressing them, with an input below for
 * adding one. The list belongs to the parent and each change sends a new one through onChange;
 * just the half-typed text and its error are kept here. The input gives way to a message once the
 * list reaches the field's maximum.
 */
import { useState } from "react";
import { isBlank } from "#src/lib/formValidation.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Chip } from "#src/ui/controls/Chip.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Field } from "#src/ui/fields/Field.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { addPercent, parsePercentInput, removeAt } from "../../../rules/ticketForm/listEditing.ts";
import type { TicketFieldOfKind } from "../../../rules/ticketForm/ticketFields.ts";
import type { FieldControlProps } from "./fieldControl.ts";

/**
 * Leaves room for three digits and a percent sign, as in "100%".
 */
const MAX_TYPED_LENGTH = 4;

type PercentField = TicketFieldOfKind<"percentList">;

/** Works on the shown list, so changing an inherited one makes an override of it. */
export function PercentsControl({ field, value, disabled, onChange }: FieldControlProps<PercentField>) {
  // The numbers double as chip keys, so the list must not hold the same percentage twice. Removing
  // 10 from an inherited 10, 15, 20 sends 15, 20.
  const percents = Array.isArray(value) ? value.map(Number) : [];
  return (
    <Stack gap={8}>
      <Row wrap>
        {percents.length === 0 && <Muted>Sin porcentajes sugeridos.</Muted>}
        {percents.map((percent, index) => (
          <Chip
            key={percent}
            icon="close"
            label={`${percent}%`}
            accessibilityLabel={`Quitar ${percent}%`}
            disabled={disabled}
            onPress={() => onChange(removeAt(percents, index))}
          />
        ))}
      </Row>
      {percents.length < field.maxItems ? (
        <NewPercent
          field={field}
          disabled={disabled}
          onAdd={(percent) => onChange(addPercent(percents, percent, field.maxItems))}
        />
      ) : (
        <Muted>Máximo {field.maxItems} porcentajes. Quita uno para agregar otro.</Muted>
      )}
    </Stack>
  );
}

interface NewPercentProps {
  field: PercentField;
  disabled: boolean;
  /**
   * Receives a number already parsed against the field's min and max; the limit on the list's
   * length is the parent's concern.
   */
  onAdd(percent: number): void;
}

function NewPercent({ field: { min, max }, disabled, onAdd }: NewPercentProps) {
  const [typed, setTyped] = useState("");
  const [error, setError] = useState<string | null>(null);

  // Drops characters other than digits, percent signs and spaces before cutting to length, so
  // "1a5%" becomes "15%". The last error goes too, since it was about the earlier text.
  function type(text: string): void {
    setTyped(text.replace(/[^\d%\s]/g, "").slice(0, MAX_TYPED_LENGTH));
    setError(null);
  }

  // Runs from the button and from submitting the input. The submit path has no blank check, so
  // blank text is left to the parser. A refused text stays in the input to be corrected.
  function add(): void {
    const percent = parsePercentInput(typed, min, max);
    if (percent === undefined) {
      setError(`Escribe un entero del ${min} al ${max}.`);
      return;
    }
    // Going through type resets the text and the error together. It comes before onAdd because the
    // new number may fill the list, which removes this input.
    type("");
    onAdd(percent);
  }

  return (
    <Field error={error}>
      <Row>
        <TextField
          accessibilityLabel="Nuevo porcentaje de propina"
          placeholder="Ej. 15"
          inputMode="numeric"
          value={typed}
          invalid={error !== null}
          disabled={disabled}
          style={{ width: 130 }}
          onChangeText={type}
          onSubmit={add}
        />
        <Button variant="secondary" label="Agregar" disabled={disabled || isBlank(typed)} onPress={add} />
      </Row>
    </Field>
  );
}
