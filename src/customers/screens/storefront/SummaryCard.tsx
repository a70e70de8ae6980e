/*
 * Closes the checkout with the totals, the issues that stand in the way, the latest message and
 * the send button. The checkout is already worked out when it gets here, and the button relies on
 * its canSubmit.
 */
import { useEffect, useRef } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import styles from "./storefront.module.css";
import { Totals } from "./Totals.tsx";
import type { Ordering } from "./useOrdering.ts";

export function SummaryCard({ ordering }: { ordering: Ordering }) {
  const { checkout, message, hasAccess, isSending, send } = ordering;
  // Access changes the button's wording and look, but does not disable it: only sending or a
  // checkout that can't be submitted does.
  const idleLabel = hasAccess ? "Enviar pedido" : "Registrate para ordenar";
  return (
    <TitledCard title="Resumen">
      <Totals amounts={checkout} />
      {checkout.issues.map((issue) => (
        <Text key={issue} size={13} weight={600} color="danger">
          {issue}
        </Text>
      ))}
      {message && <MessageLine message={message} />}
      <Button
        full
        size="lg"
        variant={hasAccess ? "primary" : "secondary"}
        label={isSending ? "Enviando..." : idleLabel}
        disabled={isSending || !checkout.canSubmit}
        onPress={send}
      />
    </TitledCard>
  );
}

/** On a phone the answer to the registration's button lands just below the screen, so it is brought in. */
function MessageLine({ message }: { message: NonNullable<Ordering["message"]> }) {
  const line = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Without an element the distance counts as infinite, so nothing scrolls.
    const top = line.current?.getBoundingClientRect().top ?? Number.POSITIVE_INFINITY;
    // Up to two screen heights from the top counts as near. On a window 800 px high, a message at
    // 900 is brought in and one at 1,700 is left alone. A message already in full view doesn't
    // move, because of "nearest".
    const isNear = top < window.innerHeight * 2;
    if (isNear) line.current?.scrollIntoView({ block: "nearest", behavior: "smooth" });
  }, [message]);
  return (
    <div ref={line} className={styles.message}>
      <Notice tone={message.tone}>{message.text}</Notice>
    </div>
  );
}
