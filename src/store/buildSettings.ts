/** Settings fixed when the page is built. An unset one is undefined, which is not the same as empty. */
type BuildSetting =
  | "VITE_PRODUCT_NAME"
  | "VITE_API_BASE_URL"
  | "VITE_FALLBACK_API_BASE_URL"
  | "VITE_APP_VARIANT"
  | "VITE_APP_VERSION"
  | "VITE_WEBSITE_URL"
  | "VITE_SELF_INVOICE_URL";

type Settings = Readonly<Record<string, string | undefined>>;

export function buildSetting(name: BuildSetting): string | undefined {
  // Code that was never bundled, such as a benchmark, takes its settings from its process.
  const settings: Settings = import.meta.env ?? processSettings();
  return settings[name];
}

/** The variant named by the running process, where there is one; it overrides the build's. */
export function runtimeAppVariant(): string | undefined {
  return processSettings().VITE_APP_VARIANT;
}

function processSettings(): Settings {
  return (globalThis as { process?: { env?: Settings } }).process?.env ?? {};
}
