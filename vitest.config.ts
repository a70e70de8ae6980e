import { defineConfig } from "vitest/config";

// UTC would hide every fault in the business day and in local dates.
process.env.TZ = "America/Mexico_City";

export default defineConfig({
  test: {
    include: ["{src,dev}/**/*.test.{ts,tsx}"],
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
