import { requireCaller } from "../access/callers.ts";
import { type Json, readBody } from "../http/input.ts";
import { createRoutes } from "../http/routes.ts";
import { defineSection } from "../organization/sections.ts";

/** The error reports that an organization's devices have sent. */
const errorReports = defineSection("errorReports", (): Json[] => []);

export const supportRoutes = createRoutes();

// Devices probe the bare address to learn whether they are online.
supportRoutes.get("/", (c) => c.json({ service: "tolmar-stand-in" }));

supportRoutes.post("/v1/support/error-reports", async (c) => {
  const { organization } = requireCaller(c);
  errorReports(organization).push(await readBody(c));
  return c.json({ ok: true }, 202);
});
