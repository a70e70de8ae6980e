/*
 * Checks the PIN hashing against Node's own SHA-256, so the module's digest is never compared with
 * itself. The cases go from a single text digest to the chained secret, then to unusable iteration
 * counts and to the reading of stored hashes.
 */
import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import { createPinSecret, sha256Hex, verifyPinSecret } from "./pinHash.ts";

const digestOf = (text: string) => createHash("sha256").update(text).digest("hex");

test("a text is hashed whole, however long, and nothing of the previous one is left over", () => {
  // The order matters: 5000 `ñ` take 10000 bytes and overflow the 256-byte scratch buffer, 100
  // take 200 and fit, and the shorter texts after them would expose leftover bytes.
  const texts = ["ñ".repeat(5000), "ñ".repeat(100), "a", ""];
  expect(texts.map(sha256Hex)).toEqual(texts.map(digestOf));
});

test("a new secret is the chain of a thousand digests that the server computes", () => {
  const secret = createPinSecret("012345");
  const input = `${secret.pinSalt}:012345`;
  let digest = digestOf(input);
  // The digest above is the first of the thousand, so 999 rounds follow.
  for (let round = 1; round <= 999; round++) digest = digestOf(`${digest}:${input}:${round}`);

  expect(secret.pinHash).toBe(`v2$1000$${digest}`);
  expect(verifyPinSecret("012345", secret)).toBe(true);
  expect(verifyPinSecret("012346", secret)).toBe(false);
  expect(createPinSecret("012345").pinSalt).not.toBe(secret.pinSalt);
});

test.each([
  [0, 1],
  [Number.NaN, 1],
  [2.9, 2],
])("asking for %s iterations gives a usable secret of %s", (iterations, stored) => {
  const secret = createPinSecret("012345", { iterations });
  expect(secret.pinHash.split("$")[1]).toBe(String(stored));
  expect(verifyPinSecret("012345", secret)).toBe(true);
});

const DIGEST = digestOf("señal:012345");

// The version number is matched but not compared, so `v7` verifies like `v2`.
test.each([
  ["a bare digest", DIGEST, true],
  ["another version", `v7$1$${DIGEST}`, true],
  ["no iterations", `v2$0$${DIGEST}`, false],
  ["an empty iteration count", `v2$$${DIGEST}`, false],
  ["a digest cut short", `v2$1$${DIGEST.slice(0, -1)}`, false],
  ["nothing", "", false],
])("a stored hash with %s", (_case, pinHash, matches) => {
  expect(verifyPinSecret("012345", { pinHash, pinSalt: "señal" })).toBe(matches);
});
