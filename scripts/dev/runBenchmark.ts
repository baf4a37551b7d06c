/** Runs the benchmark file named on the command line, and prints its figures as table rows. */
import { pathToFileURL } from "node:url";

/** Calls `report("a pay run of 1,000 employees", "2.1 s")` once for each figure. */
export type Benchmark = (report: (what: string, figure: string) => void) => unknown;

const LABEL_WIDTH = 76;

const file = pathToFileURL(process.argv[2] ?? "").href;
const { default: benchmark } = (await import(file)) as { default: Benchmark };

// The code under measurement logs to the console; only the figures and errors should show.
console.log = console.info = () => {};
await benchmark((what, figure) => {
  process.stdout.write(`  ${what.padEnd(LABEL_WIDTH)}  ${figure}\n`);
});
process.exit(0);
