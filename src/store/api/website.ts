import { buildSetting } from "../buildSettings.ts";
import { normalizeBaseUrl } from "./baseUrl.ts";

export function websitePage(path: string): string {
  return normalizeBaseUrl(buildSetting("VITE_WEBSITE_URL") ?? "") + path;
}

/** The owner's web panel, as it would be typed into a browser. */
export function webPanelAddress(): string {
  return websitePage("/admin").replace(/^https:\/\//, "");
}
