/*
 * Draws the card that the printer searches share: a heading with the state of the search, an
 * optional search button and error, and a scrolling list of what was found. It does no searching
 * itself; the picker that uses it supplies the texts, the rows and their press handlers.
 */
import type { ComponentProps } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";

/**
 * In pixels, as React reads a bare number in a style. A longer list scrolls inside the card and
 * doesn't push the address field far down.
 */
const MAX_LIST_HEIGHT = 250;

export interface PickerProps {
  /** The form's. */
  address: string;
  /**
   * The name is optional, as not every search can offer one.
   */
  onPick(address: string, suggestedName?: string): void;
}

type FoundPrinter = Pick<
  ComponentProps<typeof ListRow>,
  "title" | "subtitle" | "right" | "selected" | "onPress"
> & {
  /**
   * Serves as the React key and is not passed to the row, so it must be unique within the list.
   */
  id: string;
};

interface FoundPrintersProps {
  title: string;
  status: string;
  /**
   * Without it the card has no button. The variant, size and icon are fixed by the card, and the
   * picker supplies the rest.
   */
  search?: Pick<ComponentProps<typeof Button>, "label" | "accessibilityLabel" | "busy" | "onPress">;
  error?: string | null;
  /**
   * Null, undefined and an empty list look the same here: no list is drawn, so the status text has
   * to tell a search not yet made from one that found nothing.
   */
  printers: readonly FoundPrinter[] | null | undefined;
}

/** The card in which every picker lists what it has found. */
export function FoundPrinters({ title, status, search, error, printers }: FoundPrintersProps) {
  // The error stands under the heading and doesn't replace the list, so printers found earlier can
  // stay on display beside it. A selected row swaps its printer icon for a check mark.
  return (
    <ListCard accessibilityLabel={title}>
      <ListRow
        title={title}
        subtitle={status}
        actions={search && <Button variant="secondary" size="sm" icon="search" {...search} />}
      >
        {error && (
          <Text role="alert" size={12.5} color="danger">
            {error}
          </Text>
        )}
      </ListRow>
      {printers && printers.length > 0 && (
        <Stack gap={0} style={{ maxHeight: MAX_LIST_HEIGHT, overflowY: "auto" }}>
          {printers.map(({ id, ...row }) => (
            <ListRow key={id} icon={row.selected ? "check" : "print"} chevron={false} {...row} />
          ))}
        </Stack>
      )}
    </ListCard>
  );
}
