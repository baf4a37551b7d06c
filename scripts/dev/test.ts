/** `./dev check` and `./dev test`: both end in one line that says what passed and what failed. */
import { spawn } from "node:child_process";
import { existsSync, readdirSync, rmSync, statSync } from "node:fs";
import { fillCompileCache } from "./compileCache.ts";
import { takeFailures } from "./failures.ts";
import { DATA } from "./services.ts";

interface Check {
  name: string;
  command: readonly string[];
  env?: Readonly<Record<string, string>>;
}

interface Result {
  name: string;
  passed: boolean;
  seconds: number;
}

/** Checks two projects at a time, each with one checker (`tsconfig.base.json`). The compiler's defaults need 8 GB. */
const TSC = ["tsc", "-b", "--builders", "2"];

const QUICK_CHECKS: readonly Check[] = [
  { name: "format", command: ["oxfmt", "--check"] },
  { name: "lint", command: ["oxlint"] },
  { name: "types", command: TSC },
  { name: "server build", command: [...TSC, "apps/server/tsconfig.build.json"] },
];

const REPORTERS = ["--reporter=default", "--reporter=./scripts/dev/failures.ts"];

/** With `live`, the output is shown as it comes; otherwise only if the check fails. */
async function run({ name, command, env }: Check, live: boolean): Promise<Result> {
  const started = performance.now();
  const [program = "", ...args] = command;
  const child = spawn(`node_modules/.bin/${program}`, args, {
    stdio: live ? "inherit" : ["ignore", "pipe", "pipe"],
    env: { ...process.env, ...env },
  });
  const output: Buffer[] = [];
  child.stdout?.on("data", (chunk: Buffer) => output.push(chunk));
  child.stderr?.on("data", (chunk: Buffer) => output.push(chunk));
  const exitCode = await new Promise<number | null>((resolve, reject) => {
    child.once("error", reject);
    child.once("close", resolve);
  });
  const passed = exitCode === 0;
  if (!passed) process.stderr.write(Buffer.concat(output));
  const seconds = (performance.now() - started) / 1000;
  if (!live) console.log(`${passed ? "passed" : "FAILED"}  ${name} (${seconds.toFixed(1)} s)`);
  return { name, passed, seconds };
}

function closingLine(results: readonly Result[]): string {
  const named = (passed: boolean): string =>
    results
      .filter((result) => result.passed === passed)
      .map((result) => result.name)
      .join(", ");
  const seconds = results.reduce((sum, result) => sum + result.seconds, 0);
  const failed = named(false);
  return failed
    ? `FAILED: ${failed}. Passed: ${named(true) || "nothing"}.`
    : `Everything passed: ${named(true)} (${seconds.toFixed(0)} s of work).`;
}

function summarise(results: readonly Result[]): number {
  console.log(closingLine(results));
  return results.every((result) => result.passed) ? 0 : 1;
}

const runQuickChecks = () => Promise.all(QUICK_CHECKS.map((check) => run(check, false)));

/** Returns the exit code. */
export const runChecks = async () => summarise(await runQuickChecks());

/** Returns the exit code. `--long` makes the randomised tests run longer. */
export async function runTests(args: readonly string[]): Promise<number> {
  const patterns = args.filter((arg) => arg !== "--long");
  const tests: Check = {
    name: "tests",
    command: ["vitest", "run", ...REPORTERS, ...patterns],
    ...(args.includes("--long") && { env: { QUORVEX_LONG_TESTS: "1" } }),
  };
  // A full run doesn't trust demonstration data that an earlier version of the server wrote.
  const isFull = patterns.length === 0;
  if (isFull) rmSync(`${DATA}/test`, { recursive: true, force: true });
  const cacheFilled = fillCompileCache({ refresh: isFull });
  const quick = isFull ? await runQuickChecks() : [];
  await cacheFilled;
  const results = [...quick, await run(tests, true)];
  // CI shows only the end of the output, so the failures are repeated there.
  for (const { file = "", summary } of takeFailures()) console.log(`FAILED  ${file} > ${summary}`);
  return summarise(results);
}

const tourFilesOf = (app: string): string[] =>
  (existsSync(`apps/${app}/test`) ? readdirSync(`apps/${app}/test`) : [])
    .filter((file) => /^tour\d*\.browser\.test\.ts$/u.test(file))
    .map((file) => `apps/${app}/test/${file}`);

/** Returns the exit code. */
export async function runTour(app = "", pattern?: string): Promise<number> {
  if (tourFilesOf(app).length === 0) {
    const apps = readdirSync("apps").filter((name) => tourFilesOf(name).length > 0);
    console.error(`Name the app to tour: ${apps.join(", ")}.`);
    return 2;
  }
  const command = ["vitest", "run", ...tourFilesOf(app), ...(pattern ? ["-t", pattern] : [])];
  const folder = `.screenshots/${app}`;
  const started = Date.now();
  const { passed } = await run({ name: "tour", command }, true);
  const pictures = existsSync(folder) ? readdirSync(folder) : [];
  const wereTaken = pictures.some((name) => statSync(`${folder}/${name}`).mtimeMs >= started);
  console.log(wereTaken ? `The screenshots are in ${folder}.` : "No screenshot was taken.");
  return passed && wereTaken ? 0 : 1;
}

/** Returns the exit code. With a file, every payslip and what the review said of it is written there. */
export async function runSimulation(seed = "", count = "1", file?: string): Promise<number> {
  if (![seed, count].every((text) => /^[1-9]\d{0,8}$/u.test(text))) {
    console.error("Name the first seed, and how many to play: ./dev simulate 100 20 [FILE]");
    return 2;
  }
  const command = ["vitest", "run", "--silent=true", "--reporter=dot", "e2e/simulation"];
  const env = { QUORVEX_SEEDS: `${seed} ${count}`, ...(file && { QUORVEX_PAYSLIPS_FILE: file }) };
  return (await run({ name: "simulation", command, env }, true)).passed ? 0 : 1;
}

/** Returns the exit code. */
export async function takeGuideShots(file?: string, name?: string): Promise<number> {
  const filters = [...(file ? [file] : []), ...(name ? ["-t", name] : [])];
  const command = [
    "vitest",
    "run",
    "--config",
    "apps/desktop/guideShots/vitest.config.ts",
    ...filters,
  ];
  const { passed } = await run({ name: "guide", command }, true);
  return passed ? 0 : 1;
}
