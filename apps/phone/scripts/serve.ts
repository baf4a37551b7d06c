/** Builds the web build if its sources have changed, and serves it for `./dev start`. */
import { parseArgs } from "node:util";
import { buildPhone } from "../test/build.ts";
import { servePhone } from "../test/webServer.ts";

const { values } = parseArgs({
  options: { port: { type: "string", default: "0" }, "mobile-api": { type: "string" } },
});
const { url } = await servePhone(await buildPhone("web", "development"), {
  port: Number(values.port),
  mobileApiUrl: values["mobile-api"],
});
console.log(`[phone] serving ${url}`);
