/** What `./dev` can do. */
import { runBenchmarks } from "./bench.ts";
import { startEverything } from "./start.ts";
import { runTests } from "./test.ts";

const USAGE = `Usage:
  ./dev start            the whole system on this machine
  ./dev test [PATTERN]   every check, or only the tests whose path matches; with --long they look longer
  ./dev bench            how fast it is`;

const [command = "help", ...rest] = process.argv.slice(2);
switch (command) {
  case "start":
    await startEverything();
    break;
  case "test":
    process.exitCode = await runTests(rest);
    break;
  case "bench":
    process.exitCode = runBenchmarks(rest[0]);
    break;
  default:
    console.log(USAGE);
    process.exitCode = command === "help" ? 0 : 2;
}
