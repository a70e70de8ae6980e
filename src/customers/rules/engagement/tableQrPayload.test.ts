/*
 * Checks that reserved characters in ids and code are escaped, the code is trimmed and the base
 * address loses its trailing slash.
 */
import { expect, test } from "vitest";
import { buildTableQrPayload } from "./tableQrPayload.ts";

test("no id or code can change the shape of a table's address", () => {
  const table = { organizationId: "org", branchId: "a/b", tableId: "mesa?4", code: " ñ 1&2 " };
  expect(buildTableQrPayload({ ...table, publicMenuBaseUrl: "https://fonda.example/menu/" })).toEqual({
    code: "ñ 1&2",
    url: "https://fonda.example/menu/org/a%2Fb/mesa%3F4?code=%C3%B1%201%262",
  });
});
