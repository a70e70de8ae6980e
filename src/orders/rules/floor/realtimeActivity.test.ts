/*
 * Checks how requests are shared out between a waiter, nobody and the rest of the room, using one
 * list of items whose ids describe their situation.
 */
import { expect, it } from "vitest";
import { groupRealtimeItems } from "./realtimeActivity.ts";

const ITEMS = [
  { id: "for another", preferredWaiterUserId: "ana" },
  { id: "taken by another", preferredWaiterUserId: null, claimedByUserId: "ana" },
  { id: "for me, taken by another", preferredWaiterUserId: "me", claimedByUserId: "ana" },
  { id: "for another, taken by me", preferredWaiterUserId: "ana", claimedByUserId: "me" },
  { id: "nobody's", preferredWaiterUserId: null, claimedByUserId: null },
];

const groupsFor = (userId: string | null) =>
  groupRealtimeItems(ITEMS, userId).map(({ key, items }) => [key, items.map(({ id }) => id)]);

it("puts the waiter's own requests first, then those of nobody, then the room's", () => {
  // Either being preferred or having claimed it makes a request mine. A claim by somebody else
  // does not take an item out of unassigned.
  expect(groupsFor("me")).toEqual([
    ["mine", ["for me, taken by another", "for another, taken by me"]],
    ["unassigned", ["taken by another", "nobody's"]],
    ["room", ["for another"]],
  ]);
});

it("does not take an unassigned request for that of an absent user", () => {
  // Nothing may land in mine here, although several items hold a null user id.
  expect(groupsFor(null).map(([key]) => key)).toEqual(["unassigned", "room"]);
});
