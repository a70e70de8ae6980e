/*
 * Supplies the pieces for headline sales figures: a large gross amount, a strip of labelled
 * figures and a grid of tiles. They adapt to the window by a CSS clamp, a tablet check and a
 * computed column width.
 */
import type { ReactNode } from "react";
import { MXN } from "#src/lib/money.ts";
import { Display, Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { useIsTablet, useWindowSize } from "#src/ui/layout/viewport.ts";
import type { Color } from "#src/ui/theme/tokens.ts";
import { getReportKpiCardWidth } from "../../rules/reportLayout.ts";
import styles from "./SalesFigures.module.css";

/**
 * The size follows the window between 800px and 1120px: at 1000px wide, 5vw gives 50px.
 */
export function GrossSales({ amount }: { amount: number }) {
  return <Display style={{ fontSize: "clamp(40px, 5vw, 56px)" }}>{MXN(amount)}</Display>;
}

/** The figures that close a sales card, side by side under a line. */
export function FigureStrip({ children }: { children: ReactNode }) {
  return <div className={styles.strip}>{children}</div>;
}

export function Figure({ label, value, color }: { label: string; value: string | number; color?: Color }) {
  return (
    <Stack gap={2} className={styles.figure}>
      <Muted weight={600}>{label}</Muted>
      <Display size={useIsTablet() ? 22 : 17} weight={700} color={color}>
        {value}
      </Display>
    </Stack>
  );
}

/** Tiles that stand four, two or one to a line, as the window allows. */
export function KpiRow({ children }: { children: ReactNode }) {
  // The width goes into the template as it is, so it must be a CSS length with its unit. auto-fit
  // then makes as many columns of at least that width as fit, and 1fr shares out the remaining
  // space.
  const cardWidth = getReportKpiCardWidth(useWindowSize().width);
  return (
    <div
      className={styles.kpis}
      style={{ gridTemplateColumns: `repeat(auto-fit, minmax(${cardWidth}, 1fr))` }}
    >
      {children}
    </div>
  );
}
