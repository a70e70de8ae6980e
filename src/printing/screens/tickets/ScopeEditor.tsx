/*
 * Draws one scope of the ticket settings as a folding card: a header with its state, then the
 * scope's own tools, its field groups and a bar to save or discard. Nothing is stored here; the
 * draft comes from the card, and edits, saves and folding go back through the editor. Override
 * count and validation are worked out from the draft on every render, so the header and the save
 * button follow unsaved edits.
 */
import type { ReactNode } from "react";
import { countText } from "#src/lib/text.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { groupsForScope } from "../../rules/ticketForm/ticketFields.ts";
import { countOverrides } from "../../rules/ticketForm/ticketSettingsForm.ts";
import { validateTicketSettings } from "../../rules/ticketForm/ticketValidation.ts";
import { TicketSettingsGroupFields } from "./fields/TicketSettingsGroupFields.tsx";
import { isDirty, type ScopeCard, type TicketCards } from "./scopeCards.ts";
import styles from "./tickets.module.css";
import { saveActionOf, type TicketEditor } from "./useTicketEditor.ts";

export interface ScopeProps {
  editor: TicketEditor;
  cards: TicketCards;
  card: ScopeCard;
}

/**
 * Title, subtitle and tools are what differ between scopes; the rest is passed on whole to the
 * save bar.
 */
interface ScopeEditorProps extends ScopeProps {
  title: string;
  subtitle: string;
  /** The scope's own tools, above its fields. */
  children: ReactNode;
}

/** One scope's card, which folds away. */
export function ScopeEditor({ title, subtitle, children, ...props }: ScopeEditorProps) {
  const { editor, cards, card } = props;
  const { scope, draft } = card;
  // The editor holds a single open key, so opening one card folds the previous one.
  const open = editor.openKey === card.key;
  // Counted in the draft, so an override shows here before it is saved. With none, the scope takes
  // everything from the levels above.
  const overrides = countOverrides(draft, scope);
  const errors = validateTicketSettings(draft, scope);

  // Stays visible while the card is folded, so unsaved changes aren't forgotten in a closed card.
  const status = (
    <>
      <Pill tone={overrides > 0 ? "accent" : "neutral"}>
        {overrides > 0 ? countText(overrides, "personalizado") : "Todo heredado"}
      </Pill>
      {isDirty(card) && <Pill tone="warning">Sin guardar</Pill>}
      <Icon name={open ? "chevDown" : "chev"} size={18} color="ink3" />
    </>
  );
  // The fields receive the organization's draft and not its saved settings, so edits still unsaved
  // there are already taken into account in the other scopes.
  return (
    <ListCard accessibilityLabel={title}>
      <ListRow
        title={title}
        subtitle={subtitle}
        right={status}
        chevron={false}
        expanded={open}
        accessibilityLabel={`${title}: ${subtitle}`}
        onPress={() => editor.toggle(card)}
      />
      {open && (
        <>
          <Stack gap={16} padding={16}>
            {children}
            {groupsForScope(scope).map((group) => (
              <TicketSettingsGroupFields
                key={group}
                group={group}
                draft={draft}
                ctx={{ scope, defaults: cards.defaults, organization: cards.organization.draft }}
                errors={errors}
                disabled={editor.busy}
                onChange={(edited) => editor.edit(card, edited)}
              />
            ))}
          </Stack>
          <SaveBar {...props} invalid={Object.keys(errors).length > 0} />
        </>
      )}
    </ListCard>
  );
}

/**
 * Discarding and saving have different conditions: an unchanged card or a busy editor locks both,
 * while invalid fields lock only saving, so a bad draft can still be thrown away. A failed save
 * shows through card.error.
 */
function SaveBar({ editor, card, invalid }: ScopeProps & { invalid: boolean }) {
  // The editor runs actions for several cards, so comparing with this card's own action keeps the
  // other cards from showing "Guardando…".
  const saving = editor.runningAction === saveActionOf(card);
  const locked = editor.busy || !isDirty(card);
  return (
    <Stack gap={8} className={styles.saveBar}>
      <Notice tone="danger">{card.error}</Notice>
      <Row equal gap={10}>
        <Button
          variant="secondary"
          label="Descartar"
          disabled={locked}
          onPress={() => editor.discard(card)}
        />
        <Button
          label={saving ? "Guardando…" : "Guardar"}
          busy={saving}
          disabled={locked || invalid || card.scopeId === ""}
          onPress={() => editor.save(card)}
        />
      </Row>
      {invalid && <Muted color="danger">Corrige los campos marcados para guardar.</Muted>}
    </Stack>
  );
}
