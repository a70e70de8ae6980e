// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { finalizeDevicePairing, pairThisDevice } from "./finalizePairing.ts";
import { type DeviceClaim, useDeviceClaim } from "./useDeviceClaim.ts";

vi.mock("#src/store/api/baseUrl.ts", () => ({ getDarvoApiBaseUrl: () => "https://api.example" }));
vi.mock("./finalizePairing.ts", () => ({
  pairThisDevice: vi.fn(),
  finalizeDevicePairing: vi.fn(async () => ({ pullFailed: false })),
}));

test.each([true, false])("a late answer empties the device only while somebody waits (%s)", async (waits) => {
  const answer = Promise.withResolvers<never>();
  // The promise stays open until the test resolves it, so the screen can be taken away between the
  // request and its answer.
  vi.mocked(pairThisDevice).mockReturnValue(answer.promise);
  vi.mocked(finalizeDevicePairing).mockClear();
  // Each render stores its latest result here, which lets the test call the hook from outside the
  // component.
  let claim: DeviceClaim | undefined;
  function Screen() {
    claim = useDeviceClaim();
    return null;
  }
  const { rerender } = await renderComponent(<Screen />);
  await act(async () => claim?.acceptScan("ABC234"));
  // Unmounting comes after the scan has been submitted and before the answer, the only order that
  // makes the answer late.
  if (!waits) await rerender(null);
  await act(async () => answer.resolve({ ok: true } as never));

  expect(finalizeDevicePairing).toHaveBeenCalledTimes(waits ? 1 : 0);
});
