/*
 * Builds the starting data of a restaurant in memory and returns it with its branch and owner. The
 * branch comes first because the room, tables, area, register and owner all refer to its id.
 * Nothing is stored here: the caller has to keep the organization.
 */
import { createLocalId } from "#src/lib/ids.ts";
import { addEmployee } from "./employees.ts";
import { createOrganization, type Row } from "./organization.ts";

type SignUp = {
  name: string;
  ownerName: string;
  ownerEmail: string;
  branchName: string;
  timezone: string;
  tableCount: number;
};

/** A restaurant fresh from sign-up: its owner and one branch with a dining room, a kitchen and a register. */
export function createNewRestaurant(signUp: SignUp) {
  const organization = createOrganization(createLocalId("org"), signUp.name);
  const branch: Row<"branches"> = {
    id: createLocalId("branch"),
    organizationId: organization.id,
    name: signUp.branchName,
    address: "",
    timezone: signUp.timezone,
  };
  // Spread into each row below, so that they all belong to the same organization and branch.
  const place = { organizationId: organization.id, branchId: branch.id };
  const room = { ...place, id: createLocalId("room"), name: "Salón", sortOrder: 0, active: true };

  organization.profile.timezone = signUp.timezone;
  organization.branches = [branch];
  organization.rooms = [room];
  // Numbers start at 1 and are padded to two digits: 12 tables run from "01" to "12", and a
  // hundredth would be "100".
  organization.tables = Array.from({ length: signUp.tableCount }, (_, index) => ({
    ...place,
    id: createLocalId("table"),
    roomId: room.id,
    number: String(index + 1).padStart(2, "0"),
    seats: 4,
    status: "free",
    layoutX: null,
    layoutY: null,
    shape: null,
  }));
  organization.preparationAreas = [
    { ...place, id: createLocalId("area"), name: "Cocina", station: "kitchen", sortOrder: 0, active: true },
  ];
  organization.cashRegisters = [
    { ...place, id: createLocalId("register"), name: "Caja principal", status: "closed" },
  ];
  // The owner has no credential yet, so `hasPin` refuses every PIN until `setPin` gives them one.
  const owner = addEmployee(organization, {
    displayName: signUp.ownerName,
    email: signUp.ownerEmail,
    role: "owner",
    branchIds: [branch.id],
  });
  return { organization, branch, owner };
}
