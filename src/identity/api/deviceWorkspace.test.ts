/*
 * Runs pullDeviceWorkspace against canned replies to fix how bodies are read and how failures are
 * named. One complete body serves as the base, and each case overrides the parts it is about. The
 * cases cover loose values, refused or damaged replies, and a reply that never finishes.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cannedFetch } from "#dev/testing/cannedFetch.ts";
import { buildWorkspace } from "#dev/testing/testRestaurant.ts";
import type { HttpFunction } from "#src/store/api/http.ts";
import { pullDeviceWorkspace } from "./deviceWorkspace.ts";

/**
 * The terminals and the sync time are added because the reader demands both; without them each
 * pull would end as a failure.
 */
const body = { ...buildWorkspace(), paymentTerminals: [], syncedAt: "2026-03-10T18:00:00.000Z" };
const pull = (http: HttpFunction) =>
  pullDeviceWorkspace({ apiBaseUrl: "https://api.example", accessToken: "t" }, http);

test("loose values get their defaults, and lists that were not sent stay absent", async () => {
  const result = await pull(
    cannedFetch(200, {
      ...body,
      version: "3",
      users: [{ id: 7, pinEnabled: 1, status: "blocked", branchIds: [1] }],
      paymentTerminals: [{ id: "t", provider: "external", notes: "x" }],
      modifiers: [{ id: "m", priceDelta: "5" }],
      modifierGroups: [],
      menuComboGroups: null,
      printLogo: null,
    }),
  );

  // Wrong types aren't converted to numbers: the texts "3" and "5" give the defaults 1 and 0. The
  // id 7 does become text, an unknown status becomes active, and a terminal's notes are emptied
  // whatever was sent.
  expect(result).toMatchObject({
    version: 1,
    workspace: {
      organization: body.organization,
      device: body.device,
      users: [{ id: "7", pinEnabled: true, status: "active", branchIds: ["1"], preparationAreaIds: [] }],
      paymentTerminals: [{ provider: "mercado_pago", integrationType: "integrated", notes: "" }],
      modifiers: [{ priceDelta: 0, active: true }],
      modifierGroups: [],
      printLogo: null,
    },
  });
  // A list sent as null counts as not sent, while the empty modifierGroups above stays an empty
  // list.
  expect(result).not.toHaveProperty("workspace.menuComboGroups");
  expect(result).not.toHaveProperty("workspace.ticketSettings");
});

// Status 403 appears twice: with a JSON record it means revoked, without one it is merely
// unexpected. The 404 row carries a valid workspace, to show that a body can't make up for a bad
// status.
test.each([
  [401, { code: "DEVICE_REVOKED", message: "Robado." }, "revoked", "Robado."],
  [401, { code: "DEVICE_REVOKED", message: "" }, "revoked", "fue desvinculado"],
  [401, undefined, "unauthorized", "Tu sesión expiró."],
  [403, { message: "otro" }, "revoked", "fue desvinculado"],
  [403, undefined, "unknown", "respuesta inesperada"],
  [503, undefined, "server", "no está disponible"],
  [404, body, "unknown", "respuesta inesperada"],
  [200, { ...body, paymentTerminals: undefined }, "unknown", "respuesta inesperada"],
  [200, { ...body, users: [null] }, "unknown", "respuesta inesperada"],
])("status %i ends as a failure (%#)", async (status, answer, kind, message) => {
  expect(await pull(cannedFetch(status, answer))).toEqual({
    ok: false,
    kind,
    message: expect.stringContaining(message),
  });
});

test("a body that never ends runs into the time limit", async () => {
  vi.useFakeTimers();
  // Registered before the waiting starts, so real timers come back even if an assertion fails.
  onTestFinished(() => void vi.useRealTimers());
  // The response itself arrives at once and only its body hangs, so this passes only if the limit
  // also covers reading the body.
  const result = pull(async () => new Response(new ReadableStream()));
  await vi.advanceTimersByTimeAsync(25_000);

  expect(await result).toMatchObject({
    kind: "network",
    message: "Sin conexión al servidor. El servidor tardó demasiado en responder. Se reintentará.",
  });
});
