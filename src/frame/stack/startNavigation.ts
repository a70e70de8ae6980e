import { topEntry } from "#src/ui/navigation/navigationState.ts";
import { navigation, router } from "#src/ui/navigation/router.ts";
import { addressOf } from "#src/ui/navigation/routes.ts";
import { withdrawQuestions } from "#src/ui/overlays/dialogs.ts";

/** Starts at the page's address and mirrors the current route there, without adding to the browser's history. */
export function startNavigation(): void {
  router.reset(location.pathname + location.search);
  navigation.subscribe(() => {
    const entry = topEntry(navigation.get());
    if (entry.path === "/") withdrawQuestions();
    history.replaceState(null, "", addressOf(entry));
  });
}
