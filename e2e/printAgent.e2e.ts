/*
 * Checks that a print job queued on the server reaches the printer through a signed-in cashier's
 * device.
 */
import { expect } from "@playwright/test";
import { DEMO } from "#dev/demo/demoRestaurant.ts";
import { queueAgentJob } from "#dev/server/routes/printAgent.ts";
import { signInAs } from "./drivers/identity.ts";
import { test } from "./support/test.ts";

test("the cashier's desktop prints the tickets that the server queues", async ({
  device,
  server,
  printer,
}) => {
  const job = server.edit(DEMO.organizationId, (organization) =>
    queueAgentJob(organization, DEMO.branchId, {
      printerAddress: printer.address,
      payload: { customerName: "Ana", lines: [{ name: "Tacos al pastor", quantity: 2 }] },
    }),
  );
  await signInAs(device, server, "cashier");

  // The job is the server's own object, so its status changes here once the device has reported
  // back, which is why the paper can then be read without polling.
  await expect.poll(() => job.status, { timeout: 15_000 }).toBe("printed");
  expect(await printer.texts()).toEqual([
    expect.stringMatching(/PEDIDO EN LINEA.*Cliente: Ana.*2 x Tacos al pastor/s),
  ]);
});
