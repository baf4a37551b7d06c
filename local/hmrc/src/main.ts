/** Starts the stand-in by itself: `--port`, and `--today` for a rehearsed day. */
import { parseArgs } from "node:util";
import { startHmrcStandIn } from "./standIn.ts";

const { values } = parseArgs({
  options: { port: { type: "string", default: "5600" }, today: { type: "string" } },
});
const hmrc = await startHmrcStandIn({ port: Number(values.port), today: values.today });
console.log(`what HMRC gets shows at ${hmrc.url}`);
const leave = (): void => void hmrc.stop().then(() => process.exit(0));
process.once("SIGTERM", leave);
process.once("SIGINT", leave);
