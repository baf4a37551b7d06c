import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defaultClientConditions, defineConfig, type Plugin } from "vite";
import { type BuildAddresses, contentSecurityPolicy, readAddresses } from "./shell/pagePolicy.ts";

/** Fills in the page's security policy. Outside a release it also swaps in the development entry. */
function page(addresses: BuildAddresses, isRelease: boolean): Plugin {
  return {
    name: "quorvex-page",
    transformIndexHtml: {
      order: "pre",
      handler(html, { server }) {
        const policy = contentSecurityPolicy(addresses, { isRelease, hotReload: Boolean(server) });
        const filled = html.replace("{policy}", () => policy);
        return isRelease ? filled : filled.replace("/src/main.tsx", "/src/dev/main.ts");
      },
    },
  };
}

/** Mode "production" is the release. Every other mode runs in an ordinary browser. */
export default defineConfig(({ mode }) => {
  const addresses = readAddresses(process.env);
  return {
    root: import.meta.dirname,
    base: "./",
    // Inlined fonts would be data: addresses, which the policy refuses.
    build: { outDir: "out/renderer", emptyOutDir: true, assetsInlineLimit: 0 },
    define: { "import.meta.env.QUORVEX_API_URL": JSON.stringify(addresses.apiUrl) },
    plugins: [page(addresses, mode === "production"), react(), tailwindcss()],
    resolve: { conditions: ["quorvex", ...defaultClientConditions] },
  };
});
