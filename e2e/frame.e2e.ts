/*
 * Drives the app in a browser page to check which tabs and screens each role gets, where typed
 * addresses lead, and how layout, theme and offline banner behave. One table holds the landing
 * route, the expected tabs and the refused routes of each role, and a loop turns its entries into
 * tests. Screens are tracked by a set that the page itself fills while it runs, so one that
 * appeared and vanished again still counts. That watcher has to be installed before sign-in,
 * because it reports only nodes added after it starts.
 */
import { expect, type Page } from "@playwright/test";
import { ROLES, type UserRole } from "#src/store/rules/roles.ts";
import { press } from "./drivers/backoffice.ts";
import { navigateTo, openHub, tabBar } from "./drivers/frame.ts";
import { pinScreen, signInAs } from "./drivers/identity.ts";
import { test } from "./support/test.ts";

/**
 * Routes are written without their leading slash. The order of the hub keys counts, since they are
 * compared with the tab bar one by one.
 */
interface Access {
  landsOn: string;
  /** Each hub with its sub-tabs, of which a role with only one sees none. */
  hubs: Partial<Record<Parameters<typeof openHub>[1], string[]>>;
  refused: string[];
}

const EVERY_HUB = { Inicio: ["Hoy", "Reportes"], Servicio: ["Mesas", "Pedidos"], Cocina: [], Más: [] };
const REPORTS = ["home", "reports", "report-detail"];
const BACK_OFFICE = ["admin-menu", "admin-employees", "admin-sync"];

/**
 * Being a Record over UserRole, the table stops compiling when a role is added without an entry.
 */
const ACCESS: Record<UserRole, Access> = {
  owner: { landsOn: "home", hubs: EVERY_HUB, refused: [] },
  admin: { landsOn: "home", hubs: EVERY_HUB, refused: [] },
  manager: { landsOn: "home", hubs: EVERY_HUB, refused: ["admin-menu", "admin-recipes", "admin-tickets"] },
  cashier: {
    landsOn: "pedidos",
    hubs: { Servicio: ["Mesas", "Pedidos"], Más: [] },
    refused: [...REPORTS, ...BACK_OFFICE, "kds"],
  },
  server: {
    landsOn: "tables",
    hubs: { Servicio: [], Más: [] },
    refused: [...REPORTS, ...BACK_OFFICE, "pedidos", "kds", "admin-cash"],
  },
  kitchen: {
    landsOn: "kds",
    hubs: { Cocina: [], Más: [] },
    refused: [...REPORTS, "tables", "pedidos", "admin-cash", "admin-inventory"],
  },
  kitchen_manager: {
    landsOn: "kds",
    hubs: { Cocina: [], Más: [] },
    refused: [...REPORTS, "tables", "pedidos", "admin-cash"],
  },
  reportViewer: {
    landsOn: "reports",
    hubs: { Inicio: [], Más: [] },
    refused: [...BACK_OFFICE, "home", "tables", "pedidos", "kds", "admin-cash"],
  },
};

/**
 * A name without a hyphen counts as a tab and is also tried under its "(tabs)" group. So "home"
 * gives eight addresses, from "/home" to "/(tabs)/home#top", while "admin-cash" gives four.
 */
function spellingsOf(route: string): string[] {
  const isTab = !route.includes("-");
  const paths = isTab ? [`/${route}`, `/(tabs)/${route}`] : [`/${route}`];
  return paths.flatMap((path) => [path, `${path}/`, `${path}//?tab=corte`, `${path}#top`]);
}

/** Gives those of the routes whose screen has been in the page since, however briefly. */
async function watchMountedScreens(page: Page): Promise<(routes: string[]) => string[]> {
  const mounted = new Set<string | undefined>();
  // Keeps only the last segment, so "(tabs)/home" and "home" both count as "home".
  await page.exposeFunction("noteMounted", (path: string) => mounted.add(path.split("/").at(-1)));
  // The observer reports just the root of an added subtree, so its descendants are searched as
  // well. Text nodes are skipped because they have neither a dataset nor descendants.
  const watch = `new MutationObserver((changes) => {
    for (const node of changes.flatMap((change) => [...change.addedNodes])) {
      if (!(node instanceof HTMLElement)) continue;
      for (const { dataset } of [node, ...node.querySelectorAll("[data-route]")]) {
        if (dataset.route) noteMounted(dataset.route);
      }
    }
  }).observe(document, { subtree: true, childList: true })`;
  // The init script runs only in documents loaded from now on; the evaluate call after it covers
  // the one already open.
  await page.addInitScript(watch);
  await page.evaluate(watch);
  // The result follows the order of the routes asked for, not the order of mounting, so it can be
  // compared with a fixed array.
  return (routes) => routes.filter((route) => mounted.has(route));
}

