const PREFIX = "customer_";

/**
 * The id of the customer's record that is made with a delivery. It follows from the order's: a delivery's details stay
 * on the device that took it, and its order may pass to the customer who collects the points, so the other devices
 * find here whom it is for and where it goes.
 */
export function deliveryContactId(orderId: string): string {
  return PREFIX + orderId;
}

/** The id of the customer whom an order is for, given the table `orders` or its alias. */
export function orderContactId(order: string): string {
  return `COALESCE((SELECT id FROM customers WHERE id = '${PREFIX}' || ${order}.id), ${order}.customer_id)`;
}
