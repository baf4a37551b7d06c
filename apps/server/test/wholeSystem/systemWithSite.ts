/** A system with the document site beside it: for P45 and P60 PDFs, shared links and links in mails. */
import { freePort } from "../redis.ts";
import { builtSiteServer, type Site, startSite } from "./site.ts";
import { startSystem, type System, type SystemOptions } from "./system.ts";

export interface SystemWithSite extends System {
  site: Site;
}

export async function startSystemWithSite(options: SystemOptions = {}): Promise<SystemWithSite> {
  // Built first, so that the port doesn't stay unclaimed for the length of a build.
  await builtSiteServer();
  const port = await freePort();
  const settings = { PUBLIC_DOCUMENT_VIEWER_URL: `http://127.0.0.1:${port}`, ...options.settings };
  const system = await startSystem({ ...options, settings });
  const site = await startSite({ port, apiUrl: system.apiUrl });
  return {
    ...system,
    site,
    async stop() {
      await Promise.all([site.stop(), system.stop()]);
    },
  };
}
