/*
 * Draws branches as a grid of buttons, one of which is marked as pressed. The parent holds the
 * selection: a press only reports an id, and the mark moves once the new id comes back as a prop.
 * Without any option, a line of text takes the grid's place.
 */
import { Pressable } from "../controls/Pressable.tsx";
import { Text } from "../display/Text.tsx";
import { chunkBranchRows } from "../layout/metrics.ts";
import { Row, Stack } from "../layout/Stack.tsx";
import { useIsTablet } from "../layout/viewport.ts";
import styles from "./BranchSelector.module.css";

interface BranchSelectorProps {
  branches: readonly { id: string; name: string }[];
  /**
   * Null and undefined mark no button, not even the one for all branches, which needs the empty
   * string.
   */
  selectedBranchId: string | null | undefined;
  onChange(id: string): unknown;
  /** Adds a first option, with the empty id, that stands for all branches. */
  includeAllLabel?: string;
  emptyLabel?: string;
  disabled?: boolean;
}

export function BranchSelector(props: BranchSelectorProps) {
  const { branches, selectedBranchId, onChange, includeAllLabel, disabled } = props;
  const { emptyLabel = "Sin sucursales disponibles." } = props;
  const tablet = useIsTablet();
  const size = tablet ? 15 : 13;
  const options = includeAllLabel ? [{ id: "", name: includeAllLabel }, ...branches] : branches;

  // A label for all branches is itself an option, so with one this text never shows, even when
  // there are no branches.
  if (options.length === 0) {
    return (
      <Text size={size} color="ink3">
        {emptyLabel}
      </Text>
    );
  }
  // A tablet gets a single row that wraps by itself; elsewhere chunkBranchRows splits the options
  // into rows that don't wrap.
  return (
    <Stack gap={8}>
      {(tablet ? [options] : chunkBranchRows(options)).map((row) => (
        <Row key={row[0]?.id} wrap={tablet} align="stretch">
          {row.map(({ id, name }) => (
            <Pressable
              key={id}
              className={styles.option}
              aria-pressed={id === selectedBranchId}
              disabled={disabled}
              onPress={() => onChange(id)}
            >
              <Text size={size} weight={700} align="center" lines={2}>
                {name}
              </Text>
            </Pressable>
          ))}
        </Row>
      ))}
    </Stack>
  );
}
