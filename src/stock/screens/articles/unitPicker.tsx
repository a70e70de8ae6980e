/*
 * Lets a form choose a unit through two pieces: a button framed as an input that shows the current
 * choice, and a sheet with a searchable list in groups. Neither piece holds the choice. The field
 * is handed display text and reports a press, while the sheet is handed a code and reports a code,
 * so the parent has to turn one into the other and decide when the sheet is mounted. The search
 * text is the only state kept here, and the groups are worked out from it again on each render.
 */
import { useState } from "react";
import { cx } from "#src/ui/classNames.ts";
import { ListCard } from "#src/ui/display/Card.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { InputFrame } from "#src/ui/fields/Field.tsx";
import { SearchField } from "#src/ui/fields/TextField.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import type { AdminInventoryUnit } from "../../rules/inventory/adminInventoryRecords.ts";
import { groupUnits } from "../../rules/inventory/unitCatalog.ts";
import styles from "../stock.module.css";

interface UnitPickerFieldProps {
  label: string;
  /** The text to show, not the code. */
  value: string;
  placeholder?: string;
  error?: string | null;
  disabled?: boolean;
  accessibilityLabel?: string;
  onPress(): unknown;
}

export function UnitPickerField(props: UnitPickerFieldProps) {
  const { label, value, placeholder = "Selecciona", error, disabled, onPress } = props;
  // Read in a second step because its default is built from `value` and `placeholder`, which must
  // be settled first. With an empty `value` and no placeholder given, it becomes "Unidad:
  // Selecciona".
  const { accessibilityLabel = `Unidad: ${value || placeholder}` } = props;
  return (
    <InputFrame {...{ label, error, accessibilityLabel }}>
      {(frame) => (
        <button
          {...frame}
          type="button"
          className={cx(frame.className, styles.unitButton)}
          disabled={disabled}
          onClick={onPress}
        >
          <Text size={15} lines={1} color={value ? "ink1" : "ink3"}>
            {value || placeholder}
          </Text>
          <Icon name="chevDown" color="ink3" />
        </button>
      )}
    </InputFrame>
  );
}

interface UnitPickerModalProps {
  units: readonly AdminInventoryUnit[];
  /** A code; empty for none. */
  selected: string;
  title?: string;
  subtitle?: string;
  /** Offers an entry for no unit, which is chosen as the empty code. */
  noneLabel?: string;
  onSelect(code: string): unknown;
  onClose(): unknown;
}

/** Mounted only while it is open, so it always starts without a search. */
export function UnitPickerModal(props: UnitPickerModalProps) {
  const { units, selected, title = "Selecciona la unidad", subtitle, noneLabel, onSelect, onClose } = props;
  const [search, setSearch] = useState("");
  const groups = groupUnits(units, search);
  // A search made only of spaces counts as none. While this entry is on offer the list is not
  // empty, so the panel for no results stays away even when there are no groups.
  const offersNone = noneLabel !== undefined && search.trim() === "";

  // Builds the row for catalogue units and for the entry without a unit alike. A press only
  // reports the code; closing the sheet is up to the parent.
  const entry = (code: string, label: string) => {
    // The incoming code is trimmed, so " kg " still ticks `kg`, and a blank one ticks the entry
    // for no unit if it is shown.
    const chosen = code === selected.trim();
    const right = (
      <>
        {code !== label && <Muted>{code}</Muted>}
        {chosen && <Icon name="check" color="brandTx" />}
      </>
    );
    return (
      <ListRow
        key={code}
        title={label}
        right={right}
        selected={chosen}
        chevron={false}
        onPress={() => onSelect(code)}
      />
    );
  };

  return (
    <AdaptiveSheet scroll title={title} subtitle={subtitle} minHeight="70vh" onClose={onClose}>
      <SearchField autoFocus placeholder="Buscar unidad..." value={search} onChangeText={setSearch} />
      {offersNone && <ListCard>{entry("", noneLabel)}</ListCard>}
      {groups.map((group) => (
        <Section key={group.title} title={group.title}>
          <ListCard>{group.units.map(({ code, label }) => entry(code, label))}</ListCard>
        </Section>
      ))}
      {groups.length === 0 && !offersNone && <NoUnits search={units.length > 0 ? search.trim() : null} />}
    </AdaptiveSheet>
  );
}

/** `search` is null when there is no catalogue to search in. */
function NoUnits({ search }: { search: string | null }) {
  // The caller passes null when `units` itself is empty, so typing "kg" into a sheet without a
  // catalogue still reports the missing catalogue, not a search without matches.
  return search === null ? (
    <EmptyPanel
      compact
      icon="warning"
      title="Sin catálogo de unidades"
      message="No se pudo cargar el catálogo. Cierra y vuelve a entrar."
    />
  ) : (
    <EmptyPanel
      compact
      icon="search"
      title="Sin coincidencias"
      message={`Ninguna unidad coincide con "${search}".`}
    />
  );
}
