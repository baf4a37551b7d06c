/** The process that starts the XML tools: see `xmlTools.ts`. */
import { type ChildProcess, execFile } from "node:child_process";
import { answerParent } from "../../platform/childProcesses/answerParent.ts";

export interface ToolQuestion {
  tool: string;
  args: readonly string[];
  folder: string;
  /**
   * The tool's whole environment: it inherits nothing from this process.
   */
  environment: Readonly<Record<string, string>>;
  timeoutMs: number;
}

export interface ToolAnswer {
  stdout: string;
  stderr: string;
  /** Why it didn't end with 0: its exit code, or a text if it didn't run to its end. */
  failure?: number | string;
}

const MAX_OUTPUT_BYTES = 32 * 1024 * 1024;

/**
 * The tools that have not ended yet. They are killed when this process exits, since they would
 * otherwise run on without anyone to read their output.
 */
const running = new Set<ChildProcess>();
process.on("exit", () => running.forEach((tool) => tool.kill("SIGKILL")));

/**
 * A failed tool resolves too, so that the caller can tell the cases apart: `xmlTools.ts` turns a
 * numeric `failure` into a `ToolRefusal`, and a text into a plain Error. Only a tool that ended by
 * itself keeps its stdout, because otherwise the output may be cut short.
 */
function run(question: ToolQuestion): Promise<ToolAnswer> {
  const { tool, args, folder, environment, timeoutMs } = question;
  const options = {
    cwd: folder,
    env: environment,
    timeout: timeoutMs,
    killSignal: "SIGKILL",
    maxBuffer: MAX_OUTPUT_BYTES,
  } as const;
  return new Promise((resolve) => {
    const child = execFile(tool, args, options, (error, stdout, stderr) => {
      running.delete(child);
      if (!error) resolve({ stdout, stderr });
      else if (typeof error.code === "number") resolve({ stdout, stderr, failure: error.code });
      else if (error.killed)
        resolve({ stdout: "", stderr, failure: "took too long or wrote too much" });
      else resolve({ stdout: "", stderr, failure: `did not run: ${error.code ?? error.signal}` });
    });
    running.add(child);
  });
}

answerParent(run);
