import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defaultClientConditions, defineConfig } from "vite";

const apiUrl = process.env["QUORVEX_ADMIN_API_URL"] || "http://127.0.0.1:5001/api/v1";

export default defineConfig({
  root: import.meta.dirname,
  define: { "import.meta.env.QUORVEX_ADMIN_API_URL": JSON.stringify(apiUrl) },
  plugins: [react(), tailwindcss()],
  resolve: { conditions: ["quorvex", ...defaultClientConditions] },
  // The API's host, not "localhost": that is another site, and the refresh cookie wouldn't travel.
  server: { host: "127.0.0.1", port: 5174, strictPort: true },
});
