/*
 * Gives the scripts the project's root folder and version.
 */
import { join } from "node:path";
import manifest from "../package.json" with { type: "json" };

export const PROJECT_ROOT = join(import.meta.dirname, "..");

export const APP_VERSION = manifest.version;
