import fs from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { writeSecretFile } from "./durableFiles.ts";

it.each([
  ["EPERM", 600, "new"],
  ["EBUSY", 600, "new"],
  ["EBUSY", 60_000, "old"],
  ["EIO", 600, "old"],
])("a file whose renaming fails with %s for %i ms ends with its %s content", (code, heldForMs, content) => {
  const file = join(temporaryFolder(), "file");
  writeSecretFile(file, "old");
  vi.useFakeTimers({ toFake: ["Date"] });
  const freeAt = Date.now() + heldForMs;
  const rename = fs.renameSync;
  const spy = vi.spyOn(fs, "renameSync").mockImplementation((from, to) => {
    if (Date.now() >= freeAt) return rename(from, to);
    // With 600 ms, six attempts fail and the seventh succeeds, within the limit of 1000 ms; 60,000
    // ms outlasts it.
    vi.setSystemTime(Date.now() + 100);
    throw Object.assign(new Error(code), { code });
  });
  // Carries the spy over to modules that import `renameSync` by name.
  syncBuiltinESMExports();
  onTestFinished(() => {
    vi.useRealTimers();
    spy.mockRestore();
    syncBuiltinESMExports();
  });

  const write = () => writeSecretFile(file, "new");
  if (content === "new") write();
  else expect(write).toThrow(code);
  expect(fs.readFileSync(file, "utf8")).toBe(content);
});
