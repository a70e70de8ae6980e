import { buildSetting } from "../buildSettings.ts";
import { getTolmarDesktop } from "../desktop/bridge.ts";
import { formatAppVersionLabel, setAppVersionLabel } from "./appVersion.ts";

const UNKNOWN_HOST = { version: "", channel: "" };

let label: Promise<string> | null = null;

async function storeLabel(): Promise<string> {
  const appVersion = buildSetting("VITE_APP_VERSION") || "desconocida";
  const desktop = await getTolmarDesktop()
    ?.info()
    .catch(() => UNKNOWN_HOST);
  const text = formatAppVersionLabel({ appVersion, desktop });
  setAppVersionLabel(text);
  return text;
}

/** Works the label out once per page; after a failure it answers "" and the next call tries again. */
export function initAppVersionLabel(): Promise<string> {
  label ??= storeLabel().catch(() => {
    label = null;
    return "";
  });
  return label;
}
