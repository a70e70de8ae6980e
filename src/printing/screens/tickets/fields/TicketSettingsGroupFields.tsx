/*
 * Renders one group of settings as a section with a row per field, all working on the draft of a
 * single scope. A row finds out whether its field is overridden, what it would inherit and which
 * of the two to show, and hands that to the control. Edits and resets both derive a draft from the
 * current one and send it up through onChange, so nothing is stored here.
 */
import type { TicketSettingsOverrides } from "#src/store/rules/ticketSettings.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { fieldCaption } from "../../../rules/ticketForm/fieldCaptions.ts";
import {
  fieldsForGroup,
  TICKET_GROUP_LABELS,
  type TicketFieldSpec,
  type TicketGroup,
} from "../../../rules/ticketForm/ticketFields.ts";
import {
  clearOverride,
  getOverride,
  type InheritanceContext,
  inheritedValue,
  isOverridden,
  setOverride,
} from "../../../rules/ticketForm/ticketSettingsForm.ts";
import { errorKey, type TicketSettingsErrors } from "../../../rules/ticketForm/ticketValidation.ts";
import styles from "../tickets.module.css";
import { LabelledControl } from "./LabelledControl.tsx";

interface GroupFieldsProps {
  group: TicketGroup;
  draft: TicketSettingsOverrides;
  ctx: InheritanceContext;
  errors: TicketSettingsErrors;
  disabled: boolean;
  /**
   * Receives the whole draft and not just the changed field, so the parent can put it in place of
   * the old one.
   */
  onChange(draft: TicketSettingsOverrides): void;
}

export function TicketSettingsGroupFields(props: GroupFieldsProps) {
  return (
    <Section title={TICKET_GROUP_LABELS[props.group]} gap={0}>
      {fieldsForGroup(props.group).map((field) => (
        <FieldRow {...props} key={field.key} field={field} />
      ))}
    </Section>
  );
}

function FieldRow(props: GroupFieldsProps & { field: TicketFieldSpec }) {
  const { field, group, draft, disabled, onChange } = props;
  // Asked of the draft, because the value alone does not tell where it came from.
  const overridden = isOverridden(draft, group, field.key);
  // Worked out for overridden fields too, since the caption is given both values.
  const inherited = inheritedValue(field, props.ctx);
  // The nullish operator matters: an override of false or an empty string is kept and shown,
  // whereas || would swap it for the inherited value. A switch turned off here over an inherited
  // true therefore stays off.
  const value = getOverride(draft, group, field.key) ?? inherited;
  // Looked up by group and field key together; no entry means that the field has no error.
  const error = props.errors[errorKey(group, field.key)];

  return (
    <Stack role="group" aria-label={field.label} gap={6} className={styles.field}>
      <LabelledControl
        {...{ field, value, overridden, disabled }}
        invalid={error !== undefined}
        onChange={(edited) => onChange(setOverride(draft, group, field.key, edited))}
      />
      {error && (
        <Text role="alert" size={12} weight={600} color="danger">
          {error}
        </Text>
      )}
      <Row justify="between">
        <Muted
          size={12}
          weight={overridden ? 700 : undefined}
          color={overridden ? "brandTx" : undefined}
          grow
        >
          {fieldCaption(field, overridden, value, inherited)}
        </Muted>
        {overridden && (
          <Button
            variant="link"
            size="sm"
            label="Usar el heredado"
            accessibilityLabel={`Usar el heredado: ${field.label}`}
            className={styles.inherit}
            disabled={disabled}
            onPress={() => onChange(clearOverride(draft, group, field.key))}
          />
        )}
      </Row>
    </Stack>
  );
}
