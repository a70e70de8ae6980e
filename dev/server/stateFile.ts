import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { moveFile } from "#src/host/durableFiles.ts";
import { emptyState, type ServerState } from "./state.ts";

export function loadState(file: string | undefined): ServerState {
  if (!file || !existsSync(file)) return emptyState();
  return { ...emptyState(), ...JSON.parse(readFileSync(file, "utf8")) };
}

/** Written aside and renamed, so that a kill in mid-write leaves the previous state whole. */
export function saveState(file: string, state: ServerState): void {
  const draft = `${file}.tmp`;
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(draft, JSON.stringify(state), { mode: 0o600 });
  moveFile(draft, file);
}
