/*
 * Checks `serveAppFile` against real files in a temporary folder. The table covers routes, missing
 * assets, malformed addresses and ways out of the folder; the last test covers headers and the
 * policy.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { temporaryFolder } from "#dev/testing/temporaryFolder.ts";
import { serveAppFile } from "./pageServer.ts";

function serve(url: string, index = "index") {
  // A fresh folder on each call, so no test sees another's files.
  const root = join(temporaryFolder(), "app-dist");
  mkdirSync(join(root, "help"), { recursive: true });
  const files = {
    "index.html": index,
    "welcome.html": "welcome",
    "help/index.html": "help",
    "a.JS": "script",
  };
  for (const [name, text] of Object.entries(files)) writeFileSync(join(root, name), text);
  // A sibling whose path begins with the root's own text, "app-dist". A prefix check without the
  // separator would let it through.
  writeFileSync(`${root}-secret.txt`, "secret");
  const policyOrigins = { media: "https://media.test", apis: ["https://qa.test", "https://api.test"] };
  return serveAppFile(url, { root, origin: "app://pos", policyOrigins });
}

// The dot in "?a=b.c" is in the query, so the address still counts as a route.
// "public-ordering/abc" has no page and falls back to the index, while "missing.png" does not.
// "%E0%A4%A" is a broken escape, and "%5C" is a backslash, which must be stopped just like "%2F".
it.each([
  ["app://pos/", 200, "index"],
  ["app://pos/welcome/?a=b.c#d", 200, "welcome"],
  ["app://pos/help", 200, "help"],
  ["app://pos/public-ordering/abc", 200, "index"],
  ["app://pos/missing.png", 404, "No encontrado"],
  ["app://pos/a%00.png", 404, "No encontrado"],
  ["app://pos/%E0%A4%A", 400, "Ruta invalida"],
  ["app://pos/..%2Fapp-dist-secret.txt", 403, "Ruta fuera del directorio"],
  ["app://pos/..%5Capp-dist-secret.txt", 403, "Ruta fuera del directorio"],
  ["app://other/", 403, "Host no permitido"],
])("%s answers %i %s", async (url, status, body) => {
  const response = await serve(url);
  expect([response.status, await response.text()]).toEqual([status, body]);
});

it("gives pages a policy that admits their own inline scripts and no outside one", async () => {
  // Of three scripts only the first adds a hash: its tag is in capitals, the second is blank, and
  // the third has a `src` with spaces around the equals sign.
  const html = `<SCRIPT type="module">alert('Hello, world.');</SCRIPT><script> </script><script src = "a.js">x</script>`;
  expect((await serve("app://pos/", html)).headers.get("content-security-policy")?.split("; ")).toEqual([
    "default-src 'self'",
    "script-src 'self' 'sha256-qznLcsROx4GACP2dm0UCKCzCG+HiZ1guq6ZZDob/Tng='",
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: https://media.test",
    "connect-src 'self' https://qa.test https://api.test",
    "font-src 'self' data:",
    "media-src 'self' data: blob:",
    "worker-src 'self' blob:",
    "frame-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
  ]);
  // The exact comparison also shows that a script gets no policy, and that "JS" in capitals finds
  // its type.
  expect(Object.fromEntries((await serve("app://pos/a.JS")).headers)).toEqual({
    "content-type": "text/javascript; charset=utf-8",
    "x-content-type-options": "nosniff",
  });
});
