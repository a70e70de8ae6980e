/*
 * Works out the sizes of the start and PIN screens from the window. `resolveStartupScreenLayout`
 * looks at the height and the screen kind, and its `pad` is the base that `resolvePinScale` takes.
 * On a phone that base passes through with fixed extras added; on a tablet it is ignored and the
 * sizes come from the window alone.
 */
import { clampNumber } from "#src/lib/numbers.ts";
import { resolveSystemBottomReserve } from "#src/ui/layout/insets.ts";
import { isTabletDevice } from "#src/ui/layout/metrics.ts";

const COMPACT_BELOW_HEIGHT = 720;

/** Between these window heights the tablet's PIN pad grows from its small size to its large one. */
const SMALL_PAD_HEIGHT = 578;
const LARGE_PAD_HEIGHT = 686;

type PadSizes = { keyHeight: number; keyGap: number; dotSize: number; dotGap: number };

export function resolveStartupScreenLayout(window: {
  screen: "pin" | "start";
  screenHeight: number;
  platform: string;
  safeAreaBottom?: number;
}) {
  // The limit is exclusive: 719 is compact and gets keys of 56, while 720 gets keys of 64.
  const compact = window.screenHeight < COMPACT_BELOW_HEIGHT;
  const isPin = window.screen === "pin";
  const sizes = compact
    ? {
        logoSize: isPin ? 50 : 58,
        title: isPin ? { fontSize: 27, lineHeight: 30 } : { fontSize: 30, lineHeight: 34 },
        pad: { dotSize: 15, dotGap: 12, keyHeight: 56, keyGap: 10 },
        margin: 12,
      }
    : {
        logoSize: 68,
        title: isPin ? { fontSize: 32, lineHeight: 34 } : { fontSize: 34, lineHeight: 38 },
        pad: { dotSize: 18, dotGap: 16, keyHeight: 64, keyGap: 14 },
        margin: 24,
      };
  // `platform` and `safeAreaBottom` matter only to the bottom reserve, which is added on top of
  // the margin of 12 or 24.
  return { compact, ...sizes, bottomMargin: sizes.margin + resolveSystemBottomReserve(window) };
}

export function resolvePinScale(width: number, height: number, base: PadSizes) {
  if (!isTabletDevice(width, height)) {
    return {
      ...base,
      keyFont: 22,
      keyRadius: 18,
      blockWidth: 440,
      keypadWidth: 320,
      captionFont: 12,
      instructionFont: 13,
    };
  }
  // Clamping keeps the sizes within their two ends: a height of 500 gives a negative share and
  // counts as 0, and 1440 counts as 1.
  const growth = clampNumber(0, (height - SMALL_PAD_HEIGHT) / (LARGE_PAD_HEIGHT - SMALL_PAD_HEIGHT), 1);
  const between = (small: number, large: number) => Math.round(small + (large - small) * growth);
  return {
    keyHeight: between(56, 80),
    keyGap: between(10, 14),
    dotSize: between(12, 16),
    dotGap: between(14, 18),
    keyFont: between(22, 27),
    keyRadius: between(16, 20),
    blockWidth: Math.round(clampNumber(420, width * 0.26, 500)),
    keypadWidth: 360,
    captionFont: 13,
    instructionFont: 15,
  };
}

export type PinScale = ReturnType<typeof resolvePinScale>;
