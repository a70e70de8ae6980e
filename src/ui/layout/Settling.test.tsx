// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { AskedFor, Settling } from "./Settling.tsx";

test("what a tap here has moved takes the next one sooner than what a colleague has moved", async () => {
  vi.useFakeTimers();
  // Registered before the assertions, so real timers return even when one of them fails.
  onTestFinished(() => void vi.useRealTimers());
  const dish = (layout: string, askedFor: boolean) => (
    <AskedFor value={askedFor}>
      <Settling awaited layout={layout} />
    </AskedFor>
  );
  // Being awaited, it takes taps straight after mounting; that exemption is used up here and does
  // not cover the moves below.
  const { container, rerender } = await renderComponent(dish("third", false));
  const takesTaps = () => container.querySelector("div")?.style.pointerEvents === "";
  const after = async (ms: number) => {
    await act(() => vi.advanceTimersByTimeAsync(ms));
    return takesTaps();
  };
  expect(takesTaps()).toBe(true);

  await rerender(dish("second", true));
  // 350 ms lies between the two waits, so it is enough for the 300 ms one.
  expect([takesTaps(), await after(350)]).toEqual([false, true]);
  await rerender(dish("first", false));
  // The same 350 ms falls short of 600; only the second wait, 700 ms in all, gets past it.
  expect([takesTaps(), await after(350), await after(350)]).toEqual([false, false, true]);
});
