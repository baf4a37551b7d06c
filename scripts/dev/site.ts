/** Serves the built document site. The development server isn't used: it logs addresses with their tokens. */
import { pathToFileURL } from "node:url";
import { builtSiteServer } from "@quorvex/server/test/wholeSystem/site";

await import(pathToFileURL(await builtSiteServer()).href);
