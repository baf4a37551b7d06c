/*
 * Turns account and sign-in commands into calls on `Accounts` and on the connection's `Identity`.
 * Signing in takes two commands on the same connection: `saslStart` leaves a `SignIn` on the
 * identity, and `saslContinue` takes it off, checks the proof and marks the connection as signed
 * in. The account commands act on the database they are sent to and leave validation and storage
 * to `Accounts`. Sign-in itself requires no rights, since the client has no identity yet.
 */
import { Binary } from "bson";
import type { AccountName } from "../access/accounts.ts";
import { SignIn } from "../access/scram.ts";
import { DatabaseError } from "../errors.ts";
import { bytesOf } from "../values/compare.ts";
import { asText } from "../values/fields.ts";
import type { Document, Value } from "../values/value.ts";
import { type Command, needsOnDatabase } from "./command.ts";
import type { Request } from "./request.ts";

/** The account name is the value of the command field: `{createUser: "ann", …}`. */
function accountName({ command, database, body }: Request): AccountName {
  return { database, name: asText(command, body[command]) };
}

function messageFrom(payload: Value): string {
  // SCRAM messages are text inside BSON binary. A payload of another type yields no usable
  // message, so the sign-in fails.
  return payload instanceof Binary ? Buffer.from(bytesOf(payload)).toString("utf8") : "";
}

function signInAnswer(message: string, done: boolean): Document {
  // A constant id is enough, because an identity holds only one exchange at a time.
  return { conversationId: 1, done, payload: new Binary(Buffer.from(message)) };
}

const saslStart: Command = {
  fields: ["mechanism", "payload", "autoAuthorize", "options"],
  rights: () => [],
  run({ request: { database, body }, accounts, identity }) {
    if (body["mechanism"] !== "SCRAM-SHA-256") {
      throw new DatabaseError("MechanismUnavailable", "the only way to sign in is SCRAM-SHA-256");
    }
    // Replaces an unfinished exchange, if there is one.
    identity.signIn = new SignIn(messageFrom(body["payload"]), (name) =>
      accounts.credentialsOf({ database, name }),
    );
    return signInAnswer(identity.signIn.challenge, false);
  },
};

const saslContinue: Command = {
  fields: ["conversationId", "payload"],
  rights: () => [],
  run({ request: { database, body }, identity }) {
    const { signIn } = identity;
    if (!signIn) throw new DatabaseError("ProtocolError", "No SASL session state found");
    // Cleared before the proof is checked, so each challenge gets one attempt; after a failure the
    // client has to begin again with `saslStart`.
    identity.signIn = undefined;
    // Throws on a wrong proof, so the connection isn't marked as signed in.
    const proof = signIn.finish(messageFrom(body["payload"]));
    identity.signedInAs({ database, name: signIn.userName });
    return signInAnswer(proof, true);
  },
};

const createUser: Command = {
  fields: ["pwd", "roles"],
  rights: needsOnDatabase("createUser"),
  run({ request, accounts }) {
    accounts.createUser(accountName(request), settingsFrom(request, ["pwd", "roles"]));
    return {};
  },
};

/**
 * There is no separate action for changing a user: whoever may create users may also update them.
 */
const updateUser: Command = {
  fields: ["pwd", "roles"],
  rights: needsOnDatabase("createUser"),
  run({ request, accounts }) {
    accounts.updateUser(accountName(request), settingsFrom(request, ["pwd", "roles"]));
    return {};
  },
};

const dropUser: Command = {
  fields: [],
  rights: needsOnDatabase("dropUser"),
  run({ request, accounts }) {
    accounts.dropUser(accountName(request));
    return {};
  },
};

const dropAllUsersFromDatabase: Command = {
  fields: [],
  rights: needsOnDatabase("dropUser"),
  // `n` is the number of users dropped; 0 is a normal result.
  run: ({ request, accounts }) => ({ n: accounts.dropAllUsers(request.database) }),
};

/** Returns one user of the database by name, or all users for `{usersInfo: 1}`. */
const usersInfo: Command = {
  fields: [],
  rights: needsOnDatabase("viewUser"),
  run({ request: { database, body }, accounts }) {
    const wanted = body["usersInfo"];
    const users = accounts.users(database);
    // An unknown name gives an empty list, not an error.
    return { users: wanted === 1 ? users : users.filter(({ user }) => user === wanted) };
  },
};

const createRole: Command = {
  fields: ["privileges", "roles"],
  rights: needsOnDatabase("createRole"),
  run({ request, accounts }) {
    accounts.createRole(accountName(request), settingsFrom(request, ["privileges", "roles"]));
    return {};
  },
};

const updateRole: Command = {
  fields: ["privileges", "roles"],
  rights: needsOnDatabase("createRole"),
  run({ request, accounts }) {
    // A field absent from the request has to stay absent here, so that the stored value is kept.
    accounts.updateRole(accountName(request), settingsFrom(request, ["privileges", "roles"]));
    return {};
  },
};

const dropRole: Command = {
  fields: [],
  rights: needsOnDatabase("dropRole"),
  run({ request, accounts }) {
    accounts.dropRole(accountName(request));
    return {};
  },
};

const dropAllRolesFromDatabase: Command = {
  fields: [],
  rights: needsOnDatabase("dropRole"),
  run: ({ request, accounts }) => ({ n: accounts.dropAllRoles(request.database) }),
};

/** Picks those of the named fields that are present in the request body. */
function settingsFrom({ body }: Request, names: string[]): Document {
  // Tests presence, not value: `{updateUser: "ann", pwd: "new"}` gives `{pwd: "new"}` without a
  // `roles` key, so Ann's roles stay as they are.
  return Object.fromEntries(names.filter((name) => name in body).map((name) => [name, body[name]]));
}

/**
 * The keys are the command names as clients send them.
 */
export const accountCommands = {
  saslStart,
  saslContinue,
  createUser,
  updateUser,
  dropUser,
  dropAllUsersFromDatabase,
  usersInfo,
  createRole,
  updateRole,
  dropRole,
  dropAllRolesFromDatabase,
};
