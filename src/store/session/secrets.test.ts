/*
 * Checks the secret store directly and through its two users, the device token and the page's
 * database key. Some tests run on a test page with a blank database, others stub the globals that
 * the store looks for.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { createBlankDatabase } from "#dev/testing/testDatabase.ts";
import { installTestPage } from "#dev/testing/testPage.ts";
import { clearDeviceSessionToken, loadDeviceSessionToken, saveDeviceSessionToken } from "./deviceToken.ts";
import { loadOrCreateLocalDbEncryptionKey, rotateLocalDbEncryptionKey } from "./pageDatabaseKey.ts";
import { deleteSecret, getSecret, setSecret } from "./secrets.ts";

const token = { accessToken: "abc", expiresAt: "2030-01-01T00:00:00.000Z" };
const clockAt = (instant: string) => () => new Date(instant);
/**
 * One second before the token expires.
 */
const justInTime = clockAt("2029-12-31T23:59:59.000Z");

afterEach(() => void vi.unstubAllGlobals());

it("never reads or writes a secret in the page's own storage, but deletes one from it", async () => {
  // A read that fell back to this storage would return "leaked" instead of null.
  const localStorage = { getItem: () => "leaked", setItem: vi.fn(), removeItem: vi.fn() };
  vi.stubGlobal("window", { localStorage });
  await setSecret("key", "value");
  await deleteSecret("key");
  expect(await getSecret("key")).toBeNull();
  expect(localStorage.setItem).not.toHaveBeenCalled();
  expect(localStorage.removeItem).toHaveBeenCalledWith("key");
});

it("keeps the page's database key until it is rotated", async () => {
  installTestPage(createBlankDatabase());
  const key = await loadOrCreateLocalDbEncryptionKey();
  // 32 random bytes, each written as two hex digits, make 64 characters.
  expect(key).toMatch(/^[0-9a-f]{64}$/);
  expect(await loadOrCreateLocalDbEncryptionKey()).toBe(key);
  await rotateLocalDbEncryptionKey();
  expect(await loadOrCreateLocalDbEncryptionKey()).not.toBe(key);
});

describe("the device token", () => {
  it("lasts until the instant it expires or is cleared", async () => {
    installTestPage(createBlankDatabase());
    await saveDeviceSessionToken(token);
    // The expiry must lie strictly after now, so the exact instant already counts as expired. This
    // read leaves the stored token in place, as the next one shows.
    expect(await loadDeviceSessionToken(clockAt(token.expiresAt))).toBeNull();
    expect(await loadDeviceSessionToken(justInTime)).toEqual(token);
    await clearDeviceSessionToken();
    expect(await loadDeviceSessionToken(justInTime)).toBeNull();
  });

  it.each([
    "{",
    "null",
    "[]",
    JSON.stringify({ ...token, accessToken: "" }),
    JSON.stringify({ ...token, expiresAt: "x" }),
  ])("reads %s as absent", async (stored) => {
    installTestPage(createBlankDatabase());
    // This must be the same key that deviceToken.ts uses; with another one the load would find
    // nothing and each case would pass untested. The "x" case is readable text, but its date
    // parses to NaN, which is not later than now.
    await setSecret("dazirero.deviceSession.token", stored);
    expect(await loadDeviceSessionToken(justInTime)).toBeNull();
  });

  it("swallows the failures that the secret store reports", async () => {
    const locked = () => Promise.reject(new Error("Bloqueado"));
    vi.stubGlobal("tolmarKeychain", { getItem: locked, setItem: locked, deleteItem: locked });
    // Shows that the stub is in use and that getSecret itself rejects, so the calls below pass
    // only because deviceToken.ts catches the failure.
    await expect(getSecret("key")).rejects.toThrow("Bloqueado");
    await saveDeviceSessionToken(token);
    await clearDeviceSessionToken();
    expect(await loadDeviceSessionToken()).toBeNull();
  });
});
