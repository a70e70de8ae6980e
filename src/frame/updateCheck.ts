// No screen leads here.

import * as read from "#src/lib/readers.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { type HttpFunction, platformFetch } from "#src/store/api/http.ts";

const publishedVersion = read.record({
  latestVersion: read.textOrNull,
  minimumVersion: read.textOrNull,
  storeUrl: read.textOrNull,
});

/**
 * Partial lets a field be absent as well as null; decideAppUpdate treats both the same.
 */
type PublishedVersion = Partial<read.Result<typeof publishedVersion>>;

type AppUpdateDecision =
  { kind: "none" } | { kind: "required" | "optional"; storeUrl: string; latestVersion: string };

const NO_UPDATE: AppUpdateDecision = { kind: "none" };

/**
 * A part with no leading number counts as 0, so " 1.x" becomes [1, 0] and an empty string becomes
 * [0].
 */
function versionParts(version: string): number[] {
  return version
    .trim()
    .split(".")
    .map((part) => Number.parseInt(part, 10) || 0);
}

/** Negative when `a` is the older version. */
export function compareAppVersions(a: string, b: string): number {
  const [left, right] = [versionParts(a), versionParts(b)];
  // Runs to the longer length and fills the shorter side with 0: "2.0.1" against "2.0" is settled
  // by 1 - 0. Parts compare as numbers, so "1.9" against "1.10" gives 9 - 10 = -1.
  for (let index = 0; index < Math.max(left.length, right.length); index++) {
    const difference = (left[index] ?? 0) - (right[index] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

function decideAppUpdate(
  current: string | null | undefined,
  published: PublishedVersion | null,
): AppUpdateDecision {
  const { latestVersion, minimumVersion, storeUrl } = published ?? {};
  // Without a store link there is nowhere to send the person, so even a version below the minimum
  // gets no update.
  if (!current || !latestVersion || !storeUrl) return NO_UPDATE;
  // The minimum goes first: 1.0.0 is below both 1.1.0 and 1.2.0, and the other order would call
  // that optional.
  if (minimumVersion && compareAppVersions(current, minimumVersion) < 0)
    return { kind: "required", storeUrl, latestVersion };
  return compareAppVersions(current, latestVersion) < 0
    ? { kind: "optional", storeUrl, latestVersion }
    : NO_UPDATE;
}

interface UpdateCheck {
  platform: string;
  currentVersion: string | null | undefined;
  apiBaseUrl?: string;
  fetchImpl?: HttpFunction;
}

/** For platforms that update through a store; the desktop host updates itself. Never rejects. */
export async function checkForAppUpdate(check: UpdateCheck): Promise<AppUpdateDecision> {
  try {
    // The defaults are worked out inside the try, so a failure to find the base URL also ends as
    // no update.
    const { platform, currentVersion, apiBaseUrl = getDarvoApiBaseUrl(), fetchImpl = platformFetch } = check;
    const response = await fetchImpl(`${apiBaseUrl}/v1/app/version`);
    if (!response.ok) return NO_UPDATE;
    const entry = read.recordOrEmpty(await response.json())[platform];
    return decideAppUpdate(currentVersion, read.attempt(publishedVersion, entry));
  } catch {
    return NO_UPDATE;
  }
}
