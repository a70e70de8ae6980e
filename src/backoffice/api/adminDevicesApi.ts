/*
 * Reads, changes and revokes the devices of an organization through the admin API. The overview
 * pages through the organization's list first, then through all the given branches at once, and
 * merges both by device id. Replies pass through readers that reject unknown platforms or
 * statuses, so callers get typed records or an error. Listing and updating use different record
 * shapes with different sets of statuses.
 */
import * as read from "#src/lib/readers.ts";
import { type AdminApiOptions, requestAdminApi } from "#src/store/api/adminApi.ts";
import { readAdminApi } from "#src/store/api/adminReplies.ts";
import { withListQuery } from "#src/store/api/listQuery.ts";
import {
  type AdminDeviceAccessChange,
  isAdminDevicePlatform,
  isAdminDeviceSummaryStatus,
  isAdminManagedDeviceStatus,
} from "../rules/adminDeviceRules.ts";

const nullableText = read.nullable(read.text);
/**
 * Checked ahead of the full records, so a status of 1 is reported before an unknown platform such
 * as "beos", although platform comes first in the record.
 */
const platformAndStatus = { platform: read.text, status: read.text };

/**
 * A missing appVersion reads as null, whereas lastSeenAt must be present, be it null or text.
 */
const deviceSummary = read.checkingFirst(
  platformAndStatus,
  read.record({
    platform: read.satisfying(isAdminDevicePlatform),
    status: read.satisfying(isAdminDeviceSummaryStatus),
    id: read.text,
    deviceName: read.text,
    appVersion: read.optional(read.text, null),
    branchId: nullableText,
    branchName: nullableText,
    lastSeenAt: nullableText,
    createdAt: read.text,
    totpEnrolled: read.boolean,
  }),
);

/**
 * The reply to an access update. Its status has its own predicate because a managed device can be
 * lost, a value that the summary's predicate refuses.
 */
const managedDevice = read.checkingFirst(
  platformAndStatus,
  read.record({
    platform: read.satisfying(isAdminDevicePlatform),
    status: read.satisfying(isAdminManagedDeviceStatus),
    id: read.text,
    organizationId: read.text,
    name: read.text,
    appVersion: nullableText,
    branchId: nullableText,
    branchName: nullableText,
    assignedUserId: nullableText,
    assignedUserName: nullableText,
    lastSeenAt: nullableText,
    createdAt: read.text,
    updatedAt: read.text,
  }),
);

/**
 * Without a total, the page counts as the whole list: two devices and no total give a total of 2,
 * which ends the paging after that request.
 */
const devicePage = read.map(
  read.record({ devices: read.list(deviceSummary), total: read.numberOrNull }),
  ({ devices, total }) => ({ devices, total: total ?? devices.length }),
);

export type AdminDeviceSummary = read.Result<typeof deviceSummary>;
type AdminManagedDevice = read.Result<typeof managedDevice>;
type DevicePage = read.Result<typeof devicePage>;
type ListOptions = AdminApiOptions & { params?: { limit?: number; offset?: number } };

function listAdminDevices(options: ListOptions): Promise<DevicePage> {
  return listPage("/v1/admin/devices", options);
}

function listAdminBranchDevices(branchId: string, options: ListOptions): Promise<DevicePage> {
  return listPage(`/v1/admin/sucursales/${encodeURIComponent(branchId)}/devices`, options);
}

/** The organization's devices and those of the given branches. A branch that fails is only counted. */
export async function loadAdminDeviceOverview(
  branchIds: readonly string[],
  { pageSize: limit = 100, ...options }: AdminApiOptions & { pageSize?: number },
) {
  // Keeps the caller's options and limit fixed, so that only the offset changes from page to page.
  const pageAt = (offset: number) => ({ ...options, params: { limit, offset } });
  // Awaited outside allSettled, so a failure here rejects the whole overview, and no branch is
  // requested before this list is complete.
  const own = await readAllPages((offset) => listAdminDevices(pageAt(offset)));
  // Waits for every branch whatever its outcome. One failed page drops all the devices of that
  // branch, including pages already read.
  const lists = await Promise.allSettled(
    branchIds.map((id) => readAllPages((offset) => listAdminBranchDevices(id, pageAt(offset)))),
  );
  // Removes devices that several branches report, which makes branchCount a number of distinct
  // devices, not of branches. The organization's own devices are still among them.
  const ofBranches = distinct(lists.flatMap((list) => (list.status === "fulfilled" ? list.value : [])));
  return {
    devices: distinct([...own, ...ofBranches]),
    ownCount: own.length,
    branchCount: ofBranches.length,
    failedBranchCount: lists.filter((list) => list.status === "rejected").length,
  };
}

export function updateAdminDeviceAccess(
  deviceId: string,
  body: AdminDeviceAccessChange,
  options: AdminApiOptions,
): Promise<AdminManagedDevice> {
  // The access update goes to the path under usuarios, not to the devices path that listing and
  // revoking use.
  const path = `/v1/admin/usuarios/dispositivos/${encodeURIComponent(deviceId)}`;
  return readAdminApi(managedDevice, { ...options, method: "PATCH", path, body });
}

export async function revokeAdminDevice(deviceId: string, options: AdminApiOptions): Promise<void> {
  const path = `/v1/admin/devices/${encodeURIComponent(deviceId)}/revoke`;
  // Resolves once the request succeeds; the reply's content is not read.
  await requestAdminApi({ ...options, method: "POST", path });
}

/**
 * Shared by both lists, so they page and validate alike.
 */
function listPage(listPath: string, { params, ...options }: ListOptions): Promise<DevicePage> {
  const path = withListQuery(listPath, { limit: params?.limit, offset: params?.offset });
  return readAdminApi(devicePage, { ...options, path });
}

/**
 * With a limit of 2 and a total of 3, it asks for offsets 0 and 2 and stops at three records.
 */
async function readAllPages(pageAt: (offset: number) => Promise<DevicePage>): Promise<AdminDeviceSummary[]> {
  const devices: AdminDeviceSummary[] = [];
  while (true) {
    // The offset is the number of records received, repeats included. Removing duplicates inside
    // the loop would shift it and fetch records again.
    const page = await pageAt(devices.length);
    devices.push(...page.devices);
    // Uses the total of the latest page, so a total that changes during the reading is respected.
    if (devices.length >= page.total) return distinct(devices);
    // An empty page before the total is reached would leave the offset unchanged and repeat the
    // same request forever.
    if (page.devices.length === 0) throw new Error("El backend no avanzo la paginacion de dispositivos.");
  }
}

/** The first record of each device wins. */
function distinct(devices: readonly AdminDeviceSummary[]): AdminDeviceSummary[] {
  const seen = new Set<string>();
  // Set.add returns the set, which is truthy, so the first record with an id passes and later ones
  // are dropped in their original order.
  return devices.filter(({ id }) => !seen.has(id) && seen.add(id));
}
