/*
 * Picks the server's address from the settings, normalizes it and refuses it unless it is HTTPS
 * or, outside production, plain HTTP to a private host. The environment is read in one thin
 * function, and the rules live in another that takes the settings as arguments. Both failures have
 * their own error class, so a caller can tell a missing address from an insecure one.
 */
import { buildSetting, runtimeAppVariant } from "../buildSettings.ts";

export const API_BASE_URL_SETTING = "VITE_API_BASE_URL";

const PRIVATE_HOSTS = [
  "localhost",
  String.raw`(?:127|10)(?:\.\d+){3}`,
  String.raw`192\.168(?:\.\d+){2}`,
  String.raw`172\.(?:1[6-9]|2\d|3[01])(?:\.\d+){2}`,
];
const PRIVATE_HTTP_URL = new RegExp(String.raw`^http://(?:${PRIVATE_HOSTS.join("|")})(?::\d+)?(?:/.*)?$`);

export class MissingDarvoApiBaseUrlError extends Error {
  override readonly name = "MissingDarvoApiBaseUrlError";

  constructor() {
    super(`La app no esta configurada. Define ${API_BASE_URL_SETTING} antes de generar el build.`);
  }
}

export class InsecureDarvoApiBaseUrlError extends Error {
  override readonly name = "InsecureDarvoApiBaseUrlError";
  readonly url: string;

  constructor(url: string) {
    super(`La URL del servidor debe ser HTTPS en produccion. Recibida: ${url}`);
    this.url = url;
  }
}

export interface ApiBaseUrlSettings {
  apiBaseUrl?: string;
  fallbackApiBaseUrl?: string;
  runtimeVariant?: string;
  buildVariant?: string;
}

/** The back-office server's address, without a trailing slash. Throws when it is missing or insecure. */
export function getDarvoApiBaseUrl(): string {
  return getDarvoApiBaseUrlFromEnv({
    apiBaseUrl: buildSetting(API_BASE_URL_SETTING),
    fallbackApiBaseUrl: buildSetting("VITE_FALLBACK_API_BASE_URL"),
    runtimeVariant: runtimeAppVariant(),
    buildVariant: buildSetting("VITE_APP_VARIANT"),
  });
}

export function getDarvoApiBaseUrlFromEnv(settings: ApiBaseUrlSettings): string {
  // `??` falls through only when a setting is undefined, so an empty main address hides the
  // fallback and ends in the missing error.
  const configured = (settings.apiBaseUrl ?? settings.fallbackApiBaseUrl ?? "").trim();
  if (!configured) throw new MissingDarvoApiBaseUrlError();

  const url = normalizeBaseUrl(configured);
  const variant = (settings.runtimeVariant ?? settings.buildVariant ?? "").trim();
  if (!isAcceptableDarvoApiBaseUrl(url, { allowPrivateHttp: variant !== "production" })) {
    throw new InsecureDarvoApiBaseUrlError(url);
  }
  return url;
}

function isAcceptableDarvoApiBaseUrl(url: string, { allowPrivateHttp = true } = {}): boolean {
  return url.startsWith("https://") || (allowPrivateHttp && PRIVATE_HTTP_URL.test(url));
}

/** Trims the address and its trailing slashes, so that a path can follow it. */
export function normalizeBaseUrl(url: string): string {
  return url.trim().replace(/\/+$/, "");
}
