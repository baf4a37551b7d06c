/** Runs the benchmark file named on the command line, and prints its figures as table rows. */
import { pathToFileURL } from "node:url";
import type { Report } from "@quorvex/server/bench/report";
import { LIMIT_MISSED, tableRow } from "./benchTable.ts";

/** Calls `report("a pay run of 1,000 employees", "2.1 s")` once for each figure, with its limit if it has one. */
export type Benchmark = (report: Report) => unknown;

const file = pathToFileURL(process.argv[2] ?? "").href;
const { default: benchmark } = (await import(file)) as { default: Benchmark };

// The code under measurement logs to the console; only the figures and errors should show.
console.log = console.info = () => {};
let exitCode = 0;
await benchmark((what, figure, limit) => {
  if (limit && !limit.isMet) exitCode = LIMIT_MISSED;
  process.stdout.write(`${tableRow(what, figure, limit)}\n`);
});
process.exit(exitCode);
