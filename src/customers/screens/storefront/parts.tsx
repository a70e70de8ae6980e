/*
 * Holds three presentational pieces for the storefront: a card with a heading, a customer's
 * contact lines and a block of amounts. None keeps state or calls back, so what they show depends
 * on their props alone.
 */
import type { ReactNode } from "react";
import { Card } from "#src/ui/display/Card.tsx";
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { Display, Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import {
  formatPublicOrderingMoney,
  type PublicOrderingCheckout,
} from "../../rules/storefront/publicOrderingCheckout.ts";
import type { PublicOrderingCustomer } from "../../rules/storefront/storefront.ts";
import styles from "./storefront.module.css";

/**
 * The title serves both as the visible heading and as the card's accessible name. Whatever is
 * passed as right sits at the far end of the heading's row.
 */
export function TitledCard({
  title,
  right,
  children,
}: {
  title: string;
  right?: ReactNode;
  children: ReactNode;
}) {
  return (
    <Card accessibilityLabel={title}>
      <Row justify="between">
        <Display as="h2" size={19} weight={700}>
          {title}
        </Display>
        {right}
      </Row>
      {children}
    </Card>
  );
}

/**
 * Name and email are always shown, while an empty or null phone adds no line.
 */
export function CustomerBox({ customer }: { customer: PublicOrderingCustomer }) {
  return (
    <Stack gap={2} className={styles.customer}>
      <Text weight={700}>{customer.name}</Text>
      <Muted color="ink2">{customer.email}</Muted>
      {customer.phone && <Muted color="ink2">{customer.phone}</Muted>}
    </Stack>
  );
}

type Amounts = Pick<PublicOrderingCheckout, "subtotalCents" | "deliveryFeeCents" | "totalCents">;

/**
 * Formats three amounts in cents without checking that the first two add up to the total.
 */
export function Totals({ amounts }: { amounts: Amounts }) {
  return (
    <Stack gap={6}>
      <KeyValueRow label="Productos" value={formatPublicOrderingMoney(amounts.subtotalCents)} />
      <KeyValueRow label="Envio" value={formatPublicOrderingMoney(amounts.deliveryFeeCents)} />
      <KeyValueRow label="Total" value={formatPublicOrderingMoney(amounts.totalCents)} strong />
    </Stack>
  );
}
