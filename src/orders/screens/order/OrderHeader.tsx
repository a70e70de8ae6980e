/*
 * Lays out the screen's heading: the way back, the title, a spinner while work is running, an
 * optional notice and the guest chip. toGo picks both the label of the back button and the path
 * given to goBackOr, so the two have to change together.
 */
import type { ReactNode } from "react";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { BackChip } from "#src/ui/headers/HeaderButtons.tsx";
import { Row, Spacer } from "#src/ui/layout/Stack.tsx";
import { goBackOr, router } from "#src/ui/navigation/router.ts";
import styles from "./OrderScreen.module.css";

interface OrderHeaderProps {
  title: string;
  toGo: boolean;
  busy: boolean;
  /**
   * A falsy value also removes the dot before it, so a heading without a chip leaves no stray
   * separator.
   */
  guestChip: ReactNode;
  /**
   * An empty text shows no notice; pressing a shown one calls onDismissNotice.
   */
  notice: string;
  onDismissNotice(): unknown;
}

export function OrderHeader({ title, toGo, busy, guestChip, notice, onDismissNotice }: OrderHeaderProps) {
  const back = () => goBackOr(router, toGo ? "/(tabs)/pedidos" : "/(tabs)/tables");
  return (
    <Row as="header" gap={14}>
      <BackChip label={toGo ? "Pedidos" : "Mesas"} onPress={back} />
      <Row grow wrap className={styles.texts}>
        <Display as="h1" lines={1}>
          {title}
        </Display>
        <span className={styles.activity}>{busy && <Spinner color="accent" />}</span>
        <Spacer />
        <Muted size={13}>Captura de la cuenta</Muted>
        {guestChip && <Muted aria-hidden>·</Muted>}
        {notice && (
          <Pressable className={styles.notice} onPress={onDismissNotice}>
            <Notice>{notice}</Notice>
          </Pressable>
        )}
      </Row>
      {guestChip}
    </Row>
  );
}
