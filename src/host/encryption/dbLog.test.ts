/*
 * Writes to a log that is just over its limit, then to one whose folder can't be created.
 */
import { readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { captureConsole } from "#dev/testing/captureConsole.ts";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { createDbLog } from "./dbLog.ts";

it("keeps one older generation of a full log, and never fails", () => {
  const lines = captureConsole();
  const file = join(temporaryFolder(), "db.log");
  // One byte over the limit: a file of exactly 1,000,000 bytes would not be rotated.
  writeFileSync(file, "x".repeat(1_000_001));
  createDbLog(file)("hola");
  expect(readFileSync(file, "utf8")).toMatch(/^\[\d{4}-\d\d-\d\dT[\d:]{8}\.\d{3}Z\] hola\n$/);
  expect(statSync(`${file}.1`).size).toBe(1_000_001);

  // The path leads through a regular file, so creating the folder throws; the console line must
  // still appear.
  createDbLog(join(file, "not a folder", "db.log"))("adios");
  expect(lines).toEqual(["[tolmar-db] hola", "[tolmar-db] adios"]);
});
