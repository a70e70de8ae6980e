/*
 * Shows the targets for one table action in a sheet, grouped in sections, and hands the tapped one
 * to its caller. It keeps no state: the caller supplies sections that are already built, and
 * decides when the sheet closes.
 */
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Mono, Muted, SectionLabel } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import {
  TABLE_ACTION_EMPTY_TEXT,
  TABLE_ACTION_PICKER_TITLES,
  type TableActionKind,
} from "../../../rules/order/tableActionCopy.ts";
import type { TableActionPickerSection, TableActionTarget } from "../../../rules/order/tableActionTargets.ts";

interface TableActionPickerProps {
  kind: TableActionKind;
  sections: TableActionPickerSection[];
  /**
   * Blocks the rows while an action runs, but not the closing of the sheet.
   */
  disabled: boolean;
  /**
   * The return type lets an async handler fit. Nothing here waits for it or catches its errors, so
   * the handler deals with those itself.
   */
  onSelect(target: TableActionTarget): unknown;
  onClose(): unknown;
}

export function TableActionPicker({ kind, sections, disabled, onSelect, onClose }: TableActionPickerProps) {
  // A section without rows would leave a heading over an empty card. When none has rows, the text
  // for this kind of action takes their place.
  const filled = sections.filter((section) => section.rows.length > 0);
  return (
    <AdaptiveSheet title={TABLE_ACTION_PICKER_TITLES[kind]} onClose={onClose}>
      {filled.length === 0 && (
        <Muted role="alert" size={14}>
          {TABLE_ACTION_EMPTY_TEXT[kind]}
        </Muted>
      )}
      {filled.map((section) => (
        <Stack key={section.key} gap={8}>
          {section.title && <SectionLabel style={{ margin: 0 }}>{section.title}</SectionLabel>}
          <ListCard>
            {section.rows.map((target) => (
              <ListRow
                key={target.id}
                title={target.title}
                subtitle={target.subtitle}
                right={target.trailing && <Mono weight={700}>{target.trailing}</Mono>}
                accessibilityLabel={target.accessibilityLabel}
                disabled={disabled}
                onPress={() => onSelect(target)}
              />
            ))}
          </ListCard>
        </Stack>
      ))}
    </AdaptiveSheet>
  );
}
