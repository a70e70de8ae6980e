import type { HttpBindings } from "@hono/node-server";
import { type Context, Hono } from "hono";
import type { ServerSettings, ServerState } from "../state.ts";

type ServerEnv = {
  Bindings: HttpBindings;
  Variables: { state: ServerState; settings: ServerSettings };
};

export type RouteContext = Context<ServerEnv>;

/** A set of routes. It holds no state of its own, so one set serves every server of the process. */
export function createRoutes(): Hono<ServerEnv> {
  return new Hono<ServerEnv>();
}
