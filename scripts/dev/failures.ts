/** A Vitest reporter that saves what failed, so that `./dev test` can end with a short list. */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { stripVTControlCharacters } from "node:util";
import type { Reporter, SerializedError, TestModule } from "vitest/node";

export interface Failure {
  /** Absent for an uncaught error, which belongs to no test. */
  file?: string;
  /** The test's name, the error and where it was thrown, on one line. */
  summary: string;
}

const MAX_MESSAGE_LENGTH = 240;

/** One file for each `./dev test`, because several may run at once. */
const fileOf = (pid: number) => `.data/failures-${pid}.json`;

function describe(name: string, { message, stacks = [] }: SerializedError): string {
  const text = stripVTControlCharacters(message).replaceAll(/\s+/gu, " ");
  const line = stacks.find(({ file }) => file.includes(".test."))?.line;
  return `${name}${line ? ` (line ${line})` : ""}: ${text.slice(0, MAX_MESSAGE_LENGTH)}`;
}

function failuresOf(module: TestModule): Failure[] {
  const failed = [
    { name: "setup", errors: module.errors() },
    ...[...module.children.allSuites()].map((suite) => ({
      name: suite.fullName,
      errors: suite.errors(),
    })),
    ...[...module.children.allTests("failed")].map((test) => ({
      name: test.fullName,
      errors: test.result().errors,
    })),
  ];
  return failed.flatMap(({ name, errors }) =>
    errors?.[0] ? [{ file: module.relativeModuleId, summary: describe(name, errors[0]) }] : [],
  );
}

export default class FailureReporter implements Reporter {
  onTestRunEnd(modules: readonly TestModule[], uncaught: readonly SerializedError[]): void {
    const failures: Failure[] = [
      ...modules.flatMap(failuresOf),
      ...uncaught.map((error) => ({ summary: describe("uncaught error", error) })),
    ];
    const file = fileOf(process.ppid);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, JSON.stringify(failures));
  }
}

/** What failed in the Vitest run that this process started last. Empty if Vitest itself crashed. */
export function takeFailures(): Failure[] {
  const file = fileOf(process.pid);
  if (!existsSync(file)) return [];
  const failures = JSON.parse(readFileSync(file, "utf8")) as Failure[];
  rmSync(file);
  return failures;
}
