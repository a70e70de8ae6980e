/*
 * Checks the QR calls of the table client against the demo back office, from an empty export to a
 * full batch, and the setup reader against tables with a fault. The faulty setups also pin down
 * which query parameters reach the path.
 */
import { expect, test } from "vitest";
import { DEMO, demoId } from "#dev/demo/demoRestaurant.ts";
import { answering, openDemoBackOffice } from "#dev/testing/testAdminApi.ts";
import {
  exportAdminBranchQrLinks,
  generateAdminBranchQrBatch,
  generateAdminTableQr,
  listAdminTableSetup,
} from "./adminTablesClient.ts";

// The order matters: the first export must run before any link exists, and the single link must
// precede the batch.
test("an export holds only the links that exist, and a batch keeps them", async () => {
  const { api } = await openDemoBackOffice();
  expect(await exportAdminBranchQrLinks(DEMO.branchId, api)).toMatchObject({ links: [], csv: "" });

  const link = await generateAdminTableQr(demoId("table", "4"), api);
  expect(await exportAdminBranchQrLinks(DEMO.branchId, api)).toMatchObject({
    links: [link],
    csv: expect.stringContaining(link.url),
  });

  const { links } = await generateAdminBranchQrBatch(DEMO.branchId, api);
  // The batch covers all twelve tables, and the link made earlier for one of them comes back
  // unchanged.
  expect(links).toHaveLength(12);
  expect(links).toContainEqual(link);

  // Imitates a gateway that gives up while the server may still be working. The message must then
  // tell the user to look at the QR codes before repeating.
  const lost = { ...api, fetchImpl: async () => new Response("<html>", { status: 504 }) };
  await expect(generateAdminBranchQrBatch(DEMO.branchId, lost)).rejects.toThrow(
    "revisa los QR de las mesas antes",
  );
});

// Two faults at once show the order of checks: qrStatus is read before the allowed values of
// status, but after its type.
test.each([
  [{ status: "dirty" }, "El backend devolvio un estado de mesa invalido."],
  [{ status: "dirty", qrStatus: "old" }, "Respuesta invalida: qrStatus."],
  [{ status: 1, qrStatus: "old" }, "Respuesta invalida: status."],
  [{ layout: { shape: "square" } }, "El backend devolvio una forma de mesa invalida."],
  [{ layout: null }, "El backend devolvio una respuesta invalida."],
])("a table with %o fails the setup", async (fault, message) => {
  const { tables } = await listAdminTableSetup((await openDemoBackOffice()).api);
  // Changes one field of a real table and keeps the page's other values, so nothing else can fail.
  const api = answering(() => ({ tables: { ...tables, items: [{ ...tables.items[0], ...fault }] } }));
  // Page 0 and the blank search are meant to vanish from the path, which the last expectation
  // confirms.
  const params = { pageSize: 100, page: 0, search: "  ", branchId: "b" };

  await expect(listAdminTableSetup({ params, ...api })).rejects.toThrow(message);
  expect(api.paths).toEqual(["/v1/admin/configuracion/setup?branchId=b&pageSize=100"]);
});
