/*
 * Turns the body of a workspace download into typed data, or into null. Small field readers are
 * shared among the row readers, which together make up the workspace reader; readDeviceWorkspace
 * runs that and the stamp reader as one attempt. Rows are read leniently, with defaults for loose
 * values, but a missing required list, organization id or sync time refuses the whole body.
 */
import * as read from "#src/lib/readers.ts";
import { parseTicketSettingsRecords } from "#src/printing/rules/ticketSettingsDocuments.ts";
import { parsePrintLogo } from "#src/store/rules/printLogo.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import type { Workspace, WorkspaceDevice, WorkspaceOrganization } from "#src/store/rules/workspace.ts";
import { asReceived, wholeRecord, workspaceLists } from "./sharedReaders.ts";

/**
 * Anything other than "disabled" reads as active, so an unfamiliar status such as "blocked"
 * doesn't shut a user out.
 */
const accessStatus = read.oneOfOr(["disabled"], "active");
/**
 * String itself serves as the reader: it converts instead of refusing, so a numeric id 7 is stored
 * as "7".
 */
const branchRecord = { id: String, organizationId: String, branchId: String };
/**
 * A row counts as active unless it says false, so rows sent without the flag stay in use.
 */
const ordering = { sortOrder: read.numberOr<number>(0), active: read.notFalse };
const choiceGroup = {
  ...branchRecord,
  ...ordering,
  name: String,
  minSelected: read.numberOr<number>(0),
  maxSelected: read.numberOr<number>(1),
};

const user = read.record({
  id: String,
  organizationId: String,
  displayName: String,
  role: asReceived<UserRole>,
  pinEnabled: Boolean,
  status: accessStatus,
  blockedAt: read.textOrNull,
  blockedReason: read.textOrEmpty,
  branchIds: read.list(String),
  preparationAreaIds: read.list(String),
});

const modifierGroup = read.record({ ...choiceGroup, menuItemId: String, categoryId: read.textOrNull });

const modifier = read.record({
  ...branchRecord,
  ...ordering,
  modifierGroupId: String,
  name: String,
  priceDelta: read.numberOr<number>(0),
});

const comboGroup = read.record({ ...choiceGroup, comboMenuItemId: String });

const comboOption = read.record({
  ...branchRecord,
  ...ordering,
  comboGroupId: String,
  menuItemId: String,
  includedQuantity: read.numberOr<number>(1),
  extraPrice: read.numberOr<number>(0),
});

const paymentTerminal = read.record({
  ...branchRecord,
  name: String,
  provider: read.oneOfOr(["clip"], "mercado_pago"),
  // Fixed, whatever the server sent; the notes below are likewise always empty.
  integrationType: () => "integrated",
  providerLabel: read.textOrEmpty,
  terminalReference: read.textOrEmpty,
  notes: () => "",
  status: accessStatus,
});

/** Left out when the reply carries no list, which tells the store to keep the rows it has. */
function whenListed<T>(reader: read.Reader<T>): read.Reader<T | undefined> {
  // An empty array is still a list and passes as [], which is different from undefined: the first
  // says there are no rows, the second says nothing about them.
  return (value, key) => (Array.isArray(value) ? reader(value, key) : undefined);
}

/**
 * Users and payment terminals must be present as lists, while the lists under whenListed may be
 * missing. Of the organization only the id is checked; its other fields are kept as they came.
 */
const workspace: read.Reader<Workspace> = read.record({
  organization: read.map(wholeRecord(read.record({ id: read.text })), asReceived<WorkspaceOrganization>),
  device: asReceived<WorkspaceDevice | null | undefined>,
  users: read.requiredList(user),
  ...workspaceLists,
  modifierGroups: whenListed(read.list(modifierGroup)),
  modifiers: whenListed(read.list(modifier)),
  menuComboGroups: whenListed(read.list(comboGroup)),
  menuComboOptions: whenListed(read.list(comboOption)),
  ticketSettings: whenListed(parseTicketSettingsRecords),
  printLogo: parsePrintLogo,
  paymentTerminals: read.requiredList(paymentTerminal),
});

const stamp = read.record({ syncedAt: read.text, version: read.numberOr<number>(1) });

export type PulledWorkspace = { workspace: Workspace; syncedAt: string; version: number };

/** Null when the body is not a workspace. */
export function readDeviceWorkspace(body: unknown): PulledWorkspace | null {
  // Both readers run inside one attempt, so a refusal by either gives null and no workspace comes
  // back without its sync time.
  return read.attempt((value, key) => ({ workspace: workspace(value, key), ...stamp(value) }), body);
}
