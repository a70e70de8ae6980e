import type { ReactNode } from "react";
import { BrandGradientCard } from "#src/ui/display/Card.tsx";
import { LogoMark } from "#src/ui/display/LogoMark.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import styles from "./BrandPanes.module.css";

type BrandPanesProps = {
  /** White content for the brand panel, below the logo. */
  brand: ReactNode;
  /** The width of the content pane, where the brand panel's is 1. */
  contentShare?: number;
  maxWidth?: number;
  children: ReactNode;
};

/** The wide layout of the screens before sign-in: the brand on the left, the task on the right. */
export function BrandPanes({ brand, contentShare = 1, maxWidth = 460, children }: BrandPanesProps) {
  return (
    <div className={styles.panes} style={{ gridTemplateColumns: `1fr ${contentShare}fr` }}>
      <BrandGradientCard className={styles.brand}>
        <LogoTile />
        {brand}
      </BrandGradientCard>
      <CenteredColumn maxWidth={maxWidth}>{children}</CenteredColumn>
    </div>
  );
}

export function LogoTile() {
  return (
    <div className={styles.tile}>
      <LogoMark size={52} marginBottom={0} />
    </div>
  );
}

/** Centred while it fits; scrolls on a short window. */
export function CenteredColumn({ maxWidth = 460, children }: { maxWidth?: number; children: ReactNode }) {
  return (
    <Screen centered>
      <div className={styles.column} style={{ maxWidth }}>
        {children}
      </div>
    </Screen>
  );
}
