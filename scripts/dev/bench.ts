/**
 * `./dev bench [NAME]`: runs the benchmarks, or those whose name contains NAME.
 * A benchmark is a file `<workspace>/bench/<name>.bench.ts` whose default export is a `Benchmark`.
 */
import { spawnSync } from "node:child_process";
import { existsSync, readdirSync } from "node:fs";
import { basename, join } from "node:path";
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
function runBenchmark(file: string): boolean {
  console.log(`\n${nameOf(file)}`);
  const [program = "", ...args] = ourProgram("scripts/dev/runBenchmark.ts");
  return spawnSync(program, [...args, file], { stdio: "inherit" }).status === 0;
}

/** Returns the exit code. */
export function runBenchmarks(name = ""): number {
  const all = benchmarkFiles();
  const chosen = all.filter((file) => nameOf(file).includes(name));
  if (chosen.length === 0) {
    console.error(`No benchmark matches "${name}". There are: ${all.map(nameOf).join(", ")}.`);
    return 2;
  }
  const failed = chosen.filter((file) => !runBenchmark(file));
  if (failed.length > 0) console.error(`\nFAILED: ${failed.map(nameOf).join(", ")}`);
  return failed.length > 0 ? 1 : 0;
}
