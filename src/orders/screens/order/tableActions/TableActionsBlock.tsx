/*
 * Draws a button for each kind of table action and reports the kind that was pressed; the order of
 * the buttons is that of TABLE_ACTION_KINDS.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import {
  TABLE_ACTION_BLOCK_TITLE,
  TABLE_ACTION_KINDS,
  TABLE_ACTION_LABELS,
  type TableActionKind,
} from "../../../rules/order/tableActionCopy.ts";

/**
 * Needs a key for every TableActionKind: a new kind without an icon here fails the type check
 * where the button looks it up.
 */
const ICONS = { move: "switch", merge: "tables", transfer: "user" } as const;

interface TableActionsBlockProps {
  disabled: boolean;
  onPress(kind: TableActionKind): unknown;
}

export function TableActionsBlock({ disabled, onPress }: TableActionsBlockProps) {
  return (
    <Section title={TABLE_ACTION_BLOCK_TITLE} gap={6}>
      {TABLE_ACTION_KINDS.map((kind) => (
        <Button
          key={kind}
          full
          size="sm"
          variant="secondary"
          icon={ICONS[kind]}
          label={TABLE_ACTION_LABELS[kind]}
          disabled={disabled}
          onPress={() => onPress(kind)}
        />
      ))}
    </Section>
  );
}
