import { sumBy } from "#src/lib/numbers.ts";
import type {
  TicketSettings,
  TicketSettingsOverrides,
  TicketSettingsScope,
} from "#src/store/rules/ticketSettings.ts";
import { sanitizeTicketSettings } from "../ticketSettingsDocuments.ts";
import {
  groupsForScope,
  type TicketFieldKey,
  type TicketFieldSpec,
  type TicketFieldValue,
  type TicketGroup,
} from "./ticketFields.ts";

export interface InheritanceContext {
  scope: TicketSettingsScope;
  defaults: TicketSettings;
  /** The organization's working document, unsaved edits included. */
  organization: TicketSettingsOverrides;
}

type GroupValues<Value = TicketFieldValue> = Partial<Record<TicketFieldKey, Value>>;

export function getOverride(
  document: TicketSettingsOverrides,
  group: TicketGroup,
  key: TicketFieldKey,
): TicketFieldValue | undefined {
  const values: GroupValues | undefined = document[group];
  return values?.[key];
}

export function isOverridden(
  document: TicketSettingsOverrides,
  group: TicketGroup,
  key: TicketFieldKey,
): boolean {
  return getOverride(document, group, key) !== undefined;
}

/** A value equal to the inherited one is an override too: it stays when the organization's changes. */
export function setOverride(
  document: TicketSettingsOverrides,
  group: TicketGroup,
  key: TicketFieldKey,
  value: TicketFieldValue | undefined,
): TicketSettingsOverrides {
  if (value === undefined) return clearOverride(document, group, key);
  return { ...document, [group]: { ...document[group], [key]: value } };
}

export function clearOverride(
  document: TicketSettingsOverrides,
  group: TicketGroup,
  key: TicketFieldKey,
): TicketSettingsOverrides {
  const { [group]: values = {}, ...otherGroups } = document;
  if (!Object.hasOwn(values, key)) return document;
  const kept = Object.entries(values).filter(([name]) => name !== key);
  return kept.length > 0 ? { ...document, [group]: Object.fromEntries(kept) } : otherGroups;
}

/** What the scope would print without an override of its own. */
export function inheritedValue(
  { group, key }: TicketFieldSpec,
  { scope, defaults, organization }: InheritanceContext,
): TicketFieldValue | null {
  const general = scope === "organization" ? undefined : getOverride(organization, group, key);
  const defaultValues: GroupValues<TicketFieldValue | null> = defaults[group];
  return general ?? defaultValues[key] ?? null;
}

/** What is saved for a scope. A text of blanks stays as an empty override, which prints nothing. */
export function toSettingsPayload(
  document: TicketSettingsOverrides,
  scope: TicketSettingsScope,
): TicketSettingsOverrides {
  // Sanitising cuts to the limits, where blanks must not count, and may uncover blanks of its own.
  const sanitized = sanitizeTicketSettings(trimGroups(document, scope));
  return sanitizeTicketSettings(trimGroups(sanitized, scope));
}

export function ticketSettingsEqual(
  left: TicketSettingsOverrides,
  right: TicketSettingsOverrides,
  scope: TicketSettingsScope,
): boolean {
  // A sanitised document always lists its fields in the same order.
  return JSON.stringify(toSettingsPayload(left, scope)) === JSON.stringify(toSettingsPayload(right, scope));
}

export function countOverrides(document: TicketSettingsOverrides, scope: TicketSettingsScope): number {
  return sumBy(Object.values(toSettingsPayload(document, scope)), (values) => Object.keys(values).length);
}

function trimGroups(document: TicketSettingsOverrides, scope: TicketSettingsScope): unknown {
  const trimGroup = (values: object = {}) =>
    Object.fromEntries(Object.entries(values).map(([key, value]) => [key, trimValue(value)]));
  return Object.fromEntries(groupsForScope(scope).map((group) => [group, trimGroup(document[group])]));
}

function trimValue(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(trimValue).filter((item) => item !== "");
  return typeof value === "string" ? value.trim() : value;
}
