import type { Next } from "hono";
import { cors } from "hono/cors";
import { FEATURE_ROUTES } from "./featureRoutes.ts";
import { ApiError } from "./http/errors.ts";
import { createRoutes, type RouteContext } from "./http/routes.ts";
import type { ServerSettings, ServerState } from "./state.ts";

/** The desktop window, or a page served from this computer. */
const PAGE_ORIGIN = /^(app:\/\/pos|http:\/\/(127\.0\.0\.1|localhost)(:\d+)?)$/;

type AppParts = {
  state: ServerState;
  settings: ServerSettings;
  /** Sees every call, and may keep it from its route or spoil its reply. */
  intercept: (c: RouteContext, next: Next) => Promise<void>;
  /** Runs after every writing request, before its reply leaves. */
  commit: () => void;
};

export function createApp({ state, settings, intercept, commit }: AppParts) {
  const app = createRoutes();
  app.use(cors({ origin: (origin) => (PAGE_ORIGIN.test(origin) ? origin : null), maxAge: 600 }));
  app.use(intercept);
  app.use(async (c, next) => {
    c.set("state", state);
    c.set("settings", settings);
    await next();
    if (c.req.method !== "GET" && c.req.method !== "HEAD") commit();
  });
  for (const routes of FEATURE_ROUTES) app.route("/", routes);

  app.notFound((c) => c.json({ message: "La ruta no existe.", code: "NOT_FOUND" }, 404));
  app.onError((error, c) => {
    if (error instanceof ApiError) return c.json({ message: error.message, ...error.details }, error.status);
    console.error(error);
    return c.json({ message: "Error interno del servidor.", code: "INTERNAL_ERROR" }, 500);
  });
  return app;
}
