/*
 * Starts the app in the browser or the desktop shell: it sets up page-wide behaviour, then loads
 * one of two layouts and renders it into the root element. Customers on the public ordering path
 * get a layout with that single route; everyone else gets the full route table.
 */
import "#src/ui/theme/global.css";
import { createRoot } from "react-dom/client";
import { startNavigation } from "#src/frame/stack/startNavigation.ts";
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import { ignoreStrayTaps } from "#src/ui/controls/doubleTap.ts";
import { guardFocusAndEnter } from "#src/ui/controls/focusAndEnter.ts";
import { matchRoute, PUBLIC_ORDERING_PATH } from "#src/ui/navigation/routes.ts";
import { installAppTypography } from "#src/ui/theme/typography.ts";
import { routeTable } from "./routeTable.ts";

async function loadPage() {
  // Inside the desktop application the full layout is used even on the public path.
  const isCustomer = !getTolmarDesktop() && matchRoute(location.pathname).path === PUBLIC_ORDERING_PATH;
  if (isCustomer) {
    // Imported on demand, so that a customer's browser needn't load RootLayout.
    const { PublicLayout } = await import("#src/frame/PublicLayout.tsx");
    return <PublicLayout routes={{ [PUBLIC_ORDERING_PATH]: routeTable[PUBLIC_ORDERING_PATH] }} />;
  }
  const { RootLayout } = await import("#src/frame/RootLayout.tsx");
  return <RootLayout routes={routeTable} />;
}

const container = document.getElementById("root");
if (!container) throw new Error("The page has no root element.");

installAppTypography();
ignoreStrayTaps();
guardFocusAndEnter();
startNavigation();
void loadPage().then((page) => createRoot(container).render(page));
