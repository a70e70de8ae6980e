import type { CSSProperties } from "react";
import { MXN } from "#src/lib/money.ts";
import { Muted } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { type HourlyBar, hourlyBars } from "../../rules/reportLayout.ts";
import styles from "./HourlyBars.module.css";

interface HourlyBarsProps {
  hourlySales: readonly number[];
  /** The least height of a bar, so that a quiet hour keeps its place. */
  floorPercent: number;
  paint(bar: HourlyBar): CSSProperties;
  /** Spread from left to right under the bars. */
  captions: string[];
}

export function HourlyBars({ hourlySales, floorPercent, paint, captions }: HourlyBarsProps) {
  return (
    <Stack gap={8}>
      <div className={styles.bars}>
        {hourlyBars(hourlySales).map((bar) => (
          <span
            key={bar.hour}
            role="img"
            title={`${bar.hour}h · ${MXN(bar.amount)}`}
            style={{ height: `${Math.max(floorPercent, bar.share * 100)}%`, ...paint(bar) }}
          />
        ))}
      </div>
      <Row justify="between">
        {captions.map((caption) => (
          <Muted key={caption} size={12} weight={500}>
            {caption}
          </Muted>
        ))}
      </Row>
    </Stack>
  );
}

function paintSolid({ amount }: HourlyBar): CSSProperties {
  return amount > 0 ? { opacity: 1 } : { background: "var(--line)", opacity: 0.4 };
}

export function BarChart({ data }: { data: readonly number[] }) {
  return (
    <HourlyBars hourlySales={data} floorPercent={4} paint={paintSolid} captions={["8h", "15h", "23h"]} />
  );
}
