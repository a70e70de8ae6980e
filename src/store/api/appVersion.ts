/**
 * Words the app's version as a short label and sends it along as a request header. Formatting
 * depends on its arguments alone, while the module keeps one current label that the header is
 * built from, so no header goes out until a label has been set.
 */
const APP_VERSION_HEADER = "X-Tolmar-App-Version";
const MAX_LABEL_LENGTH = 64;
const OTA_ID_LENGTH = 8;
const NAMED_CHANNELS = ["qa", "dev"];

export interface AppVersionParts {
  appVersion: string;
  otaId?: string | null;
  desktop?: { version: string; channel: string } | null;
}

let currentLabel: string | null = null;

export function formatAppVersionLabel(parts: AppVersionParts): string {
  return fullLabel(parts).slice(0, MAX_LABEL_LENGTH);
}

function fullLabel({ appVersion, otaId, desktop }: AppVersionParts): string {
  if (!desktop) return otaId ? `${appVersion} · ota ${otaId.slice(0, OTA_ID_LENGTH)}` : appVersion;
  // A blank host version would leave "Windows " with a trailing space, which `trimEnd` removes.
  const host = `Windows ${desktop.version.trim()}`.trimEnd();
  const channel = NAMED_CHANNELS.includes(desktop.channel) ? ` (${desktop.channel})` : "";
  return `${host} · app ${appVersion}${channel}`;
}

export function setAppVersionLabel(label?: string | null): void {
  // A blank label becomes null, which keeps the header out altogether.
  currentLabel = label?.trim() || null;
}

export function getAppVersionLabel(): string | null {
  return currentLabel;
}

/** Encoded, because a header cannot carry the label's middle dot. */
export function appVersionHeaders(): Record<string, string> {
  return currentLabel ? { [APP_VERSION_HEADER]: encodeURIComponent(currentLabel) } : {};
}
