/** The commands of `./dev`. */
import { runBenchmarks } from "./bench.ts";
import { resetData, startEverything } from "./start.ts";
import { runChecks, runSimulation, runTests, runTour, takeGuideShots } from "./test.ts";

const USAGE = `Usage:
  ./dev start               run the whole system on this machine, with a demonstration bureau
  ./dev reset               delete the local data, so that the next start begins afresh
  ./dev check               check types, lint and format; \`npm run format\` mends the format
  ./dev test [PATTERN]      run every check, or only the tests whose path matches; --long extends the fault run
  ./dev tour APP [PATTERN]  open every screen of an app, or those that match, and save screenshots
  ./dev simulate SEED COUNT [FILE]
                            live through COUNT drawn stories of a small employer, and check what everybody is paid;
                            FILE gets every payslip with its warnings, to compare two versions
  ./dev bench [NAME]        run the benchmarks, or those that match
  ./dev guide [FILE [NAME]] take the screenshots of the desktop's guide again, or those that match`;

const [command = "help", ...args] = process.argv.slice(2);
switch (command) {
  case "start":
    await startEverything();
    break;
  case "reset":
    await resetData();
    break;
  case "check":
    process.exitCode = await runChecks();
    break;
  case "test":
    process.exitCode = await runTests(args);
    break;
  case "tour":
    process.exitCode = await runTour(args[0], args[1]);
    break;
  case "simulate":
    process.exitCode = await runSimulation(args[0], args[1], args[2]);
    break;
  case "guide":
    process.exitCode = await takeGuideShots(args[0], args[1]);
    break;
  case "bench":
    process.exitCode = runBenchmarks(args[0]);
    break;
  default:
    console.log(USAGE);
    process.exitCode = command === "help" ? 0 : 2;
}
