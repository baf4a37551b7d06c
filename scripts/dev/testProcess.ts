/** Vitest's own pool of processes, but a process that is lost leaves its exit code and signal in the report. */
import { ForksPoolWorker, type PoolOptions, type PoolRunnerInitializer } from "vitest/node";

/** Vitest keeps the name "forks" for its own class. */
const name = "processes";

type WorkerMessage = Parameters<ForksPoolWorker["send"]>[0];

class TestProcess extends ForksPoolWorker {
  override readonly name = name;
  readonly #project: PoolOptions["project"];
  #files: readonly string[] = [];

  constructor(options: PoolOptions) {
    super(options);
    this.#project = options.project;
  }

  override send(message: WorkerMessage): void {
    if (message.type === "run") this.#files = message.context.files.map(({ filepath }) => filepath);
    super.send(message);
  }

  /** Vitest listens for "exit" only while it doesn't expect one. */
  override on(event: string, callback: (value: unknown) => void): void {
    if (event === "exit") super.on(event, this.#reportExit);
    super.on(event, callback);
  }

  override off(event: string, callback: (value: unknown) => void): void {
    if (event === "exit") super.off(event, this.#reportExit);
    super.off(event, callback);
  }

  readonly #reportExit = (code: number | null, signal?: NodeJS.Signals | null): void => {
    const end = signal ? `was ended by ${signal}` : `ended with exit code ${code}`;
    const error = new Error(`The test process ${end} while it ran ${this.#files.join(", ")}`);
    this.#project.vitest.state.catchError(error, "Lost Process");
  };
}

export const testProcesses: PoolRunnerInitializer = {
  name,
  createPoolWorker: (options) => new TestProcess(options),
};
