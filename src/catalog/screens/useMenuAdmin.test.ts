// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { useMenuAdmin } from "./useMenuAdmin.ts";

const admin = vi.hoisted(() => ({
  access: { status: "loading" },
  session: { branchId: "roma" },
  branches: [] as { id: string }[],
}));
vi.mock("#src/identity/screens/admin/useAdminScreen.ts", () => ({ useAdminScreen: () => admin }));

test("the products stand on the employee's branch, even when opened before the branches are read", async () => {
  const menu = await renderHook(useMenuAdmin);
  act(() => menu.current().showView("products"));
  admin.branches = [{ id: "centro" }, { id: "roma" }];
  await menu.redraw();
  act(() => menu.current().changeFilter({ categoryId: "tacos" }));
  expect(menu.current().filter).toMatchObject({ branchId: "roma", categoryId: "tacos" });
});
