import { randomInt } from "node:crypto";
import { defineConfig } from "@playwright/test";
import journeys, { SERVICE_PATIENCE } from "./playwright.config.ts";

// Six new services each time. SOAK_SEED repeats one that failed; SOAK_SERVICES asks for more or fewer.
process.env.SOAK_SERVICES ??= process.env.SOAK_SEED ? "1" : "6";
process.env.SOAK_SEED ??= String(randomInt(1, 1_000_000_000));

export default defineConfig({
  ...journeys,
  workers: "25%",
  projects: [{ name: "soak", testMatch: "*.soak.ts", ...SERVICE_PATIENCE }],
});
