/** Starts the push stand-in by itself: `--port`, `--apns-port`, `--dir`. */
import { parseArgs } from "node:util";
import { startPushStandIn } from "./standIn.ts";

/**
 * `parseArgs` yields strings, hence the conversions below. With `--port 0` a free port is chosen,
 * and the printed address shows it.
 */
const { values } = parseArgs({
  options: {
    port: { type: "string", default: "5700" },
    "apns-port": { type: "string", default: "5701" },
    dir: { type: "string", default: ".data/push" },
  },
});
const standIn = await startPushStandIn({
  dir: values.dir,
  port: Number(values.port),
  apnsPort: Number(values["apns-port"]),
});
console.log(`pushes are listed at ${standIn.url}`);
