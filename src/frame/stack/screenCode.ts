/*
 * Loads the code of screens and remembers each component, so that a later mount can draw it at
 * once.
 */
import type { ComponentType } from "react";
import type { RoutePath } from "#src/ui/navigation/routes.ts";

export type ScreenLoader = () => Promise<{ default: ComponentType }>;
export type RouteTable = Partial<Record<RoutePath, ScreenLoader>>;

/**
 * Keyed by function identity: a loader created anew on each render would never be found.
 */
const loadedScreens = new Map<ScreenLoader, ComponentType>();

export function getLoadedScreen(load: ScreenLoader): ComponentType | undefined {
  return loadedScreens.get(load);
}

export async function loadScreen(load: ScreenLoader): Promise<ComponentType> {
  const { default: screen } = await load();
  loadedScreens.set(load, screen);
  return screen;
}
