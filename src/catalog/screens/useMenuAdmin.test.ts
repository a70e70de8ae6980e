// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderHook } from "#dev/testing/renderHook.tsx";
import { newCategoryForm } from "../rules/forms/categoryForm.ts";
import { useMenuAdmin } from "./useMenuAdmin.ts";

/**
 * Vitest moves vi.mock above the imports, so an object its factory uses has to be hoisted as well.
 */
const admin = vi.hoisted(() => ({
  access: { status: "loading" },
  session: { branchId: "roma" },
  branches: [] as { id: string }[],
}));
// Returns the same object each time, which lets a test change the branches and see them at the
// next render.
vi.mock("#src/identity/screens/admin/useAdminScreen.ts", () => ({ useAdminScreen: () => admin }));

test("the products stand on the employee's branch, even when opened before the branches are read", async () => {
  const menu = await renderHook(useMenuAdmin);
  act(() => menu.current().showView("products"));
  // The employee's branch is second on purpose: falling back to the first would give "centro" and
  // fail.
  admin.branches = [{ id: "centro" }, { id: "roma" }];
  // Assigning to a plain object triggers no render, so one is forced.
  await menu.redraw();
  act(() => menu.current().changeFilter({ categoryId: "tacos" }));
  expect(menu.current().filter).toMatchObject({ branchId: "roma", categoryId: "tacos" });
});

test("a new category starts at the branch whose products were seen last, else at the employee's own", async () => {
  // Set anew because the mocked object is shared between the tests.
  admin.branches = [{ id: "centro" }, { id: "roma" }, { id: "norte" }];
  const menu = await renderHook(useMenuAdmin);
  // A function, so that each call reads the filter as it stands then.
  const newCategory = () =>
    newCategoryForm({ filter: menu.current().productFilter, branches: admin.branches });
  expect(newCategory().branchId).toBe("roma");
  act(() => menu.current().showView("products"));
  act(() => menu.current().changeFilter({ branchId: "norte" }));
  act(() => menu.current().showView("categories"));
  expect(newCategory().branchId).toBe("norte");
});
