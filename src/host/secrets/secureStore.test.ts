/*
 * Exercises DesktopSecureStore on a real temporary folder, with an AES cipher in place of the
 * system's protection. Opening a second store on the same folder plays the part of a restart. To
 * make reads or writes fail, the tests put a directory where the store expects a file.
 */
import { mkdirSync, readFileSync, renameSync, rmdirSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { createAesCipher } from "#dev/shell/aesCipher.ts";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { DesktopSecureStore } from "./secureStore.ts";

function storeWithToken() {
  const folder = temporaryFolder();
  const cipher = createAesCipher();
  const file = join(folder, "secure-store.json");
  const open = (withCipher = cipher) => new DesktopSecureStore(folder, withCipher);
  open().setItem("token", "secreto");
  return { file, open, cipher, keys: () => Object.keys(JSON.parse(readFileSync(file, "utf8"))) };
}

it("keeps values protected, in the order of their first setting, across restarts", () => {
  const { file, open, keys } = storeWithToken();
  // This key would set a prototype, not an entry, if it were assigned on an ordinary object. Its
  // empty value must come back as itself and not as absent.
  open().setItem("__proto__", "");
  open().setItem("token", "otro secreto");
  expect(keys()).toEqual(["token", "__proto__"]);
  expect([open().getItem("token"), open().getItem("__proto__")]).toEqual(["otro secreto", ""]);
  // Base64 alone would hide the text from a plain search but protect nothing.
  expect(readFileSync(file, "utf8")).not.toContain(btoa("otro secreto"));
  // Windows has no such modes: there the user's own folder keeps others out.
  if (process.platform !== "win32") expect(statSync(file).mode & 0o077).toBe(0);
});

it("reads another user's value as absent and leaves it in the file; without protection it stores nothing", () => {
  const { open, keys, cipher } = storeWithToken();
  // A second cipher can't decrypt the first one's values, just as another user couldn't.
  const stranger = open(createAesCipher());
  expect(stranger.getItem("token")).toBeNull();
  stranger.setItem("theme", "dark");
  expect(() => open({ ...cipher, isAvailable: () => false }).setItem("x", "y")).toThrow("no esta disponible");
  expect(keys()).toEqual(["token", "theme"]);
});

// One text isn't JSON; the other is, but holds a number where a protected string belongs.
it.each(["{broken", '{"number":1}'])("starts empty from %s", (text) => {
  const { file, open, keys } = storeWithToken();
  writeFileSync(file, text);
  open().setItem("theme", "dark");
  expect(keys()).toEqual(["theme"]);
});

it("never overwrites a file that it only could not read", () => {
  const { file, open } = storeWithToken();
  const store = open();
  renameSync(file, `${file}.held`);
  // Reading a directory fails with EISDIR, which differs from a missing file: treating it as empty
  // would lose the stored token at the next write.
  mkdirSync(file);
  expect(store.getItem("token")).toBeNull();
  expect(() => store.setItem("theme", "dark")).toThrow("EISDIR");
  expect(() => store.deleteItem("token")).toThrow("EISDIR");

  rmdirSync(file);
  renameSync(`${file}.held`, file);
  // The same store reads the value again, so the failed read was not remembered as an absence.
  expect(store.getItem("token")).toBe("secreto");
});

it("knows a value that it can't write for the rest of the run, but takes no failed deletion for done", () => {
  const { file, open, keys } = storeWithToken();
  const store = open();
  // Blocks the temporary file that a write goes through, while the store file itself stays
  // readable.
  mkdirSync(`${file}.tmp`);
  expect(() => store.setItem("theme", "dark")).toThrow();
  // Only the store that took the value knows it; a new one sees just the file.
  expect([store.getItem("theme"), open().getItem("theme")]).toEqual(["dark", null]);
  expect(() => store.deleteItem("token")).toThrow();
  expect(store.getItem("token")).toBe("secreto");

  rmdirSync(`${file}.tmp`);
  store.deleteItem("token");
  // The deletion that now succeeds also writes the theme that had been held in memory.
  expect(keys()).toEqual(["theme"]);
});
