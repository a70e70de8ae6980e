import { normalizeBaseUrl } from "#src/store/api/baseUrl.ts";
import { buildSetting } from "#src/store/buildSettings.ts";

export function websitePage(path: string): string {
  return normalizeBaseUrl(buildSetting("VITE_WEBSITE_URL") ?? "") + path;
}

/** The owner's web panel, as it would be typed into a browser. */
export function webPanelAddress(): string {
  return websitePage("/admin").replace(/^https:\/\//, "");
}
