/**
 * Runs xmllint and xsltproc, each within limits and without the server's secrets. A small process starts them: starting
 * one copies the page table of its parent, which takes a large API a twentieth of a second.
 */
import { ChildFailure, WorkerProcess } from "../../platform/childProcesses/workerProcess.ts";
import { settings } from "../../platform/settings.ts";
import type { ToolAnswer, ToolQuestion } from "./xmlToolProcess.ts";

const TIMEOUT_MS = 20_000;
/** The process ends a tool that is too slow. Only if it doesn't answer is it ended itself. */
const ANSWER_TIMEOUT_MS = TIMEOUT_MS + 10_000;
/** A stylesheet may neither reach the network nor write. */
const SAFE_XSLT = ["--nonet", "--nowrite", "--nomkdir"];

const starter = new WorkerProcess<ToolQuestion, ToolAnswer>("./xmlToolProcess", import.meta.url, {
  heapMb: 256,
});

/** The tool finished and rejected its input. Any other failure is a plain Error. */
export class ToolRefusal extends Error {
  readonly exitCode: number;
  readonly stderr: string;

  constructor(tool: string, exitCode: number, stderr: string) {
    const [reason = ""] = stderr.trim().split("\n");
    super(`${tool} ended with ${exitCode}: ${reason}`);
    this.exitCode = exitCode;
    this.stderr = stderr;
  }
}

/** Large pages of memory. With them, the tools need half the time for a large message. */
const LARGE_PAGES = { GLIBC_TUNABLES: "glibc.malloc.hugetlb=1" };

/** Makes the tool print English messages and use the UK date. */
function environment(): Record<string, string> {
  return { PATH: settings().PATH, LANG: "C.UTF-8", TZ: "Europe/London", ...LARGE_PAGES };
}

/** Asks again if the process ended for another reason: the tools only read their input. */
async function ask(question: ToolQuestion): Promise<ToolAnswer> {
  try {
    return await starter.ask(question, ANSWER_TIMEOUT_MS);
  } catch (error) {
    if (!(error instanceof ChildFailure) || error.reason === "timeout") throw error;
    return starter.ask(question, ANSWER_TIMEOUT_MS);
  }
}

async function run(tool: string, args: readonly string[], folder: string): Promise<string> {
  const question = { tool, args, folder, environment: environment(), timeoutMs: TIMEOUT_MS };
  const { stdout, stderr, failure } = await ask(question);
  if (typeof failure === "number") throw new ToolRefusal(tool, failure, stderr);
  if (failure !== undefined) throw new Error(`${tool} ${failure}`);
  return stdout;
}

/** File paths are absolute or relative to `folder`. */
export async function xmllint(folder: string, file: string, schema?: string): Promise<void> {
  const withSchema = schema === undefined ? [] : ["--schema", schema];
  await run("xmllint", ["--noout", "--nonet", ...withSchema, file], folder);
}

/** Returns the stylesheet's output for the file. */
export function xsltproc(
  folder: string,
  stylesheet: string,
  file: string,
  parameters: Readonly<Record<string, string>> = {},
): Promise<string> {
  const given = Object.entries(parameters).flatMap((each) => ["--stringparam", ...each]);
  return run("xsltproc", [...SAFE_XSLT, ...given, stylesheet, file], folder);
}
