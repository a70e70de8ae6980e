/*
 * Turns environment variables into the one BuildSettings object that a build works from, and
 * derives further addresses from it. Every address from the environment passes through
 * httpsOrigin, so the functions that append a path can rely on an https origin without a trailing
 * slash. A wrong channel or address throws here, before anything is built.
 */
import { execFileSync } from "node:child_process";
import { type BuildIdentity, PRODUCTION_IDENTITY, QA_IDENTITY } from "#src/host/buildIdentity.ts";
import type { PolicyOrigins } from "#src/host/pages/contentSecurityPolicy.ts";
import { PROJECT_ROOT } from "../project.ts";

/** Everything that differs from one build to another. */
export interface BuildSettings {
  identity: BuildIdentity;
  variant: "production" | "qa" | "development";
  apiUrl: string;
  websiteUrl: string;
  policyOrigins: PolicyOrigins;
}

/** The variables that give a release its addresses. The defaults lie in a domain that nobody can own. */
const ADDRESS_DEFAULTS = {
  TOLMAR_API_URL: "https://api.tolmar.example",
  TOLMAR_QA_API_URL: "https://api-qa.tolmar.example",
  TOLMAR_MEDIA_URL: "https://media.tolmar.example",
  TOLMAR_WEBSITE_URL: "https://tolmar.example",
};

type AddressVariable = keyof typeof ADDRESS_DEFAULTS;

export function releaseSettings(env: NodeJS.ProcessEnv = process.env): BuildSettings {
  // `||` rather than `??`, so a variable that is set but empty also means qa.
  const channel = env.TOLMAR_CHANNEL || "qa";
  if (channel !== "qa" && channel !== "prod") throw new Error('TOLMAR_CHANNEL must be "qa" or "prod".');
  // Both APIs are read whatever the channel, since the policy lists both. A malformed QA address
  // therefore stops a production build too.
  const qaApi = httpsOrigin(env, "TOLMAR_QA_API_URL");
  const productionApi = httpsOrigin(env, "TOLMAR_API_URL");
  return {
    ...(channel === "prod"
      ? { identity: PRODUCTION_IDENTITY, variant: "production", apiUrl: productionApi }
      : { identity: QA_IDENTITY, variant: "qa", apiUrl: qaApi }),
    websiteUrl: httpsOrigin(env, "TOLMAR_WEBSITE_URL"),
    policyOrigins: { media: httpsOrigin(env, "TOLMAR_MEDIA_URL"), apis: [qaApi, productionApi] },
  };
}

/**
 * Empty counts as unset, just as in httpsOrigin, so this names exactly the variables for which a
 * default would be used.
 */
export function unsetAddressVariables(env: NodeJS.ProcessEnv = process.env): string[] {
  return Object.keys(ADDRESS_DEFAULTS).filter((name) => !env[name]);
}

function httpsOrigin(env: NodeJS.ProcessEnv, name: AddressVariable): string {
  // URL.parse gives null for an unreadable address instead of throwing, so that case ends in the
  // error below, which names the variable.
  const url = URL.parse(env[name] || ADDRESS_DEFAULTS[name]);
  if (url?.protocol !== "https:") throw new Error(`${name} must be an https address.`);
  return url.origin;
}

export function feedUrl({ policyOrigins, identity }: BuildSettings): string {
  return `${policyOrigins.media}/escritorio/${identity.channel}/`;
}

export function selfInvoiceUrl({ apiUrl }: BuildSettings): string {
  return `${apiUrl}/facturar`;
}

/** Forty zeros outside a repository, as in an unpacked source archive. */
export function sourceRevision(): string {
  try {
    // Piping keeps git's own complaint off the console when there is no repository. A missing git
    // ends in the catch as well.
    const options = { cwd: PROJECT_ROOT, encoding: "utf8", stdio: "pipe" } as const;
    return execFileSync("git", ["rev-parse", "HEAD"], options).trim();
  } catch {
    return "0".repeat(40);
  }
}
