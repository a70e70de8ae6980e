/*
 * Edits a list of text lines, with one input and one remove button per line and a button to append
 * another. Each edit builds a whole new array from the current lines and passes it to onChange, so
 * the component holds no state of its own. While the field is inherited, its lines appear as a
 * single read-only block.
 */
import { isLongerThan } from "#src/lib/formValidation.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { removeAt } from "../../../rules/ticketForm/listEditing.ts";
import type { TicketFieldOfKind } from "../../../rules/ticketForm/ticketFields.ts";
import styles from "../tickets.module.css";
import type { FieldControlProps } from "./fieldControl.ts";

/**
 * Characters accepted beyond the field's limit, so that an overlong line can be marked: with a
 * limit of 32 the input takes 52.
 */
const LINE_OVERRUN = 20;

/** Inherited lines are only shown: an override starts without them. */
export function LinesControl(props: FieldControlProps<TicketFieldOfKind<"textList">>) {
  const { field, value, overridden, disabled, onChange } = props;
  // A value that is not an array, such as null, counts as no lines.
  const shown = Array.isArray(value) ? value.map(String) : [];
  // Edits start from this list, so the first line added to an inherited field sends [""]. Rows are
  // keyed by position because lines may be blank or repeated, and a key made from the text would
  // change with each keystroke and remount the input.
  const lines = overridden ? shown : [];

  return (
    <Stack gap={8}>
      {!overridden && shown.length > 0 && (
        <Muted color="ink2" className={styles.panel} style={{ whiteSpace: "pre-line" }}>
          {shown.join("\n")}
        </Muted>
      )}
      {lines.map((line, index) => (
        <Row key={index}>
          <TextField
            accessibilityLabel={`${field.label}: línea ${index + 1}`}
            placeholder={`Línea ${index + 1}`}
            value={line}
            maxLength={field.maxLength + LINE_OVERRUN}
            invalid={isLongerThan(line, field.maxLength)}
            disabled={disabled}
            style={{ flex: 1 }}
            onChangeText={(typed) => onChange(lines.with(index, typed))}
          />
          <IconButton
            icon="trash"
            accessibilityLabel={`Quitar línea ${index + 1}`}
            disabled={disabled}
            onPress={() => onChange(removeAt(lines, index))}
          />
        </Row>
      ))}
      {lines.length < field.maxItems && (
        <Row>
          <Button
            variant="secondary"
            size="sm"
            icon="plus"
            label="Agregar línea"
            disabled={disabled}
            onPress={() => onChange([...lines, ""])}
          />
        </Row>
      )}
    </Stack>
  );
}
