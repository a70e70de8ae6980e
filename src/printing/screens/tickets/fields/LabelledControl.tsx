/*
 * Picks the input for one settings field by its kind and puts it under the field's label and help.
 * Switches, choices and texts are handled here, while the two list kinds go to components of their
 * own. The controls in this module keep no state: they draw from value and overridden, and an edit
 * goes straight out through onChange for the parent to store.
 */
import { Chip } from "#src/ui/controls/Chip.tsx";
import { SwitchRow } from "#src/ui/controls/Switch.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { describeFieldValue } from "../../../rules/ticketForm/fieldCaptions.ts";
import type { TicketFieldOfKind } from "../../../rules/ticketForm/ticketFields.ts";
import type { FieldControlProps } from "./fieldControl.ts";
import { LinesControl } from "./LinesControl.tsx";
import { PercentsControl } from "./PercentsControl.tsx";

/** Room to type past the limit, so that a pasted text is reported rather than silently cut. */
const TEXT_OVERRUN = 40;
/**
 * Fades the active chip while its value is inherited, so that it can be told from the same choice
 * made at this scope.
 */
const INHERITED_CHOICE = { opacity: 0.6 };

/** A field's label and help, with the control that suits its kind. */
export function LabelledControl(props: FieldControlProps) {
  const { field, value, disabled, onChange } = props;
  // A switch row carries its own label and help, so this kind returns before the shared heading is
  // drawn. The strict comparison makes a null value show as off.
  if (field.kind === "boolean") {
    return (
      <SwitchRow
        label={field.label}
        description={field.help}
        value={value === true}
        disabled={disabled}
        onChange={onChange}
      />
    );
  }
  // The field is passed again after the spread because the kind test narrows the field variable,
  // not the props object it was taken from.
  return (
    <>
      <Stack gap={1}>
        <Text size={14} weight={600}>
          {field.label}
        </Text>
        {field.help && <Muted>{field.help}</Muted>}
      </Stack>
      {field.kind === "choice" && <ChoiceControl {...props} field={field} />}
      {field.kind === "text" && <TextControl {...props} field={field} />}
      {field.kind === "textList" && <LinesControl {...props} field={field} />}
      {field.kind === "percentList" && <PercentsControl {...props} field={field} />}
    </>
  );
}

/**
 * The active chip keeps its press handler, so pressing a faded one reports its value as an edit.
 */
function ChoiceControl(props: FieldControlProps<TicketFieldOfKind<"choice">>) {
  const { field, value, overridden, disabled, onChange } = props;
  return (
    <Row wrap>
      {field.options.map((option) => (
        <Chip
          key={option.value}
          label={option.label}
          active={option.value === value}
          style={option.value === value && !overridden ? INHERITED_CHOICE : undefined}
          disabled={disabled}
          onPress={() => onChange(option.value)}
        />
      ))}
    </Row>
  );
}

/**
 * An inherited text is described in the placeholder and the input stays empty, so typing starts a
 * new text instead of editing the inherited one. Clearing an overridden text sends an empty
 * string, which is still a value and not a return to inheritance. With a maxLength of 100 the
 * input accepts 140 characters.
 */
function TextControl(props: FieldControlProps<TicketFieldOfKind<"text">>) {
  const { field, value, overridden, invalid, disabled, onChange } = props;
  return (
    <TextField
      accessibilityLabel={field.label}
      value={overridden ? String(value) : ""}
      placeholder={overridden ? "Vacío: no se imprime" : describeFieldValue(field, value)}
      multiline={field.multiline}
      maxLength={field.maxLength + TEXT_OVERRUN}
      invalid={invalid}
      disabled={disabled}
      onChangeText={onChange}
    />
  );
}
