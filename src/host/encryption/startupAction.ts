/*
 * Maps the key's status and the two file states to one start-up action, without touching the disk.
 * Protection and key problems are tested first, because the caller does not examine the files in
 * those cases.
 */
import type { BakState, MainState } from "./fileStates.ts";
import type { KeyReadResult } from "./keyFileStore.ts";

export type StartupAction =
  | "abort-no-secure-storage"
  | "abort-key-io-error"
  | "abort-key-unreadable"
  | "preserve-orphan-wal"
  | "create-encrypted"
  | "open-encrypted"
  | "open-encrypted-discard-bak"
  | "migrate"
  | "restore-bak"
  | "quarantine-and-create";

export function decideStartupAction(
  protectionAvailable: boolean,
  key: KeyReadResult["status"],
  main: MainState,
  backup: BakState,
): StartupAction {
  if (!protectionAvailable) return "abort-no-secure-storage";
  if (key === "io-error") return "abort-key-io-error";
  if (key === "unreadable") return "abort-key-unreadable";
  switch (main) {
    case "orphan-wal":
      return "preserve-orphan-wal";
    case "missing":
      // A missing file with a usable backup is restored; with "none" or "unusable" a new database
      // is created.
      return backup === "usable" ? "restore-bak" : "create-encrypted";
    case "plaintext":
      return "migrate";
    case "keyed-ok":
      // Once the encrypted file opens with the key, a backup in any state is surplus, even an
      // "unusable" one.
      return backup === "none" ? "open-encrypted" : "open-encrypted-discard-bak";
    case "keyed-fail":
      return backup === "usable" ? "restore-bak" : "quarantine-and-create";
  }
}
