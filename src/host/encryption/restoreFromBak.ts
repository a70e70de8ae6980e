/*
 * Replaces the database file with a copy of its plain backup, moving the current file to a stamped
 * name first.
 */
import { existsSync } from "node:fs";
import { basename } from "node:path";
import { copyDurable, moveFile } from "../durableFiles.ts";
import { asidePath, BAK_SUFFIX, moveAside, removeWithSides, STAGE_SUFFIX } from "./databaseFiles.ts";
import type { DbLog } from "./dbLog.ts";
import { bakState } from "./fileStates.ts";

/** Puts the plain backup in the database's place. The backup stays, and nothing current is overwritten. */
export function restoreFromBak(file: string, stamp: number, log: DbLog): void {
  // Checked before anything moves, so an invalid backup leaves the current file in its place.
  if (bakState(file) !== "usable") throw new Error("el respaldo no es una base plana valida");

  const aside = asidePath(file, stamp);
  moveAside(file, aside);
  // There is nothing aside when the database file was missing.
  if (existsSync(aside)) log(`la base anterior se aparto como ${basename(aside)}`);

  // The copy is made under another name and then moved, so an interrupted copy never stands under
  // the database's name.
  const stage = file + STAGE_SUFFIX;
  removeWithSides(stage);
  copyDurable(file + BAK_SUFFIX, stage);
  moveFile(stage, file);
}
