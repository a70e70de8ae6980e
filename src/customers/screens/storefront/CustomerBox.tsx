/*
 * Shows a customer's name and email, plus the phone when there is one, so a null or empty phone
 * leaves no blank line.
 */
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import type { PublicOrderingCustomer } from "../../rules/storefront/storefront.ts";
import styles from "./storefront.module.css";

export function CustomerBox({ customer }: { customer: PublicOrderingCustomer }) {
  return (
    <Stack gap={2} className={styles.customer}>
      <Text weight={700}>{customer.name}</Text>
      <Muted color="ink2">{customer.email}</Muted>
      {customer.phone && <Muted color="ink2">{customer.phone}</Muted>}
    </Stack>
  );
}