/**
 * Compares the path alone: a query or hash is ignored, but a trailing slash fails.
 */
function expectRoute(page: Page, route: string) {
  return expect(page).toHaveURL((url) => url.pathname === `/${route}`);
}

for (const role of ROLES) {
  test(`${role} sees exactly his tabs, and no spelling of a path mounts another screen`, async ({
    device,
    server,
  }) => {
    const { page } = device;
    const { landsOn, hubs, refused } = ACCESS[role];
    const mountedOf = await watchMountedScreens(page);
    await signInAs(device, server, role);
    await expectRoute(page, landsOn);
    await expect(tabBar(page).getByRole("tab")).toHaveText(Object.keys(hubs));

    for (const address of refused.flatMap(spellingsOf)) {
      await navigateTo(page, address);
      await expectRoute(page, landsOn);
    }
    // The URL checks above would miss a screen that mounted just before the redirect. For the
    // owner nothing is refused, so this expects ["home"] out of ["home"].
    expect(mountedOf([landsOn, ...refused])).toEqual([landsOn]);

    for (const hub of ["Inicio", "Servicio"] as const) {
      const subTabs = hubs[hub];
      if (!subTabs) continue;
      await openHub(page, hub);
      await expect(page.getByRole("heading", { name: hub })).toBeVisible();
      // Anchored at the start only, so a label may carry more text after its name. An empty list
      // demands that there be no sub-tab at all.
      const names = subTabs.map((name) => new RegExp(`^${name}`));
      await expect(page.getByRole("tablist", { name: hub }).getByRole("tab")).toHaveText(names);
    }
  });
}

test("a typed address leads to the PIN screen, and to its screen only for a role that may see it", async ({
  device,
  server,
}) => {
  const { page } = device;
  const mountedOf = await watchMountedScreens(page);
  await signInAs(device, server, "server");
  // The encoded dots in the fourth address stand for "..", so a URL parser reads it as
  // "/admin-cash". The last address is the one still pending when the waiter signs in below, and
  // he must land on his tables all the same.
  for (const address of [
    "/home",
    "/manager",
    "/ADMIN-CASH",
    "/public-ordering/%2e%2e/admin-cash",
    "/admin-cash/",
  ]) {
    await device.open(address);
    await expect(pinScreen(page)).toBeVisible();
  }
  await signInAs(device, server, "server");
  await expectRoute(page, "tables");
  expect(mountedOf(["home", "manager", "admin-cash"])).toEqual([]);

  await device.open("/admin-cash/");
  await expect(pinScreen(page)).toBeVisible();
  await signInAs(device, server, "cashier");
  await expectRoute(page, "admin-cash");
});

test("the layout switches at 900 px", async ({ device, server }) => {
  const { page } = device;
  await signInAs(device, server, "owner");

  await page.setViewportSize({ width: 900, height: 700 });
  // At 900 px the bar fills the window's height at the left edge; at 899 px it fills the width
  // instead. Polling gives the layout time to follow the resize.
  await expect.poll(() => tabBar(page).boundingBox()).toMatchObject({ x: 0, y: 0, height: 700 });
  await expect(page.getByText("Mesa o para llevar")).toBeVisible();

  await page.setViewportSize({ width: 899, height: 700 });
  await expect.poll(() => tabBar(page).boundingBox()).toMatchObject({ x: 0, width: 899 });
  await expect(page.getByText("Mesa o para llevar")).toBeHidden();
});

test("the theme survives a restart", async ({ device, server }) => {
  const { page } = device;
  const root = page.locator("html");
  await signInAs(device, server, "server");
  await expect(root).toHaveAttribute("data-theme", "light");
  await press(page, "Cambiar a modo oscuro");
  await expect(root).toHaveAttribute("data-theme", "dark");

  await device.restart();
  // The theme is checked on the PIN screen, so it has to be applied before anyone signs in.
  await expect(pinScreen(page)).toBeVisible();
  await expect(root).toHaveAttribute("data-theme", "dark");
});

test("the offline banner comes and goes with the server", async ({ device, server }) => {
  const { page } = device;
  // The clock is replaced before the app opens, so that the timers the app sets are the ones moved
  // forward below.
  await page.clock.install();
  await device.open("/");
  await signInAs(device, server, "server");
  const banner = page.getByText("Sin internet", { exact: true });
  // Every poll skips another 15 seconds and then looks once without waiting, so an answer that
  // comes too late for one round is seen in a later one.
  const showsAfterNextProbe = async () => {
    await page.clock.fastForward(15_000);
    return banner.isVisible();
  };
  await expect(banner).toBeHidden();

  await server.stop();
  await expect.poll(showsAfterNextProbe).toBe(true);
  await server.start();
  await expect.poll(showsAfterNextProbe).toBe(false);
});
