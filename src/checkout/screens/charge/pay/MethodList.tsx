/*
 * Lists the ways to pay a bill and marks the one the form holds. The options are built from the
 * bill on each render, with gift cards and registered terminals between the fixed entries. Each
 * option carries the part of the form it sets, and that one object is what a press hands to
 * onChange, what decides the active mark and what makes the row's key.
 */
import { MXN } from "#src/lib/money.ts";
import { ListCard } from "#src/ui/display/Card.tsx";
import { Icon, type IconName } from "#src/ui/display/Icon.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import type { ChargeBill } from "../../../rules/charge/chargeBill.ts";
import type { PaymentForm } from "../../../rules/charge/paymentForm.ts";
import { isExternalTerminal, isIntegratedTerminal } from "../../../rules/paymentTerminals.ts";
import styles from "../Charge.module.css";
import type { PayProps } from "./payProps.ts";

interface MethodOption {
  icon: IconName;
  title: string;
  subtitle: string;
  /** What choosing it sets. It is the active option while the form holds all of that. */
  choice: Partial<PaymentForm>;
}

export function MethodList({ bill, form, onChange }: PayProps & { bill: ChargeBill }) {
  return (
    <Section title="Método de pago">
      <ListCard className={styles.methods}>
        {methodOptions(bill).map(({ choice, ...option }) => {
          // Every field of the choice must match the form. With method "external_card" and
          // externalTerminalId "t1", the row of t1 is active, while the unregistered terminal,
          // which wants null, is not. Cash and transfer name only a method, so ids left in the
          // form do not matter to them.
          const active = Object.entries(choice).every(
            ([field, value]) => form[field as keyof PaymentForm] === value,
          );
          return (
            <ListRow
              key={Object.values(choice).join()}
              {...option}
              selected={active}
              chevron={false}
              right={active && <Icon name="circleCheck" size={22} color="brandTx" />}
              onPress={() => onChange(choice)}
            />
          );
        })}
      </ListCard>
    </Section>
  );
}

/**
 * Including the id in a choice keeps two gift cards or two terminals apart, both as keys and as
 * active rows. A gift card without a customer name shows only its balance as the subtitle.
 */
function methodOptions({ engagementOptions, paymentTerminals }: ChargeBill): MethodOption[] {
  // The array's order is the order on screen. The unregistered terminal sets its id to null
  // instead of leaving it out, so that choosing it replaces a terminal picked earlier.
  return [
    {
      icon: "cash",
      title: "Efectivo",
      subtitle: "Funciona offline y afecta caja local",
      choice: { method: "cash" },
    },
    ...engagementOptions.giftCards.map(
      (card): MethodOption => ({
        icon: "gift",
        title: `Gift card ${card.code}`,
        subtitle: [`Saldo ${MXN(card.currentBalance)}`, card.customerName].filter(Boolean).join(" - "),
        choice: { method: "gift_card", giftCardId: card.id },
      }),
    ),
    ...paymentTerminals.filter(isIntegratedTerminal).map(
      (terminal): MethodOption => ({
        icon: "device",
        title: terminal.name,
        subtitle: `${terminal.providerLabel} integrada - ${terminal.terminalReference}`,
        choice: { method: "integrated_card", integratedTerminalId: terminal.id },
      }),
    ),
    ...paymentTerminals.filter(isExternalTerminal).map(
      (terminal): MethodOption => ({
        icon: "card",
        title: terminal.name,
        subtitle: `${terminal.providerLabel} manual - ${terminal.terminalReference}`,
        choice: { method: "external_card", externalTerminalId: terminal.id },
      }),
    ),
    {
      icon: "card",
      title: "Terminal externa",
      subtitle: "Terminal bancaria o voucher sin registrar",
      choice: { method: "external_card", externalTerminalId: null },
    },
    {
      icon: "building",
      title: "Transferencia / SPEI",
      subtitle: "Registro manual para conciliación",
      choice: { method: "transfer" },
    },
  ];
}
