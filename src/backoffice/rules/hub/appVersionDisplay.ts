/**
 * Turns what is known of the running build into two Spanish labels, one for the app and one for
 * its over-the-air update. Missing or blank values lead to a fallback text, so neither label comes
 * out empty.
 */
const OTA_ID_LENGTH = 8;

interface AppVersionDisplay {
  appLabel: string;
  updateLabel: string;
}

interface RunningBuild {
  appName?: string | null;
  version?: string | null;
  build?: string | number | null;
  updateId?: string | null;
  updatesEnabled?: boolean;
  embeddedLaunch?: boolean;
  development?: boolean;
}

/**
 * Without a version the name and build are dropped as well. A numeric build of 0 still shows, as
 * "(0)", since only null and undefined become empty text.
 */
function appLabelOf({ appName, version, build }: RunningBuild): string {
  if (!version?.trim()) return "Tolmar · versión desconocida";
  const label = `${appName?.trim() || "Tolmar"} ${version.trim()}`;
  const buildText = String(build ?? "").trim();
  return buildText ? `${label} (${buildText})` : label;
}

/**
 * The order decides: with updates off nothing but `development` counts, and an embedded launch
 * wins over an id. The id is trimmed before it is cut to 8 characters.
 */
function updateLabelOf({ updatesEnabled, embeddedLaunch, updateId, development }: RunningBuild): string {
  if (!updatesEnabled) return development ? "Entorno de desarrollo" : "Actualizaciones OTA no disponibles";
  if (embeddedLaunch) return "Versión incluida en la instalación";
  const id = updateId?.trim().slice(0, OTA_ID_LENGTH);
  return id ? `Actualización OTA: ${id}` : "Actualización OTA activa";
}

export function resolveAppVersionDisplay(build: RunningBuild): AppVersionDisplay {
  return { appLabel: appLabelOf(build), updateLabel: updateLabelOf(build) };
}
