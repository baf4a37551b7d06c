import { now } from "../clock.ts";
import { DatabaseError } from "../errors.ts";
import { MAX_DOCUMENT_BYTES } from "../values/codec.ts";
import type { Document } from "../values/value.ts";
import type { Command } from "./command.ts";

export const MAX_MESSAGE_BYTES = 48_000_000;

/**
 * A client's first question on each connection, asked again every few seconds as a heartbeat. The
 * client introduces itself and says what it could do: none of that needs an answer.
 */
const greeting = (primaryField: string): Command => ({
  fields: "any",
  rights: () => [],
  run: (): Document => ({
    helloOk: true,
    [primaryField]: true,
    maxBsonObjectSize: MAX_DOCUMENT_BYTES,
    maxMessageSizeBytes: MAX_MESSAGE_BYTES,
    maxWriteBatchSize: 100_000,
    localTime: new Date(now()),
    logicalSessionTimeoutMinutes: 30,
    minWireVersion: 0,
    maxWireVersion: 17, // that of version 6.0
    readOnly: false,
  }),
});

const ping: Command = { fields: [], rights: () => [], run: () => ({}) };

/** The version is that of the wire protocol which the greeting announces. */
const buildInfo: Command = {
  fields: [],
  rights: () => [],
  run: () => ({
    version: "6.0.0",
    versionArray: [6, 0, 0, 0],
    maxBsonObjectSize: MAX_DOCUMENT_BYTES,
  }),
};

/** Sessions only number a client's commands here, so there is nothing to end. */
const endSessions: Command = { fields: [], rights: () => [], run: () => ({}) };

const configureFailPoint: Command = {
  fields: ["mode", "data"],
  rights: ({ database }) => [{ action: "configureFailPoint", database, collection: "" }],
  run({ request: { database, body }, failPoint }) {
    if (database !== "admin") {
      throw new DatabaseError(
        "Unauthorized",
        "configureFailPoint may only be run against the admin database.",
      );
    }
    failPoint.configure(body);
    return {};
  },
};

export const connectionCommands = {
  hello: greeting("isWritablePrimary"),
  ismaster: greeting("ismaster"),
  isMaster: greeting("ismaster"),
  ping,
  buildInfo,
  endSessions,
  configureFailPoint,
};
