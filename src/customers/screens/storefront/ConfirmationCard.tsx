/*
 * Shows the customer that an order was received, with its status, total and tracking code. It
 * holds no state: the storefront passes in the sent order and renders this card in place of the
 * menu and checkout cards.
 */
import { KeyValueRow } from "#src/ui/display/Figures.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { formatPublicOrderingMoney } from "../../rules/storefront/publicOrderingCheckout.ts";
import type { PublicOrderingCustomerOrder } from "../../rules/storefront/storefront.ts";
import { customerStatusLabel } from "../../rules/storefront/storefrontTexts.ts";

interface ConfirmationCardProps {
  restaurantName: string;
  order: PublicOrderingCustomerOrder;
}

/**
 * The tracking code can be selected for copying, and may break at any character because a long
 * token without spaces would otherwise overflow a narrow card.
 */
export function ConfirmationCard({ restaurantName, order }: ConfirmationCardProps) {
  return (
    <TitledCard title="Pedido recibido" right={<IconTile name="circleCheck" tone="success" />}>
      <Text color="ink2">{`${restaurantName} confirmara tu pedido.`}</Text>
      <KeyValueRow label="Estado" value={customerStatusLabel(order.status)} />
      <KeyValueRow label="Total" value={formatPublicOrderingMoney(order.totalCents)} strong />
      <Muted
        selectable
        style={{ overflowWrap: "anywhere" }}
      >{`Codigo de seguimiento: ${order.statusToken}`}</Muted>
    </TitledCard>
  );
}
