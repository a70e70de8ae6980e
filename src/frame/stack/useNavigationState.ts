/*
 * Redraws a component whenever the navigation state changes.
 */
import { useSyncExternalStore } from "react";
import type { NavigationState } from "#src/ui/navigation/navigationState.ts";
import { navigation } from "#src/ui/navigation/router.ts";

export function useNavigationState(): NavigationState {
  // React compares snapshots by identity, so get must return the same object until something
  // changes.
  return useSyncExternalStore(navigation.subscribe, navigation.get);
}
