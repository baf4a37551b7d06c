/** Starts the mail catcher by itself: `--smtp-port`, `--web-port`. */
import { parseArgs } from "node:util";
import { startMailCatcher } from "./mailCatcher.ts";

const { values } = parseArgs({
  options: {
    "smtp-port": { type: "string", default: "2525" },
    "web-port": { type: "string", default: "8025" },
  },
});
const catcher = await startMailCatcher({
  smtpPort: Number(values["smtp-port"]),
  webPort: Number(values["web-port"]),
});
// Prints the ports in use, not the options, so a port given as 0 shows the number that was picked.
console.log(`mail for port ${catcher.smtpPort} shows at http://127.0.0.1:${catcher.webPort}`);
const shutDown = (): void => void catcher.stop().then(() => process.exit(0));
// `once` gives the signal its default effect back, so a second Ctrl+C ends the process even if
// stopping hangs.
process.once("SIGTERM", shutDown);
process.once("SIGINT", shutDown);
