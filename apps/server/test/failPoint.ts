/** Faults that the database itself causes. It has one fail point for all connections. */
import mongoose from "mongoose";
import { TestRunner } from "vitest";

/** What happens to the commands: they fail, lose their connection, or wait. */
export type Fault =
  | { errorCode: number }
  | { closeConnection: true }
  | { blockConnection: true; blockTimeMS: number };

const COMMAND_NOT_FOUND = 59;
export const DUPLICATE_KEY = 11_000;
/** The database refuses to make a duplicate-key error without these. */
const DUPLICATE_KEY_DETAILS = { keyPattern: { _id: 1 }, keyValue: { _id: 1 } };

/** Skips the test if the server has no fail points. MongoDB has them only with `enableTestCommands=1`. */
async function configure(mode: object | string, data: object): Promise<void> {
  const admin = mongoose.connection.getClient().db("admin");
  try {
    await admin.command({ configureFailPoint: "failCommand", mode, data });
  } catch (error) {
    if ((error as mongoose.mongo.MongoServerError).code === COMMAND_NOT_FOUND)
      TestRunner.getCurrentTest()?.context.skip("the database has no fail points");
    throw error;
  }
}

/** How many commands fail, and on which collection if not on all. */
interface Scope {
  times?: number;
  model?: { collection: { name: string } };
}

/** These commands fail until `endFaults`, or as many `times` as given. */
export async function causeFault(
  failCommands: readonly string[],
  fault: Fault,
  { times, model }: Scope = {},
): Promise<void> {
  await configure(times ? { times } : "alwaysOn", {
    failCommands,
    ...(model && { namespace: `${mongoose.connection.name}.${model.collection.name}` }),
    ...("errorCode" in fault &&
      fault.errorCode === DUPLICATE_KEY && { errorExtraInfo: DUPLICATE_KEY_DETAILS }),
    ...fault,
  });
}

/** The next such command on the collection fails. */
export function failNext(
  model: { collection: { name: string } },
  command: string,
  fault: Fault,
  times = 1,
): Promise<void> {
  return causeFault([command], fault, { times, model });
}

/** MongoDB answers only when every command that the fault delays has ended. */
export function endFaults(): Promise<void> {
  return configure("off", {});
}
