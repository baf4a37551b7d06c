/** What the operators' scripts share: their environment, their connection, and how they end. */
import { existsSync } from "node:fs";
import { fileURLToPath } from "node:url";
import mongoose, { type mongo } from "mongoose";
import { closeDatabase, DURABLE_WRITES } from "../platform/database/connection.ts";
import { messageOf } from "../platform/log.ts";
import { loadSettings } from "../platform/settings.ts";

export type Args = readonly string[];

export interface Script {
  /** Resolves with the exit code. */
  run(args: Args): Promise<number>;
  /** Prints an unexpected error, and returns the exit code. */
  onError(error: unknown, args: Args): number;
}

/** Ends a script on purpose: the message goes to standard error as it is. */
export class Stop extends Error {
  readonly exitCode: number;

  constructor(message: string, exitCode: number) {
    super(message);
    this.exitCode = exitCode;
  }
}

/** Returns the exit code. The caller lets the process end by itself, so that piped output is complete. */
export async function runScript(script: Script, args: Args): Promise<number> {
  try {
    return await script.run(args);
  } catch (error) {
    if (!(error instanceof Stop)) return script.onError(error, args);
    console.error(error.message);
    return error.exitCode;
  } finally {
    await closeDatabase().catch(() => {});
  }
}

/** An `onError` that prints `prefix` and the error's message. */
export function printError(prefix: string, exitCode: number): Script["onError"] {
  return (error) => {
    console.error(`${prefix} ${messageOf(error)}`);
    return exitCode;
  };
}

/** For scripts that need exactly one of `--dry-run` and `--apply`. Returns true for `--apply`. */
export function requireOneMode(args: Args, usage: string): boolean {
  const apply = args.includes("--apply");
  if (apply === args.includes("--dry-run")) throw new Stop(usage, 2);
  return apply;
}

/** The last line of the scripts whose output other programs read. */
export function printResult(result: object): void {
  console.log(`RESULT ${JSON.stringify(result)}`);
}

const SERVER_ENV_FILE = fileURLToPath(new URL("../../.env", import.meta.url));

/** Variables that are already set win over the file's. */
function loadEnvironment(file: string | null) {
  if (file && existsSync(file)) process.loadEnvFile(file);
  return loadSettings(process.env);
}

/** The ways in which scripts find their database. Each loads the settings, and returns "" if there is none. */
export const databaseUri = {
  fromAnyVariable(): string {
    const { MONGO_URI, MONGODB_URI, DB_URI, MONGO_URL } = loadEnvironment(".env");
    return MONGO_URI || MONGODB_URI || DB_URI || MONGO_URL;
  },
  fromWorkingDirectory: (): string => loadEnvironment(".env").MONGODB_URI,
  fromServerFolder: (): string => loadEnvironment(SERVER_ENV_FILE).MONGODB_URI,
  /** If the database is named on the command line, the file's keys may belong to another one: skip the file. */
  fromServerFolderUnlessSet: (): string =>
    loadEnvironment(process.env["MONGODB_URI"] ? null : SERVER_ENV_FILE).MONGODB_URI,
};

export function requireDatabaseUri(): string {
  const uri = databaseUri.fromAnyVariable();
  if (!uri) throw new Stop("No database URI in the environment.", 2);
  return uri;
}

/**
 * Connects without creating any collection or index. Unlike the servers' connection it has no socket timeout,
 * because an index build or a large delete can take minutes.
 *
 * Scripts use the driver's collections rather than the models: old records don't fit today's schemas, and no
 * default or `updatedAt` may be written by accident.
 */
export async function connect(uri: string): Promise<mongo.Db> {
  if (!uri) throw new Error("MONGODB_URI is not set");
  await mongoose.connect(uri, { ...DURABLE_WRITES, serverSelectionTimeoutMS: 15_000 });
  return mongoose.connection.getClient().db();
}

/**
 * Runs a conditional update and returns how many records it changed: none if a server has changed the record
 * since it was read. In a dry run nothing is written, and the record counts as one that would be changed.
 */
export async function countWritten(
  apply: boolean,
  write: () => Promise<{ modifiedCount: number }>,
): Promise<number> {
  return apply ? (await write()).modifiedCount : 1;
}

export function printMode(apply: boolean, db: mongo.Db): void {
  console.log(`Mode: ${apply ? "APPLY" : "DRY RUN"} — database ${db.databaseName}`);
}
