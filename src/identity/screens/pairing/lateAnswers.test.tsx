// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { createDevicePairingCode, createRestaurant } from "../../api/registration.ts";
import { submitRestaurant } from "../onboarding/signUpSteps.ts";
import { useOnboarding } from "../onboarding/useOnboarding.ts";
import { finalizeDevicePairing, pairThisDevice } from "./finalizePairing.ts";
import { useDeviceClaim } from "./useDeviceClaim.ts";

vi.mock("#src/store/api/baseUrl.ts", () => ({ getDarvoApiBaseUrl: () => "https://api.example" }));
vi.mock("../../api/registration.ts");
vi.mock("./finalizePairing.ts", () => ({
  pairThisDevice: vi.fn(),
  finalizeDevicePairing: vi.fn(async () => ({ pullFailed: false })),
}));

/**
 * The cast to never lets this one object stand as the answer of each mocked request, whatever type
 * that request returns.
 */
const ANSWER = { ok: true, session: {}, branch: {} } as never;

function useCode() {
  const claim = useDeviceClaim();
  return () => claim.acceptScan("ABC234");
}

/**
 * The name is laid over the hook's draft on each render, so the submission carries it without
 * anything being typed.
 */
function useSignUp() {
  const onboarding = useOnboarding();
  const draft = { ...onboarding.draft, restaurantName: "Fonda" };
  return () => void submitRestaurant({ ...onboarding, draft });
}

test.each([
  ["pairing code", useCode, pairThisDevice, true],
  ["pairing code", useCode, pairThisDevice, false],
  ["sign-up", useSignUp, createRestaurant, true],
  ["sign-up", useSignUp, createRestaurant, false],
])(
  "a late answer to a %s empties the device only while somebody waits",
  async (_what, useScreen, call, waits) => {
    const answer = Promise.withResolvers<never>();
    // These answers have to be set before the next statement: when pairThisDevice is itself the
    // call under test, its pending promise must replace the one set here.
    for (const request of [createDevicePairingCode, pairThisDevice])
      vi.mocked(request).mockResolvedValue(ANSWER);
    vi.mocked(call).mockReturnValue(answer.promise);
    // Calls add up from row to row. Clearing drops the count but keeps the mocked answer with
    // pullFailed false.
    vi.mocked(finalizeDevicePairing).mockClear();
    let submit = () => {};
    function Screen() {
      submit = useScreen();
      return null;
    }
    const { rerender } = await renderComponent(<Screen />);
    await act(async () => submit());
    // Rendering null unmounts the screen while its request is still pending, which is how somebody
    // leaves before the answer comes.
    if (!waits) await rerender(null);
    await act(async () => answer.resolve(ANSWER));

    expect(finalizeDevicePairing).toHaveBeenCalledTimes(waits ? 1 : 0);
  },
);
