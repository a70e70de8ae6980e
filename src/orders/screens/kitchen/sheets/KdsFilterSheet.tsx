/*
 * Draws the sheet where the mode is picked and, in modes other than recall, a ticket status. It
 * holds no state: the chosen mode and status come in as props and a press goes out through the
 * matching handler, so the check mark moves only when the parent passes a new value. Both lists
 * share one row component, which adds a dot and a count only when it is given them.
 */
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Spacer } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import { useTheme } from "#src/ui/theme/ThemeProvider.tsx";
import { cssColor } from "#src/ui/theme/tokens.ts";
import type { KdsTicket } from "../../../rules/kds/kdsTickets.ts";
import {
  countTicketsByStatus,
  KDS_MODES,
  KDS_STATUS_FILTERS,
  type KdsMode,
  type KdsStatusFilter,
} from "../../../rules/kds/views.ts";
import { resolveKdsToneColors } from "../kdsToneColors.ts";
import styles from "./KdsSheets.module.css";

interface KdsFilterSheetProps {
  visible: boolean;
  mode: KdsMode;
  status: KdsStatusFilter;
  /** Those of the mode, for the counts. */
  tickets: readonly KdsTicket[];
  onModeChange(mode: KdsMode): unknown;
  onStatusChange(status: KdsStatusFilter): unknown;
  onClose(): unknown;
}

/**
 * The rest props, visible and onClose, go to the sheet unchanged. Neither change handler closes it
 * here, so mode and status can be changed in one visit unless the parent hides the sheet.
 */
export function KdsFilterSheet({
  mode,
  status,
  tickets,
  onModeChange,
  onStatusChange,
  ...sheet
}: KdsFilterSheetProps) {
  const theme = useTheme();
  return (
    <AdaptiveSheet {...sheet} title="Filtros" closeLabel="Cerrar filtros">
      <Section title="Estación" gap={2}>
        {KDS_MODES.map(({ id, ...texts }) => (
          <FilterOption key={id} {...texts} selected={id === mode} onPress={() => onModeChange(id)} />
        ))}
      </Section>
      {mode !== "recall" && (
        <Section title="Estado" gap={2}>
          {KDS_STATUS_FILTERS.map(({ id, label, tone }) => (
            <FilterOption
              key={id}
              label={label}
              count={countTicketsByStatus(tickets, id)}
              dotColor={resolveKdsToneColors(tone, theme.mode).dot}
              selected={id === status}
              onPress={() => onStatusChange(id)}
            />
          ))}
        </Section>
      )}
    </AdaptiveSheet>
  );
}

interface FilterOptionProps {
  label: string;
  description?: string;
  /**
   * Zero is a real count: the row tests for undefined, so 0 is still shown and read out after the
   * label, while an option without a count is read by its label alone.
   */
  count?: number;
  dotColor?: string;
  selected: boolean;
  onPress(): unknown;
}

function FilterOption({ label, description, count, dotColor, selected, onPress }: FilterOptionProps) {
  return (
    <Pressable
      className={styles.option}
      role="radio"
      aria-checked={selected}
      accessibilityLabel={count === undefined ? label : `${label}: ${count}`}
      onPress={onPress}
    >
      {dotColor && <span className={styles.dot} style={{ background: cssColor(dotColor) }} />}
      <Text size={15} weight={700}>
        {label}
      </Text>
      {description && <Muted>{description}</Muted>}
      <Spacer />
      {count !== undefined && <Mono color="ink2">{count}</Mono>}
      <span className={styles.check}>{selected && <Icon name="check" color="brandTx" stroke={2.6} />}</span>
    </Pressable>
  );
}
