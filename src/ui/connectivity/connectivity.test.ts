/*
 * Runs the connectivity watcher on fake timers against servers that answer, refuse or hang, and
 * checks what it publishes and which timers it leaves.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { HttpFunction } from "#src/store/api/http.ts";
import { watchConnectivity } from "./connectivity.ts";

const answering: HttpFunction = async () => new Response(null, { status: 404 });
const unreachable: HttpFunction = () => Promise.reject(new Error("Failed to fetch"));
/**
 * Settles only when the probe's own timeout aborts the signal.
 */
const hanging: HttpFunction = (_url, init) =>
  new Promise((_resolve, reject) => init?.signal?.addEventListener("abort", reject));

function watch(server: HttpFunction) {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const fetchImpl = vi.fn(server);
  const published: (boolean | null)[] = [];
  const foreground = { return: () => {} };
  const stop = watchConnectivity({
    url: "https://api.test",
    fetchImpl,
    onChange: ({ online }) => published.push(online),
    subscribeToForeground(listener) {
      foreground.return = listener;
      return () => {};
    },
  });
  return { fetchImpl, published, foreground, stop };
}

// The first probe goes out inside watch, before the single failure is queued, and publishes true.
// The probe at 15 s fails and the one at 30 s answers, which resets the count. Failures at 45 s
// and 60 s then give false, hence the wait of 29,999 ms plus one. The next probe comes after only
// 5 s.
test("two failures in a row mean offline, and one answer of any status means online", async () => {
  const { fetchImpl, published } = watch(answering);
  fetchImpl.mockImplementationOnce(unreachable);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(fetchImpl.mock.lastCall?.[1]).toMatchObject({ method: "HEAD", mode: "no-cors", cache: "no-store" });

  fetchImpl.mockImplementation(unreachable);
  await vi.advanceTimersByTimeAsync(29_999);
  expect(published).toEqual([true]);
  await vi.advanceTimersByTimeAsync(1);
  expect(published).toEqual([true, false]);

  fetchImpl.mockImplementation(answering);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(published).toEqual([true, false, true]);
});

// Two probes start at once and both time out at 6 s, which makes two failures and leaves one
// timer. At 11 s another probe starts, and stopping during it must not schedule a successor.
test("hanging probes fail, a return to the foreground leaves one chain, and stopping ends it", async () => {
  const { published, foreground, stop } = watch(hanging);
  foreground.return();
  await vi.advanceTimersByTimeAsync(6_000);
  expect(published).toEqual([false]);
  expect(vi.getTimerCount()).toBe(1);

  await vi.advanceTimersByTimeAsync(5_000);
  stop();
  await vi.advanceTimersByTimeAsync(6_000);
  expect(vi.getTimerCount()).toBe(0);
});
