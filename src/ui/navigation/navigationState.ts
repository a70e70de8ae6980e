import { type Route, type RouteParams, tabOfPath } from "./routes.ts";

/** One mounted screen. It keeps its instance for as long as it keeps its key. */
export interface Entry extends Route {
  key: number;
}

export interface NavigationState {
  /** Bottom first. A tab can only be the bottom entry. */
  stack: readonly Entry[];
  /** Every tab visited since the tabs were entered, the current one included. */
  tabs: readonly Entry[];
  nextKey: number;
}

export type NavigationAction =
  | { type: "PUSH" | "REPLACE" | "POP_TO" | "RESET"; route: Route }
  | { type: "GO_BACK" }
  | { type: "SET_PARAMS"; key: number; params: RouteParams };

/** Nothing stays mounted beneath these, so nobody can go back past the PIN screen. */
const ROOT_PATHS: readonly string[] = ["/", "/welcome"];

export function initialNavigationState(route: Route, key = 0): NavigationState {
  const entry = { ...route, key };
  return { stack: [entry], tabs: tabOfPath(route.path) ? [entry] : [], nextKey: key + 1 };
}

export function topEntry({ stack }: NavigationState): Entry {
  const top = stack.at(-1);
  if (!top) throw new Error("The navigation stack is never empty.");
  return top;
}

export function reduceNavigation(state: NavigationState, action: NavigationAction): NavigationState {
  if (action.type === "GO_BACK") {
    return state.stack.length > 1 ? { ...state, stack: state.stack.slice(0, -1) } : state;
  }
  if (action.type === "SET_PARAMS") return withParams(state, action.key, action.params);

  const { type, route } = action;
  if (type === "RESET") return initialNavigationState(route, state.nextKey);
  if (tabOfPath(route.path)) return showTab(state, route);
  if (type === "POP_TO") return popTo(state, route);
  if (type === "REPLACE" || ROOT_PATHS.includes(route.path)) return replace(state, route);
  // A double tap must not open the same screen twice.
  return isSameRoute(topEntry(state), route) ? state : pushOnto(state, state.stack, route);
}

function pushOnto(state: NavigationState, below: readonly Entry[], route: Route): NavigationState {
  return { ...state, stack: [...below, { ...route, key: state.nextKey }], nextKey: state.nextKey + 1 };
}

function replace(state: NavigationState, route: Route): NavigationState {
  const startsOver = state.stack.length === 1 || ROOT_PATHS.includes(route.path);
  return startsOver
    ? initialNavigationState(route, state.nextKey)
    : pushOnto(state, state.stack.slice(0, -1), route);
}

function popTo(state: NavigationState, route: Route): NavigationState {
  const index = state.stack.findLastIndex((entry) => entry.path === route.path);
  const target = state.stack[index];
  if (!target) return replace(state, route);
  return withParams({ ...state, stack: state.stack.slice(0, index + 1) }, target.key, route.params);
}

/** Collapses the stack. A visited tab keeps its instance and takes the new params. */
function showTab(state: NavigationState, route: Route): NavigationState {
  const visited = state.tabs.find((entry) => entry.path === route.path);
  if (visited) return withParams({ ...state, stack: [visited] }, visited.key, route.params);
  const next = pushOnto(state, [], route);
  return { ...next, tabs: [...state.tabs, topEntry(next)] };
}

function withParams(state: NavigationState, key: number, params: RouteParams): NavigationState {
  if (Object.keys(params).length === 0) return state;
  const merge = (entry: Entry) =>
    entry.key === key ? { ...entry, params: { ...entry.params, ...params } } : entry;
  return { ...state, stack: state.stack.map(merge), tabs: state.tabs.map(merge) };
}

function isSameRoute(a: Route, b: Route): boolean {
  const names = Object.keys({ ...a.params, ...b.params });
  return a.path === b.path && names.every((name) => a.params[name] === b.params[name]);
}
