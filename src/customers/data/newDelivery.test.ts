/*
 * Checks deliveries opened for a new customer against a test restaurant's database. The first test
 * looks at the customer and order rows themselves. The second gives the order to another customer,
 * deletes the delivery details, and then reads the name back through the table overview, the name
 * lookup and the kitchen ticket.
 */
import { expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { createOrderingRestaurant, rowsOf, sendOrder } from "#dev/testing/testOrders.ts";
import { createTestRestaurant, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import { loadCustomerNames } from "#src/orders/data/customerNames.ts";
import { loadPosTableOverview } from "#src/orders/data/tables/tableOverview.ts";
import { loadPrintOrder } from "#src/printing/data/printOrder.ts";
import { withLocalTransaction } from "#src/store/database/transactions.ts";
import { assignCustomerToOrder } from "./engagement/orderEngagement.ts";
import { startDeliveryForNewCustomer } from "./newDelivery.ts";

it("writes the customer and the delivery together or not at all", async () => {
  const db = await createTestRestaurant();
  // The spaces around the name are there to show that it is stored trimmed.
  const input = { ...TEST_SCOPE, customerName: " Raúl ", address: "Regina 40", phone: "555" };

  const id = await expectAllOrNothing(db, () => startDeliveryForNewCustomer(db, input));

  const [customer] = await rowsOf(db, "customers");
  expect(customer).toMatchObject({ name: "Raúl", address: "Regina 40", phone: "555" });
  // An array must match in length too, so an order left behind by a failed attempt would break
  // this.
  expect(await rowsOf(db, "orders")).toMatchObject([{ id, customer_id: customer?.id }]);
});

it("is for the same person on every device, whoever collects its points", async () => {
  const db = await createOrderingRestaurant();
  // Eva has an address of her own, so a reader that took the delivery's details from the assigned
  // customer would show Donceles 12.
  await seedRows(db, "customers", { id: "customer_eva", name: "Eva", address: "Donceles 12", active: 1 });
  const delivery = { ...TEST_SCOPE, customerName: "Raúl", address: "Regina 40" };
  const orderId = await startDeliveryForNewCustomer(db, delivery);
  await sendOrder(db, { orderId }, "item_beer");
  // From here the order's customer is Eva, while the delivery is still for Raúl.
  await assignCustomerToOrder(db, { orderId, customerId: "customer_eva" });
  // The other devices never have them.
  await withLocalTransaction(db, (tx) => tx.runAsync("DELETE FROM order_delivery_details"));

  const [listed] = (await loadPosTableOverview(db))?.deliveryOrders ?? [];
  // The entry joins both people: the name and address of the one who receives it, and the id of
  // the one assigned.
  expect(listed).toMatchObject({ customerName: "Raúl", address: "Regina 40", customerId: "customer_eva" });
  expect(await loadCustomerNames(db, [orderId])).toEqual(new Map([[orderId, "Raúl"]]));
  expect(await loadPrintOrder(db, orderId, "kitchen_ticket")).toMatchObject({
    pickup: { customerName: "Raúl" },
  });
});
