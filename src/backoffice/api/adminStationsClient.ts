/*
 * Lists, creates, edits and deletes the preparation stations of a branch. All station replies pass
 * through one lenient reader, which demands ids and name but fills in the rest, and which reports
 * errors with messages that name the field. Creating and updating share one request helper, so
 * both return a station of the same shape as the list.
 */
import * as read from "#src/lib/readers.ts";
import { type AdminApiOptions, type AdminApiRequest, requestAdminApi } from "#src/store/api/adminApi.ts";
import { FIELD_NAMING_REPLY_MESSAGES, readAdminApi, requireListed } from "#src/store/api/adminReplies.ts";
import { withQuery } from "#src/store/api/http.ts";
import type { AdminStation, StationKind } from "../rules/stations.ts";

const STATIONS_PATH = "/v1/admin/estaciones";

/**
 * Counts what points to a station; a count that is not a number reads as 0.
 */
const usage = read.record({ menuItemCount: read.numberOr(0), printerCount: read.numberOr(0) });

/**
 * The identifying texts must not be empty. Any kind other than exactly "bar" reads as kitchen, and
 * active follows plain truthiness, so 1 counts as true.
 */
const station: read.Reader<AdminStation> = read.record({
  id: read.nonEmptyText,
  organizationId: read.nonEmptyText,
  branchId: read.nonEmptyText,
  name: read.nonEmptyText,
  station: read.oneOfOr(["bar"], "kitchen"),
  sortOrder: read.numberOr(0),
  active: Boolean,
  // Replaces null or undefined with an empty object, from which the reader makes two zero counts.
  // Other wrong values still fail.
  usage: (value) => usage(value ?? {}),
});

export function listAdminStations({
  branchId,
  includeInactive,
  ...options
}: AdminApiOptions & { branchId?: string; includeInactive?: boolean }): Promise<AdminStation[]> {
  // Both false and undefined turn into null, so they ask for the same list, the one without
  // inactive stations.
  const path = withQuery(STATIONS_PATH, {
    branchId: branchId?.trim(),
    includeInactive: includeInactive || null,
  });
  return readAdminApi(
    read.member("items", read.list(station)),
    { ...options, path },
    FIELD_NAMING_REPLY_MESSAGES,
  );
}

/** A station as it is now. */
export async function getAdminStation(
  { id, branchId }: Pick<AdminStation, "id" | "branchId">,
  options: AdminApiOptions,
): Promise<AdminStation> {
  // Asks for inactive stations too; without that, a station that is switched off could not be
  // found by its id.
  return requireListed(await listAdminStations({ branchId, includeInactive: true, ...options }), id);
}

export function createAdminStation(
  body: { branchId: string; name: string; station: StationKind },
  options: AdminApiOptions,
): Promise<AdminStation> {
  // A reply that leaves the outcome open may hide a finished creation, hence the hint to look at
  // the stations first.
  return requestStation({
    ...options,
    method: "POST",
    path: STATIONS_PATH,
    body,
    lookFirst: "las estaciones",
  });
}

/**
 * Accepts any subset of the three fields. Setting active to false is refused while something still
 * points to the station.
 */
export function updateAdminStation(
  stationId: string,
  body: Partial<Pick<AdminStation, "name" | "station" | "active">>,
  options: AdminApiOptions,
): Promise<AdminStation> {
  return requestStation({ ...options, method: "PATCH", path: stationPath(stationId), body });
}

export async function deleteAdminStation(stationId: string, options: AdminApiOptions): Promise<void> {
  // Rejects when the station is still in use, so the caller must be ready to show that message.
  await requestAdminApi({ ...options, method: "DELETE", path: stationPath(stationId) });
}

/**
 * Keeps the reader and its messages together, so that a single station is checked like one in the
 * list.
 */
function requestStation(request: AdminApiRequest): Promise<AdminStation> {
  return readAdminApi(station, request, FIELD_NAMING_REPLY_MESSAGES);
}

function stationPath(stationId: string): string {
  return `${STATIONS_PATH}/${encodeURIComponent(stationId)}`;
}
