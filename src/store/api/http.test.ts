/*
 * Checks the wording of failures and the building of query strings, with no real network behind
 * them.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { platformFetch, requireJsonBody, serverErrorText, withQuery } from "./http.ts";

// The first pattern is anchored at both ends, so none of the browser's English may remain in the
// message.
it("words a dead network and an unreadable reply in Spanish", async () => {
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch")));
  onTestFinished(() => void vi.unstubAllGlobals());
  await expect(platformFetch("https://api.test")).rejects.toThrow(/^Revisa la conexión a internet\.$/);
  await expect(requireJsonBody(new Response("<html>"))).rejects.toThrow(/^No se pudo leer la respuesta/);
});

// One entry that isn't text discards the whole `issues` list, and `message` is then used with its
// spaces intact. A blank message gives way to the fallback.
it.each([
  [{ issues: ["Falta el nombre.", "Falta el PIN."], message: "Invalido" }, "Falta el nombre. Falta el PIN."],
  [{ issues: ["Falta el nombre.", 3], message: " Invalido " }, " Invalido "],
  [{ issues: [], message: " " }, "Fallo"],
  [null, "Fallo"],
])("words the refusal %j", (body, text) => {
  expect(serverErrorText(body, "Fallo")).toBe(text);
});

it("escapes query values and leaves out only the absent ones", () => {
  expect(withQuery("/v1/a", { search: "sal&limón", status: "", offset: 0, branchId: null })).toBe(
    "/v1/a?search=sal%26lim%C3%B3n&offset=0",
  );
  expect(withQuery("/v1/a", { status: undefined })).toBe("/v1/a");
});
