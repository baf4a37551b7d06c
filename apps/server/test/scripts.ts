/** Runs the operators' scripts as real processes, against a database that the test reaches through the driver. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { type AddressInfo, connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { text } from "node:stream/consumers";
import { fileURLToPath } from "node:url";
import { mongo } from "mongoose";
import { uriThroughProxy } from "./line.ts";
import { TEST_VALUES } from "./settings.ts";

export interface ScriptRun {
  exitCode: number | null;
  stdout: string;
  stderr: string;
}

export interface RunOptions {
  env?: Readonly<Record<string, string>>;
  /** Runs after the script's reads, while its `nth` write (the first by default) is held back. */
  beforeWrite?: (script: ChildProcess) => unknown;
  nth?: number;
}

export interface ScriptDatabase {
  uri: string;
  db: mongo.Db;
  /** `command` is the script's name and its arguments, separated by spaces. */
  run(command: string, options?: RunOptions): Promise<ScriptRun>;
  /** Every record and index, to compare before and after. */
  dump(): Promise<unknown>;
  close(): Promise<void>;
}

/** In BSON, a command's name is a string field (type 2) whose key ends with NUL. */
const WRITE_COMMANDS = ["\u0002update\0", "\u0002findAndModify\0"];

/** A proxy to the database that awaits `onWrite` before it passes a write on. */
async function startProxy(target: URL, onWrite: () => Promise<unknown>) {
  const server = createServer((client) => {
    const upstream = connect(Number(target.port), target.hostname);
    for (const socket of [client, upstream]) socket.on("error", () => {});
    client.on("close", () => upstream.destroy());
    upstream.pipe(client);
    let passed: Promise<unknown> = Promise.resolve();
    client.on("data", (chunk) => {
      const isWrite = WRITE_COMMANDS.some((name) => chunk.includes(name));
      passed = passed.then(() => isWrite && onWrite()).then(() => upstream.write(chunk));
    });
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;
  return { port, close: () => server.close() };
}

async function runScript(uri: string, command: string, options: RunOptions): Promise<ScriptRun> {
  const { env, beforeWrite, nth = 1 } = options;
  let writes = 0;
  const proxy = await startProxy(new URL(uri), async () => {
    writes += 1;
    if (writes === nth) await beforeWrite?.(child);
  });
  const [name, ...args] = command.split(" ");
  const child = spawn(fileURLToPath(new URL(`../../../scripts/${name}`, import.meta.url)), args, {
    cwd: tmpdir(),
    env: {
      ...TEST_VALUES,
      PATH: process.env["PATH"],
      MONGODB_URI: uriThroughProxy(uri, proxy.port),
      ...env,
    },
  });
  const [stdout, stderr] = await Promise.all([
    text(child.stdout),
    text(child.stderr),
    once(child, "exit"),
  ]);
  proxy.close();
  return { exitCode: child.exitCode, stdout, stderr };
}

export async function openScriptDatabase(uri: string): Promise<ScriptDatabase> {
  const client = await new mongo.MongoClient(uri).connect();
  const db = client.db();
  return {
    uri,
    db,
    run: (command, options = {}) => runScript(uri, command, options),
    async dump() {
      const collections = await db.collections();
      const contents = collections.map(async (collection) => {
        const records = await collection.find().sort({ _id: 1 }).toArray();
        return [
          collection.collectionName,
          { records, indexes: await collection.indexes() },
        ] as const;
      });
      return Object.fromEntries(await Promise.all(contents));
    },
    close: () => client.close(),
  };
}

/** The JSON of a script's `RESULT` line, which must be its last line. */
export function resultOf({ stdout }: ScriptRun): unknown {
  return JSON.parse(/^RESULT (.*)\n$(?!.)/msu.exec(stdout)?.[1] ?? "null");
}
