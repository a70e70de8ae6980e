import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

// The build's settings and its output folder come from scripts/build/pages.ts.
export default defineConfig({
  plugins: [react()],
  build: {
    // The in-page SQLite engine is one large chunk, loaded only where there is no bridge.
    chunkSizeWarningLimit: 2000,
    reportCompressedSize: false,
  },
});
