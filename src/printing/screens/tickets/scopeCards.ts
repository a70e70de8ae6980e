/*
 * Models the ticket settings being edited as plain data, with functions that derive new data from
 * it. A server reply becomes one card per scope, edits replace a card's draft, and a save merges
 * that draft with a fresh reply. A card keeps its saved document beside the draft, which lets the
 * merge and the dirty check tell edits from loaded values.
 */
import { mergeEdit } from "#src/lib/mergeEdit.ts";
import type {
  TicketSettings,
  TicketSettingsOverrides,
  TicketSettingsScope,
} from "#src/store/rules/ticketSettings.ts";
import type { AdminTicketSettings, AdminTicketStation } from "../../api/adminTicketSettingsClient.ts";
import { ticketSettingsEqual, toSettingsPayload } from "../../rules/ticketForm/ticketSettingsForm.ts";
import type { TicketLogo } from "../../rules/ticketLogoRules.ts";

/** One scope's document while it is being edited. */
export interface ScopeCard {
  /**
   * Must be unique among the cards, because they are found by it. A station with id "7" gets
   * "station:7", which cannot collide with "organization" or "branch".
   */
  key: string;
  scope: TicketSettingsScope;
  scopeId: string;
  /**
   * The document as last loaded or saved. It is the base of the merge, so edits go to draft alone.
   */
  saved: TicketSettingsOverrides;
  draft: TicketSettingsOverrides;
  /** Why its last save failed. */
  error: string | null;
}

/** All that one load brings. The edits live in it, so the next load starts without them. */
export interface TicketCards {
  organization: ScopeCard;
  branch: ScopeCard;
  stations: (ScopeCard & Pick<AdminTicketStation, "name" | "station">)[];
  defaults: TicketSettings;
  logo: TicketLogo | null;
}

/**
 * A reply without a branch still gives a branch card, with no overrides and the given branchId, so
 * it can be edited and saved.
 */
export function toTicketCards(
  reply: AdminTicketSettings,
  organizationId: string,
  branchId: string,
): TicketCards {
  return {
    organization: cleanCard("organization", "organization", organizationId, reply.organization.settings),
    branch: cleanCard("branch", "branch", branchId, reply.branch?.settings ?? {}),
    stations: reply.stations.map(({ id, name, station, settings }) => ({
      ...cleanCard(`station:${id}`, "preparation_area", id, settings),
      name,
      station,
    })),
    defaults: reply.defaults,
    logo: reply.logo,
  };
}

/**
 * Copies the card that has the key and passes the others on as the same objects. An unknown key
 * changes no card.
 */
export function changeCard(cards: TicketCards, key: string, changes: Partial<ScopeCard>): TicketCards {
  // Generic so that a station's card keeps its name and station in the result type.
  const change = <Card extends ScopeCard>(card: Card) => (card.key === key ? { ...card, ...changes } : card);
  return {
    ...cards,
    organization: change(cards.organization),
    branch: change(cards.branch),
    stations: cards.stations.map(change),
  };
}

/** What a save replaces the scope's document with: the user's changes over what is stored by now. */
export function documentToSave(
  { key, scope, saved, draft }: ScopeCard,
  { organization, branch, stations }: TicketCards,
): TicketSettingsOverrides {
  // Finds the same card in the fresh load. A station that is gone by then is not found, and the
  // draft is used unmerged.
  const current = [organization, branch, ...stations].find((card) => card.key === key);
  return toSettingsPayload(current ? mergeEdit(saved, draft, current.saved) : draft, scope);
}

export function isDirty({ draft, saved, scope }: ScopeCard): boolean {
  return !ticketSettingsEqual(draft, saved, scope);
}

function cleanCard(
  key: string,
  scope: TicketSettingsScope,
  scopeId: string,
  saved: TicketSettingsOverrides,
): ScopeCard {
  // The draft starts as the same object as saved, so neither may be changed in place.
  return { key, scope, scopeId, saved, draft: saved, error: null };
}
