/** Serves a client's finished build to browser tests, on a free port. */
import { preview } from "vite";

export async function serveBuild(root: string, folder: string) {
  const server = await preview({
    configFile: false,
    root,
    logLevel: "silent",
    build: { outDir: folder },
    preview: {
      host: "127.0.0.1",
      port: 0,
      // The build never changes, so a reload can take the whole client from the browser's cache.
      headers: { "cache-control": "max-age=31536000, immutable" },
    },
  });
  return {
    origin: new URL(server.resolvedUrls?.local[0] ?? "").origin,
    close: () => server.close(),
  };
}
