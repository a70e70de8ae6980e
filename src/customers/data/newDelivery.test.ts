import { expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { rowsOf } from "#dev/testing/serverRecords.ts";
import { createTestRestaurant, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { startDeliveryForNewCustomer } from "./newDelivery.ts";

it("writes the customer and the delivery together or not at all", async () => {
  const db = await createTestRestaurant();
  const input = { ...TEST_SCOPE, customerName: " Raúl ", address: "Regina 40", phone: "555" };

  const id = await expectAllOrNothing(db, () => startDeliveryForNewCustomer(db, input));

  const [customer] = await rowsOf(db, "customers");
  expect(customer).toMatchObject({ name: "Raúl", address: "Regina 40", phone: "555" });
  expect(await rowsOf(db, "orders")).toMatchObject([{ id, customer_id: customer?.id }]);
});
