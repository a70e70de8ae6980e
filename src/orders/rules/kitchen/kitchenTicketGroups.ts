/*
 * Works out which kitchen tickets a set of order lines calls for, in a single pass that merges
 * lines into a map of groups. The tickets come out in the order in which their first lines appear.
 */
import { wholeUnits } from "#src/lib/wholeUnits.ts";
import { type KitchenCourse, normalizeKitchenCourse } from "#src/store/rules/kitchenCourses.ts";
import { DEFAULT_PREP_MINUTES } from "#src/store/rules/orderVocabulary.ts";
import type { OrderLineRow } from "../posRows.ts";

export type KitchenTicketGroup = {
  station: string;
  preparationAreaId: string;
  preparationAreaName: string | null;
  course: KitchenCourse;
  expectedPrepMinutes: number;
};

/** One ticket per preparation area and course, as slow as its slowest line. No area, no ticket. */
export function groupLinesIntoKitchenTickets(lines: readonly OrderLineRow[]): KitchenTicketGroup[] {
  const groups = new Map<string, KitchenTicketGroup>();
  for (const line of lines) {
    if (!line.preparation_area_id) continue;
    const course = normalizeKitchenCourse(line.course);
    const minutes = wholeUnits(line.expected_prep_minutes, DEFAULT_PREP_MINUTES);
    // The course is normalized before it enters the key, so spellings that normalize to the same
    // course share a ticket.
    const key = `${course}:${line.preparation_area_id}`;
    // The first line of a group settles its station and area name; later lines can only raise the
    // minutes. Lines of 8 and 12 minutes make a ticket of 12.
    const group = groups.get(key) ?? {
      station: line.station,
      preparationAreaId: line.preparation_area_id,
      preparationAreaName: line.preparation_area_name,
      course,
      expectedPrepMinutes: minutes,
    };
    groups.set(key, { ...group, expectedPrepMinutes: Math.max(group.expectedPrepMinutes, minutes) });
  }
  return [...groups.values()];
}
