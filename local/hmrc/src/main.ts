/**
 * Runs the stand-in on its own: `--port`, `--poll-interval` in seconds, and `--today` for a simulated date.
 */
import { parseArgs } from "node:util";
import { startHmrcStandIn } from "./standIn.ts";

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "5600" },
    "poll-interval": { type: "string", default: "10" },
    today: { type: "string" },
  },
});
const hmrc = await startHmrcStandIn({
  port: Number(values.port),
  pollInterval: Number(values["poll-interval"]),
  today: values.today,
});
console.log(`what HMRC gets shows at ${hmrc.url}`);
const leave = (): void => void hmrc.stop().then(() => process.exit(0));
process.once("SIGTERM", leave);
process.once("SIGINT", leave);
