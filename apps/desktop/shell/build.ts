/** Bundles the main process and the bridge script into `out`, beside the page that Vite has built. */
import { build } from "esbuild";
import { readAddresses } from "./pagePolicy.ts";

const BUNDLES = [
  { entryPoints: ["shell/main.ts"], outfile: "out/main.js", format: "esm" as const },
  // A bridge script that is an ES module would load only after the page has started.
  { entryPoints: ["shell/preload.ts"], outfile: "out/preload.cjs", format: "cjs" as const },
];

await Promise.all(
  BUNDLES.map((bundle) =>
    build({
      ...bundle,
      absWorkingDir: `${import.meta.dirname}/..`,
      bundle: true,
      platform: "node",
      external: ["electron"],
      define: { FILE_ORIGINS: JSON.stringify(readAddresses(process.env).fileOrigins) },
    }),
  ),
);
