// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { useForm } from "./useForm.ts";
import { useLoad } from "./useLoad.ts";

/**
 * A loader whose promises the test settles by hand, in any order. Each call adds one entry to
 * pending, so its length counts the loads and an index names one of them, the first being 0.
 */
function manualLoads() {
  const pending: PromiseWithResolvers<string>[] = [];
  return {
    pending,
    load() {
      const next = Promise.withResolvers<string>();
      pending.push(next);
      return next.promise;
    },
    // Settles inside act, so that the state updates that follow are applied before the test goes
    // on. An index that was never loaded is silently ignored.
    finish: (index: number, data: string) => act(async () => pending[index]?.resolve(data)),
    fail: (index: number) => act(async () => pending[index]?.reject(new Error("Sin conexión"))),
  };
}

test("only the latest load wins, and old data stays until it ends", async () => {
  const loads = manualLoads();
  let filter = "all";
  const hook = await renderHook(() => useLoad(loads.load, [filter]));
  await loads.finish(0, "all");

  // The loop assigns the outer variable that the hook's callback reads, so each redraw sees a new
  // dependency. This starts load 1 for "open" and load 2 for "paid".
  for (filter of ["open", "paid"]) await hook.redraw();
  expect(hook.current().data).toBe("all");
  // The newer load ends first, so the late "open" must not replace "paid".
  await loads.finish(2, "paid");
  await loads.finish(1, "open");
  expect(hook.current().state).toEqual({ status: "ready", data: "paid" });
});

test("a covered screen loads only once it has the focus again, and a failure can be retried", async () => {
  const loads = manualLoads();
  let filter = "all";
  const hook = await renderHook(() => useLoad(loads.load, [filter]));
  filter = "open";
  // Redraws without the focus: the changed filter must not start a load yet, so the count stays at
  // one.
  await hook.redraw(false);
  expect(loads.pending).toHaveLength(1);

  await hook.redraw(true);
  await loads.fail(1);
  expect(hook.current().state).toEqual({ status: "error", error: "Sin conexión" });

  // The promise is discarded rather than awaited, because the load it starts is settled only by
  // the next step.
  await act(async () => void hook.current().refresh());
  await loads.finish(2, "open");
  expect(hook.current()).toMatchObject({ data: "open", refreshing: false });
});

test("a failed reload can leave the last data beside its error, and is repeated until it succeeds", async () => {
  // Retries run on a timer, so the test moves the clock itself; real timers are restored even if
  // it fails.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const loads = manualLoads();
  const hook = await renderHook(() => useLoad(loads.load, [], { keepDataOnError: true, retryMs: 1000 }));
  const wait = () => act(() => vi.advanceTimersByTimeAsync(1000));
  await loads.finish(0, "two orders");
  // A full retry interval after a success must start nothing.
  await wait();
  expect(loads.pending).toHaveLength(1);

  await act(async () => void hook.current().reload());
  await loads.fail(1);
  expect(hook.current()).toMatchObject({ data: "two orders", error: "Sin conexión" });
  // The interval passes after the failure, so the hook starts load 2 by itself; without that
  // retry, the next line would have nothing to settle.
  await wait();
  await loads.finish(2, "one order");
  expect(hook.current()).toMatchObject({ data: "one order", error: null });
});

test("a form saves only when valid and only once per double tap, and keeps the failure", async () => {
  const hook = await renderHook(() => useForm({ name: "" }));
  const submission = {
    validate: ({ name }: { name: string }) => ({ valid: name !== "", errors: name ? {} : { name: "Falta" } }),
    save: vi.fn(() => Promise.reject(new Error("Ya existe"))),
  };

  await act(() => hook.current().submit(submission));
  expect(hook.current().text("name").error).toBe("Falta");
  act(() => hook.current().text("name").onChangeText("Barra"));
  expect(hook.current().errors).toEqual({});

  // Read again after typing, since submit closes over the values of its own render. Both calls use
  // this one function, as a double tap does before a redraw.
  const { submit } = hook.current();
  // Both resolve to false for different reasons: the first save is rejected, and the second call
  // is dropped while the first is running.
  expect(await act(() => Promise.all([submit(submission), submit(submission)]))).toEqual([false, false]);
  // A single call in all also shows that the invalid submit above never reached save.
  expect(submission.save.mock.calls).toEqual([[{ name: "Barra" }]]);
  expect(hook.current()).toMatchObject({ error: "Ya existe", saving: false });
});
