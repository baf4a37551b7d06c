/**
 * `./dev bench [NAME]`: runs the benchmarks, or those whose name contains NAME, and prints one table.
 * A benchmark is a file `<workspace>/bench/<name>.bench.ts` whose default export is a `Benchmark`.
 */
import { spawnSync } from "node:child_process";
import { existsSync, readdirSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { LIMIT_MISSED, TABLE_HEAD } from "./benchTable.ts";
import { ourProgram } from "./services.ts";

const SUFFIX = ".bench.ts";

function benchmarkFiles(): string[] {
  return ["packages", "apps", "local"]
    .flatMap((group) => readdirSync(group).map((workspace) => join(group, workspace, "bench")))
    .filter((folder) => existsSync(folder))
    .flatMap((folder) => readdirSync(folder).map((file) => join(folder, file)))
    .filter((file) => file.endsWith(SUFFIX));
}

const nameOf = (file: string): string => basename(file, SUFFIX);

/** Each benchmark gets a process of its own, so that it starts with an empty heap and fresh settings. */
function runBenchmark(file: string): number | null {
  console.log(`${basename(dirname(dirname(file)))}: ${nameOf(file)}`);
  const [program = "", ...args] = ourProgram("scripts/dev/runBenchmark.ts");
  // As in production, no measured request waits until its routes are loaded.
  const env = { ...process.env, ROUTES_ON_DEMAND: "" };
  return spawnSync(program, [...args, file], { stdio: "inherit", env }).status;
}

/** Returns the exit code. */
export function runBenchmarks(name = ""): number {
  const all = benchmarkFiles();
  const chosen = all.filter((file) => nameOf(file).includes(name));
  if (chosen.length === 0) {
    console.error(`No benchmark matches "${name}". There are: ${all.map(nameOf).join(", ")}.`);
    return 2;
  }
  const startedAt = performance.now();
  const [missed, failed]: [string[], string[]] = [[], []];
  console.log(TABLE_HEAD);
  for (const file of chosen) {
    const exitCode = runBenchmark(file);
    if (exitCode !== 0) (exitCode === LIMIT_MISSED ? missed : failed).push(nameOf(file));
  }
  const minutes = ((performance.now() - startedAt) / 60_000).toFixed(1);
  console.log(`\n${chosen.length - failed.length} of ${chosen.length} ran, in ${minutes} minutes.`);
  if (missed.length > 0) {
    console.log(`Over a limit: ${missed.join(", ")}. Other work on the machine can cause that.`);
  }
  if (failed.length > 0) console.error(`FAILED: ${failed.join(", ")}`);
  return missed.length + failed.length > 0 ? 1 : 0;
}
