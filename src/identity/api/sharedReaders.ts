import * as read from "#src/lib/readers.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import type {
  WorkspaceBranch,
  WorkspaceCashRegister,
  WorkspaceMenuCategory,
  WorkspaceMenuItem,
  WorkspacePreparationArea,
  WorkspacePrinter,
  WorkspaceRoom,
  WorkspaceTable,
} from "#src/store/rules/workspace.ts";

/** Checks a record and keeps it whole, with the fields that the check doesn't name. */
export function wholeRecord<T extends object>(check: (value: unknown) => T): (value: unknown) => T {
  return (value) => ({ ...read.anyRecord(value), ...check(value) });
}

/** For what the server's contract shapes: the local schema refuses a bad value when it is stored. */
export function asReceived<T>(value: unknown): T {
  return value as T;
}

/** A role this version doesn't know is kept, and then gets the narrowest rights everywhere. */
export const roleText = read.map(read.text, asReceived<UserRole>);

export const sessionFields = {
  accessToken: read.text,
  tokenType: read.oneOf(["Bearer"]),
  expiresAt: read.text,
};

/** The lists that every reply with a workspace must carry, besides its users. */
export const workspaceLists = {
  branches: read.requiredList(asReceived<WorkspaceBranch>),
  rooms: read.requiredList(asReceived<WorkspaceRoom>),
  tables: read.requiredList(asReceived<WorkspaceTable>),
  preparationAreas: read.requiredList(asReceived<WorkspacePreparationArea>),
  menuCategories: read.requiredList(asReceived<WorkspaceMenuCategory>),
  menuItems: read.requiredList(asReceived<WorkspaceMenuItem>),
  cashRegisters: read.requiredList(asReceived<WorkspaceCashRegister>),
  printers: read.requiredList(asReceived<WorkspacePrinter>),
};
