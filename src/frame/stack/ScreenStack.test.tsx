// @vitest-environment happy-dom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { signInAs } from "#dev/testing/testRestaurant.ts";
import type { UserRole } from "#src/store/rules/roles.ts";
import { clearCurrentLocalSession, getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { pageErrorHook } from "#src/ui/globalErrorHook.ts";
import { router } from "#src/ui/navigation/router.ts";
import { ThemeProvider } from "#src/ui/theme/ThemeProvider.tsx";
import { ScreenStack } from "./ScreenStack.tsx";
import type { RouteTable } from "./screenCode.ts";

/**
 * Gives a component the shape of a dynamically imported module, which is what a route's loader
 * must resolve to.
 */
const screenOf = (Screen: () => string) => async () => ({ default: Screen });
/**
 * The async form of act lets the screen's loader and the state updates after it settle before the
 * next assertion.
 */
const navigate = (move: () => void) => act(async () => move());
/**
 * Loading succeeds and rendering throws, so the failure reaches the error boundary and not the
 * loader's rejection path.
 */
const brokenScreen = (failure: Error) =>
  screenOf(() => {
    throw failure;
  });
/**
 * Finds the button by its visible text. If there is none, nothing is clicked and the assertions
 * that follow fail.
 */
const pressBack = (page: HTMLElement) =>
  navigate(() =>
    [...page.querySelectorAll("button")].find((button) => button.textContent === "Volver")?.click(),
  );

/**
 * Signs in before rendering, because the stack reads the role while it draws. The given routes are
 * spread last, so a test can replace the tables screen too.
 */
async function openTablesAs(role: UserRole, routes: RouteTable): Promise<HTMLElement> {
  signInAs(role);
  // Runs even when the test fails, so the role doesn't leak into the next one.
  onTestFinished(clearCurrentLocalSession);
  router.reset("/tables");
  const { container } = await renderComponent(
    <ThemeProvider>
      <ScreenStack routes={{ "/(tabs)/tables": screenOf(() => "Plano"), ...routes }} />
    </ThemeProvider>,
  );
  return container;
}

test("a screen that the role may not open is never even loaded", async () => {
  // One spy stands behind all three routes, so a single assertion covers them.
  const refused = vi.fn(screenOf(() => "Secreto"));
  await openTablesAs("server", {
    "/admin-cash": refused,
    "/report-detail": refused,
    "/(tabs)/home": refused,
  });

  // The addresses differ in form: one ends in a slash, and the last leaves out the "(tabs)"
  // segment.
  for (const address of ["/admin-cash/", "/report-detail", "/home"])
    await navigate(() => router.push(address));
  expect(refused).not.toHaveBeenCalled();
});

test("a screen that throws is reported, and leads back to the screen that it covers", async () => {
  const report = vi.fn();
  pageErrorHook.setGlobalHandler?.(report);
  const failure = new Error("roto");
  const page = await openTablesAs("server", { "/order": brokenScreen(failure) });

  await navigate(() => router.push("/order"));
  // The covered screen is inert but still mounted, so its text can be found.
  expect(page.querySelector("[inert]")?.textContent).toContain("Plano");
  expect(page.textContent).toContain("No se pudo mostrar esta pantalla");
  expect(report).toHaveBeenCalledExactlyOnceWith(failure, false);

  await pressBack(page);
  expect(page.querySelector("[inert]")).toBeNull();
  expect(page.textContent).not.toContain("No se pudo");
});

test("a gate that throws leads to the PIN screen, with nobody left signed in", async () => {
  const page = await openTablesAs("cashier", {
    "/": screenOf(() => "PIN"),
    "/cash-gate": brokenScreen(new Error("roto")),
  });

  await navigate(() => router.reset("/cash-gate"));
  await pressBack(page);
  // Compares the whole text, so neither the tables screen nor the error message may remain.
  expect(page.textContent).toBe("PIN");
  expect(getCurrentLocalSession()).toBeNull();
});
