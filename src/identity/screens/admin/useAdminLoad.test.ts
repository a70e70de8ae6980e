// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { useAdminLoad } from "./useAdminLoad.ts";
import type { Admin } from "./useAdminScreen.ts";

test("a refresh asks again, rather than wait for a request that may never be answered", async () => {
  const admin = { access: { status: "granted" } } as Admin;
  // The first call returns a promise that never settles, so the load stays at `loading`. Only a
  // second call can bring `articles`; a refresh that joined the first would hang.
  const list = vi.fn(async () => "articles").mockReturnValueOnce(Promise.withResolvers<string>().promise);
  const load = await renderHook(() => useAdminLoad(admin, list));
  expect(load.current().state.status).toBe("loading");
  await act(() => load.current().refresh());
  expect(load.current().data).toBe("articles");
});
