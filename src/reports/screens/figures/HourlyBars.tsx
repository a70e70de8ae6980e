/*
 * Draws hourly sales as a row of spans whose heights are percentages. hourlyBars turns the raw
 * amounts into bars, HourlyBars sets their heights, and the caller supplies the colouring and
 * whatever stands below. BarChart is the ready-made form, with solid bars and hour labels.
 */
import type { CSSProperties, ReactNode } from "react";
import { MXN } from "#src/lib/money.ts";
import { Muted } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { type HourlyBar, hourlyBars } from "../../rules/reportLayout.ts";
import styles from "./HourlyBars.module.css";

interface HourlyBarsProps {
  hourlySales: readonly number[];
  /** The least height of a bar, so that a quiet hour keeps its place. */
  floorPercent: number;
  /**
   * The returned style is spread after the height, so a height in it would override the floor.
   */
  paint(bar: HourlyBar): CSSProperties;
  /** What stands below the bars. */
  children: ReactNode;
}

/**
 * With a floor of 4, a share of 0.5 gives a height of 50%, and a share of 0.01 is raised from 1%
 * to 4%.
 */
export function HourlyBars({ hourlySales, floorPercent, paint, children }: HourlyBarsProps) {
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
      {children}
    </Stack>
  );
}

/**
 * An hour without sales still has the floor height, so a faint line colour sets it apart from a
 * small sale.
 */
function paintSolid({ amount }: HourlyBar): CSSProperties {
  return amount > 0 ? { opacity: 1 } : { background: "var(--line)", opacity: 0.4 };
}

const LABELLED_HOURS = [8, 15, 23];

/**
 * Calling hourlyBars again gives one label cell for each bar, in the same order. Hours that are
 * not labelled keep an empty cell, which holds the others in place.
 */
export function BarChart({ data }: { data: readonly number[] }) {
  return (
    <HourlyBars hourlySales={data} floorPercent={4} paint={paintSolid}>
      <div className={styles.hours}>
        {hourlyBars(data).map(({ hour }) => (
          <Muted key={hour} size={12} weight={500}>
            {LABELLED_HOURS.includes(hour) && `${hour}h`}
          </Muted>
        ))}
      </div>
    </HourlyBars>
  );
}
