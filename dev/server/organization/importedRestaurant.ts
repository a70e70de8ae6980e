/*
 * Starts from an empty organization, swaps in the uploaded lists and then adds the users one by
 * one. List rows are only cast to their types, while users are read field by field. The uploading
 * device isn't added here: the caller does that, and sets the first PIN.
 */
import { anyText, type Json, object, objectList, text, textList } from "../http/input.ts";
import { addEmployee } from "./employees.ts";
import { createOrganization, type Employee, type Organization } from "./organization.ts";

/** Builds an organization from the workspace that a device uploads. PINs don't travel with it. */
export function createImportedRestaurant(workspace: Json): Organization {
  const profile = object(workspace, "organization");
  const organization = createOrganization(text(profile, "id"), text(profile, "name"));
  organization.profile.timezone = text(profile, "timezone", organization.profile.timezone);

  // The rows are a device's own workspace records and go back to devices unchanged.
  const rows = <Name extends keyof Organization>(name: Name) =>
    objectList(workspace, name) as Organization[Name];
  organization.branches = rows("branches");
  // `buildWorkspace` sends only active rooms to devices, so each uploaded room needs the flag to
  // be sent back.
  organization.rooms = rows("rooms").map((room) => ({ ...room, active: true }));
  organization.tables = rows("tables").map((table) => ({ ...table, status: "free" }));
  organization.preparationAreas = rows("preparationAreas");
  organization.menuCategories = rows("menuCategories");
  organization.menuItems = rows("menuItems");
  organization.cashRegisters = rows("cashRegisters");
  organization.printers = rows("printers");

  for (const user of objectList(workspace, "users")) {
    // `addEmployee` fills in the rest, including a null credential. Even a user uploaded with
    // `pinEnabled` true can't sign in by PIN until `setPin` has run.
    addEmployee(organization, {
      id: text(user, "id"),
      displayName: text(user, "displayName"),
      role: text(user, "role") as Employee["role"],
      email: anyText(user, "email", "") || null,
      pinEnabled: user.pinEnabled === true,
      branchIds: textList(user, "branchIds", []),
      preparationAreaIds: textList(user, "preparationAreaIds", []),
    });
  }
  return organization;
}
