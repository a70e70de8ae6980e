/*
 * Checks which identity texts are accepted, which channel is reported for them, and how a
 * computer's name is cleaned.
 */
import { expect, it } from "vitest";
import { parseBuildMeta, QA_IDENTITY, resolveInfoChannel, sanitizeHostname } from "./buildIdentity.ts";

/**
 * Sixty-four characters is the longest name allowed; the list of bad texts below has one of 65.
 */
const BETA = { channel: "beta", productName: "T".repeat(64), appId: "mx.tolmar.beta" };
const fileWith = (fields: object) => JSON.stringify({ ...BETA, ...fields });

it("keeps the three fields of a valid identity, and reports only known channels of an installed build", () => {
  // The extra field is dropped, and its wrong type does no harm to the other three.
  expect(parseBuildMeta(fileWith({ apiUrl: 5 }))).toEqual(BETA);
  expect(resolveInfoChannel(BETA, true)).toBe("dev");
  expect(resolveInfoChannel(QA_IDENTITY, true)).toBe("qa");
  expect(resolveInfoChannel(QA_IDENTITY, false)).toBe("dev");
});

it.each([
  null,
  "{",
  "null",
  fileWith({ channel: "Prod" }),
  fileWith({ productName: "Tolmar." }),
  fileWith({ productName: "Tolmar\\..\\x" }),
  fileWith({ productName: "T".repeat(65) }),
  fileWith({ appId: undefined }),
])("falls back to the whole QA identity for %j", (text) => {
  expect(parseBuildMeta(text)).toEqual(QA_IDENTITY);
});

it("makes the computer's name printable", () => {
  expect(sanitizeHostname(" CA\tJA\u200b\u2028-1 ")).toBe("CAJA-1");
  // The cut at 63 characters falls just after the space, which then has to be trimmed as well.
  expect(sanitizeHostname(`${"🌮".repeat(62)} caja`)).toBe("🌮".repeat(62));
  expect(sanitizeHostname(undefined)).toBe("");
});
