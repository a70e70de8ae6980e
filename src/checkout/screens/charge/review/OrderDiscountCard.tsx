/*
 * Shows the discount on the whole bill, a button that opens its editor, and the promotions that
 * can be applied instead of typing one. The manual path goes through the sheet state; a promotion
 * is applied straight from its row. Both are blocked by the same lock, which the card computes
 * once and passes down.
 */
import type { EngagementPromotion } from "#src/customers/rules/engagement/engagementRecords.ts";
import { MXN } from "#src/lib/money.ts";
import { isOpenOrderStatus } from "#src/store/rules/orderVocabulary.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted, SectionLabel, Text } from "#src/ui/display/Text.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { Divider, Row, Stack } from "#src/ui/layout/Stack.tsx";
import { getOrderDiscountActionLabel } from "../../../rules/charge/chargeActionRules.ts";
import { orderDiscountEditor } from "../../../rules/charge/chargeEditors.ts";
import { sheetChanged } from "../../../rules/charge/chargeState.ts";
import { offerPromotion } from "../../../rules/charge/promotionOffer.ts";
import type { LoadedCharge } from "../flow/useCharge.ts";
import { ReviewCard } from "./ReviewCard.tsx";

export function OrderDiscountCard({ charge }: { charge: LoadedCharge }) {
  const { bill } = charge;
  const { orderDiscountAmount: amount, orderDiscountReason: reason } = bill;
  const { promotions } = bill.engagementOptions;
  // A settled total may change only once the bill has been reopened.
  const locked = charge.busy || !isOpenOrderStatus(bill.order.status);
  // A discount without a reason still shows its amount, followed by "sin motivo".
  const subtitle =
    amount > 0 ? (
      <Muted color="success">{`${MXN(amount)} - ${reason || "sin motivo"}`}</Muted>
    ) : (
      <Muted>Sin descuento aplicado</Muted>
    );
  // Opening the sheet changes no total; the editor is built from the bill at the moment of the
  // press.
  const edit = (
    <Button
      size="sm"
      variant="secondary"
      label={getOrderDiscountActionLabel(amount)}
      disabled={locked}
      onPress={() => charge.apply(sheetChanged(orderDiscountEditor(bill)))}
    />
  );
  return (
    <ReviewCard title="Descuento de cuenta" subtitle={subtitle} right={edit}>
      {promotions.length > 0 && (
        <>
          <Divider />
          <SectionLabel style={{ margin: 0 }}>Promociones disponibles</SectionLabel>
          {promotions.map((promotion) => (
            <PromotionRow key={promotion.id} {...{ charge, promotion, locked }} />
          ))}
        </>
      )}
    </ReviewCard>
  );
}

/**
 * Two figures are shown: the promotion's nominal value and the discount it would give on this
 * bill. Only the second decides whether the button works.
 */
function PromotionRow({
  charge,
  promotion,
  locked,
}: {
  charge: LoadedCharge;
  promotion: EngagementPromotion;
  locked: boolean;
}) {
  // Its own, so that the button says that it is at work: a double click must not give the promotion twice.
  const { busy, run } = useAction();
  // Derived from the current bill on each render, so the offer follows changes to the lines. A
  // promotion that would take nothing off stays listed with its button disabled.
  const { promotionDiscount } = offerPromotion(charge.bill, promotion);
  // The same number reads differently by type: 10 is "10%" for percent_order and a peso amount for
  // other types.
  const value = promotion.type === "percent_order" ? `${promotion.value}%` : MXN(promotion.value);
  return (
    <Row justify="between">
      <Stack gap={0} grow>
        <Text weight={600}>{promotion.name}</Text>
        <Muted>{`${value} - desc. ${MXN(promotionDiscount)}`}</Muted>
      </Stack>
      <Button
        size="sm"
        variant="secondary"
        label="Aplicar"
        accessibilityLabel={`Aplicar ${promotion.name}`}
        disabled={locked || promotionDiscount <= 0}
        busy={busy}
        onPress={() => run(() => charge.applyPromotion(charge.bill, promotion))}
      />
    </Row>
  );
}
