import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

// The build's settings and its output folder come from scripts/build/pages.ts.
export default defineConfig({
  plugins: [react()],
  build: {
    // The ordering page runs on the customers' phones, and shares its code and styles with the rest.
    target: ["chrome100", "firefox100", "safari15.4"],
    reportCompressedSize: false,
    // The in-page SQLite engine is one large chunk, loaded only where there is no bridge. It names Node's
    // modules in a branch that a page never takes.
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      onLog(level, log, report) {
        if (!/externalized for browser.*sql\.js/.test(log.message)) report(level, log);
      },
    },
  },
});
