/** Runs xmllint and xsltproc, each within limits and without the server's secrets. */
import { execFile } from "node:child_process";
import { settings } from "../../platform/settings.ts";

const TIMEOUT_MS = 20_000;
const MAX_OUTPUT_BYTES = 32 * 1024 * 1024;
/** A stylesheet may neither reach the network nor write. */
const SAFE_XSLT = ["--nonet", "--nowrite", "--nomkdir"];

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

/** Makes the tool print English messages and use the UK date. */
function environment(): Record<string, string> {
  return { PATH: settings().PATH, LANG: "C.UTF-8", TZ: "Europe/London" };
}

function run(tool: string, args: readonly string[], folder: string): Promise<string> {
  const options = {
    cwd: folder,
    env: environment(),
    timeout: TIMEOUT_MS,
    killSignal: "SIGKILL",
    maxBuffer: MAX_OUTPUT_BYTES,
  } as const;
  return new Promise((resolve, reject) => {
    execFile(tool, args, options, (error, stdout, stderr) => {
      if (!error) resolve(stdout);
      else if (typeof error.code === "number") reject(new ToolRefusal(tool, error.code, stderr));
      else if (error.killed) reject(new Error(`${tool} took too long or wrote too much`));
      else reject(new Error(`${tool} did not run: ${error.code ?? error.signal}`));
    });
  });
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
