import type { TicketFieldSpec, TicketFieldValue } from "../../../rules/ticketForm/ticketFields.ts";

/** What the control of every kind of field is given. */
export interface FieldControlProps<Field = TicketFieldSpec> {
  field: Field;
  /** The override, or else the inherited value. */
  value: TicketFieldValue | null;
  overridden: boolean;
  invalid: boolean;
  disabled: boolean;
  onChange(value: TicketFieldValue): void;
}
