import { now } from "../clock.ts";
import { DatabaseError } from "../errors.ts";
import { MAX_DOCUMENT_BYTES } from "../values/codec.ts";
import type { Document } from "../values/value.ts";
import type { Command } from "./command.ts";

export const MAX_MESSAGE_BYTES = 48_000_000;

/**
 * The handshake: a client's first command on each connection, repeated every few seconds as a heartbeat. The
 * client metadata and capabilities in it are ignored.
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

/** Reports the version that matches the wire protocol version announced in the handshake. */
const buildInfo: Command = {
  fields: [],
  rights: () => [],
  run: () => ({
    version: "6.0.0",
    versionArray: [6, 0, 0, 0],
    maxBsonObjectSize: MAX_DOCUMENT_BYTES,
  }),
};

/** A no-op: the server keeps no session state. */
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
