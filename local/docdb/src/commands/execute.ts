/*
 * Takes a request from its command name to its result. The command table is built once on loading,
 * and `execute` then checks each request in a fixed order: known command, no transaction, known
 * fields, sufficient rights. Only then does the command run, inside the profiler, with a context
 * made of the server's parts, the request, the identity and a time check.
 */
import type { Identity } from "../access/identity.ts";
import { now } from "../clock.ts";
import { DatabaseError } from "../errors.ts";
import { asCount, onlyKnown } from "../values/fields.ts";
import type { Document } from "../values/value.ts";
import { accountCommands } from "./accounts.ts";
import type { Command, Server } from "./command.ts";
import type { Request } from "./request.ts";
import { connectionCommands } from "./connection.ts";
import type { Batch } from "./cursors.ts";
import { definitionCommands } from "./definitions.ts";
import { explainCommands } from "./explain.ts";
import { profile } from "./profile.ts";
import { readingCommands } from "./reading.ts";
import { writingCommands } from "./writing.ts";

/**
 * Fields accepted on any command. Sessions have no effect because there are no transactions. Read and write
 * concerns have none because there is one server, and it replies only once a write is in the journal.
 */
const commonFields = [
  "$db",
  "$readPreference",
  "$clusterTime",
  "lsid",
  "comment",
  "maxTimeMS",
  "readConcern",
  "writeConcern",
];

/**
 * Checked apart from the unknown fields, and before them, so that clients get the transaction
 * error. It applies even to commands that accept any field.
 */
const transactionFields = ["txnNumber", "startTransaction", "autocommit"];

/** The commands by name, each with all the fields that it may have. */
const commands = new Map(
  Object.entries<Command>({
    ...connectionCommands,
    ...readingCommands,
    ...writingCommands,
    ...definitionCommands,
    ...explainCommands,
    ...accountCommands,
    profile,
  }).map(([name, command]) => {
    const { fields } = command;
    // The command's own name counts as a field because it is a key of the body, as in `{find:
    // "orders"}`.
    const known = fields === "any" ? undefined : [name, ...commonFields, ...fields];
    return [name, { command, known }];
  }),
);

export function execute(server: Server, identity: Identity, request: Request): Document | Batch {
  const { command: name, body } = request;
  const { command, known } = commands.get(name) ?? {};
  if (!command) throw new DatabaseError("CommandNotFound", `no such command: '${name}'`);
  if (transactionFields.some((field) => field in body)) {
    throw new DatabaseError(
      "IllegalOperation",
      "Transaction numbers are only allowed on a replica set member or mongos",
    );
  }
  if (known) onlyKnown(name, body, known);
  authorise(server, command, identity, request);
  const checkTime = timeCheck(body);
  return server.profiler.run(server.catalog, request, () =>
    command.run({ ...server, request, identity, checkTime }),
  );
}

/**
 * Reports the first right that the identity lacks. A command that asks for no rights passes, even
 * without a user.
 */
function authorise(server: Server, command: Command, identity: Identity, request: Request): void {
  const refused = command.rights(request).find((right) => !identity.may(right));
  if (!refused) return;
  const message = identity.user
    ? `not authorized on ${refused.database} to execute command ${request.command} (${refused.action} on '${refused.collection}')`
    : `command ${request.command} requires authentication`;
  server.onUnauthorized?.(message);
  throw new DatabaseError("Unauthorized", message);
}

/**
 * Nothing interrupts a command: the limit takes effect only where running code calls the returned
 * function. With `maxTimeMS` 50 at time 1000, a call at 1050 still passes and one at 1051 throws.
 * A limit of 0, or none, means unlimited.
 */
function timeCheck({ maxTimeMS }: Document): () => void {
  const limitMs = asCount("maxTimeMS", maxTimeMS ?? 0);
  if (limitMs === 0) return () => {};
  const end = now() + limitMs;
  return () => {
    if (now() <= end) return;
    throw new DatabaseError("MaxTimeMSExpired", "operation exceeded time limit");
  };
}
