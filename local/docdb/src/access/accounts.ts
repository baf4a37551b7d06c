/*
 * Stores users and roles as documents in two admin collections and works out from them what a user
 * may do. Users refer to roles by name, and the references are resolved only when privileges are
 * requested, so a changed role affects the users who already have it. Every write goes through
 * `save` or `remove`, which raise `version`; an `Identity` compares that number with the one it
 * remembers before it relies on its cached privileges. Changes that bypass these two methods would
 * go unnoticed by open connections.
 */
import { badValue, DatabaseError } from "../errors.ts";
import type { Catalog } from "../storage/catalog.ts";
import type { Collection } from "../storage/collection.ts";
import { asDocument, asDocuments, asText } from "../values/fields.ts";
import { type Document, isDocument, type Value } from "../values/value.ts";
import { type Credentials, credentialsFor, credentialsFrom } from "./scram.ts";

const readActions = ["find", "listCollections", "listIndexes"];
const writeActions = [
  "insert",
  "update",
  "remove",
  "createCollection",
  "dropCollection",
  "createIndex",
  "dropIndex",
];
const ownerActions = [
  "collMod",
  "dropDatabase",
  "createUser",
  "dropUser",
  "viewUser",
  "createRole",
  "dropRole",
];
/**
 * Also the list of names that `checkPrivilege` accepts: an action missing here can't be granted by
 * a stored role.
 */
const allActions = [...readActions, ...writeActions, ...ownerActions, "configureFailPoint"];

/** `root` applies to every database, the other roles only to the database they are granted in. */
const builtInRoles = new Map([
  ["read", readActions],
  ["readWrite", [...readActions, ...writeActions]],
  ["dbOwner", [...readActions, ...writeActions, ...ownerActions]],
  ["root", allActions],
]);

/** Permission for some actions on one collection, on all collections of a database, or on all databases. */
export interface Privilege {
  /**
   * Undefined means every database.
   */
  database: string | undefined;
  /**
   * Undefined means every collection except those whose names start with "system.", which a
   * privilege has to name explicitly.
   */
  collection: string | undefined;
  actions: readonly string[];
}

/** Users and roles belong to a database. */
export interface AccountName {
  database: string;
  name: string;
}

/**
 * Because of the "system." prefix, privileges on all collections don't cover these two, not even
 * those of `root`.
 */
const USERS = "admin.system.users";
const ROLES = "admin.system.roles";

/** The server's users and roles, stored as ordinary documents. */
export class Accounts {
  /** Incremented on each change, so that connections know when to reload their cached privileges. */
  version = 1;
  private readonly catalog: Catalog;

  constructor(catalog: Catalog) {
    this.catalog = catalog;
  }

  get hasUsers(): boolean {
    // The collection may be missing before the first user is saved, or empty after the last is
    // dropped; both count as having no users.
    return (this.catalog.collection(USERS)?.size ?? 0) > 0;
  }

  credentialsOf(name: AccountName): Credentials | undefined {
    // An unknown user gives undefined, not an error, so that `SignIn` can still send a challenge
    // and fail only at the proof.
    const user = this.find(USERS, name);
    return user && credentialsFrom(asDocument("credentials", user["credentials"]));
  }

  privilegesOf(name: AccountName): Privilege[] {
    // A dropped user has no roles and therefore no privileges, which is what cuts off connections
    // still signed in under that name.
    const roles = asDocuments("roles", this.find(USERS, name)?.["roles"] ?? []);
    return roles.flatMap((role) => this.privilegesOfRole(roleName(role, name.database)));
  }

  /** The users of a database, without their credentials. */
  users(database: string): Document[] {
    const users = [...(this.catalog.collection(USERS)?.byId.all ?? [])];
    // Fields are picked by name, so whatever isn't listed here stays out of the answer.
    return users
      .map(({ content: { _id, user, db, roles } }): Document => ({ _id, user, db, roles }))
      .filter(({ db }) => db === database);
  }

  createUser(name: AccountName, settings: Document): void {
    if (this.find(USERS, name)) {
      throw new DatabaseError(51003, `User "${name.name}@${name.database}" already exists`);
    }
    // With nothing to fall back on, missing `roles` are refused by `asRoles`.
    this.saveUser(name, settings, {});
  }

  /** Fields missing from `settings` are left unchanged. */
  updateUser(name: AccountName, settings: Document): void {
    this.saveUser(name, settings, this.userFor(name));
  }

  dropUser(name: AccountName): void {
    // Called only for its error: `remove` silently accepts a name that doesn't exist.
    this.userFor(name);
    this.remove(USERS, name);
  }

  dropAllUsers(database: string): number {
    // `users` builds a new array, so dropping users doesn't disturb the loop.
    const users = this.users(database);
    for (const { user } of users) this.dropUser({ database, name: asText("user", user) });
    return users.length;
  }

  createRole(name: AccountName, settings: Document): void {
    // Built-in names are reserved in every database, because `privilegesOfRole` looks there first
    // and would never reach a stored role of that name.
    if (builtInRoles.has(name.name) || this.find(ROLES, name)) {
      throw new DatabaseError(51002, `Role "${name.name}@${name.database}" already exists`);
    }
    this.saveRole(name, settings);
  }

  updateRole(name: AccountName, settings: Document): void {
    // Given settings override stored ones: `{privileges: [...]}` alone keeps the old `roles`. The
    // other stored fields are ignored by `saveRole`.
    this.saveRole(name, { ...this.roleFor(name), ...settings });
  }

  dropRole(name: AccountName): void {
    this.roleFor(name);
    this.remove(ROLES, name);
  }

  dropAllRoles(database: string): number {
    const all = [...(this.catalog.collection(ROLES)?.byId.all ?? [])];
    const roles = all.filter(({ content }) => content["db"] === database);
    for (const { content } of roles)
      this.dropRole({ database, name: asText("role", content["role"]) });
    return roles.length;
  }

  private userFor(name: AccountName): Document {
    const user = this.find(USERS, name);
    if (user) return user;
    throw new DatabaseError("UserNotFound", `User '${name.name}@${name.database}' not found`);
  }

  private roleFor(name: AccountName): Document {
    const role = this.find(ROLES, name);
    if (role) return role;
    throw new DatabaseError("RoleNotFound", `Role '${name.name}@${name.database}' not found`);
  }

  private saveUser(name: AccountName, settings: Document, old: Document): void {
    // Old roles are in the stored form `{role, db}`, which `roleName` reads just like those from a
    // request.
    const { pwd: password, roles = old["roles"] } = settings;
    const references = asRoles(roles).map((role) => roleName(role, name.database));
    // Custom roles have to exist before a user can refer to them. This runs before `save`, so a
    // bad reference changes nothing.
    for (const role of references) if (!builtInRoles.has(role.name)) this.roleFor(role);
    // The whole document is replaced, so unchanged credentials have to be carried over; a new
    // password gets new credentials with a new salt.
    this.save(USERS, name, {
      user: name.name,
      credentials:
        password === undefined && "credentials" in old
          ? old["credentials"]
          : { ...credentialsFor(asText("pwd", password)) },
      roles: references.map((role) => ({ role: role.name, db: role.database })),
    });
  }

  private saveRole(name: AccountName, settings: Document): void {
    const { privileges, roles = [] } = settings;
    if (!Array.isArray(roles) || roles.length > 0) {
      throw new DatabaseError("NotImplemented", "roles that inherit from others are not supported");
    }
    // Used only to validate; the privileges are stored as given and parsed again in
    // `privilegesOfRole`.
    for (const privilege of asDocuments("privileges", privileges)) checkPrivilege(privilege);
    this.save(ROLES, name, { role: name.name, privileges, roles });
  }

  private privilegesOfRole(name: AccountName): Privilege[] {
    const actions = builtInRoles.get(name.name);
    if (actions) {
      // `root` ignores the database it was granted in, whereas `read` granted in "shop" covers
      // only "shop".
      const database = name.name === "root" ? undefined : name.database;
      return [{ database, collection: undefined, actions }];
    }
    // Dropping a role leaves the references to it in users' documents; they then contribute no
    // privileges.
    const privileges = asDocuments("privileges", this.find(ROLES, name)?.["privileges"] ?? []);
    return privileges.map(checkPrivilege);
  }

  private find(collection: string, name: AccountName): Document | undefined {
    return this.catalog.collection(collection)?.withId(idOf(name))?.content;
  }

  private save(collectionName: string, name: AccountName, content: Document): void {
    const collection: Collection = this.catalog.collectionFor(collectionName);
    const document = { _id: idOf(name), db: name.database, ...content };
    const stored = collection.withId(document._id);
    if (stored) collection.replace(stored, document);
    else collection.insert(document);
    // Identities start at 0 and this counter at 1, so an identity's first check loads privileges
    // as well.
    this.version++;
  }

  private remove(collectionName: string, name: AccountName): void {
    const collection = this.catalog.collectionFor(collectionName);
    const stored = collection.withId(idOf(name));
    if (stored) collection.remove(stored);
    this.version++;
  }
}

function idOf({ database, name }: AccountName): string {
  // User "ann" of "shop" becomes "shop.ann", distinct from "test.ann".
  return `${database}.${name}`;
}

function asRoles(roles: Value): Value[] {
  if (Array.isArray(roles)) return roles;
  throw badValue('"roles" has to be an array');
}

/** A role is given as `{role, db}`, or as a plain name if it is in the same database. */
function roleName(role: Value, database: string): AccountName {
  // In database "shop", "read" refers to the role in "shop", while `{role: "root", db: "admin"}`
  // keeps "admin".
  if (!isDocument(role)) return { name: asText("role", role), database };
  return { name: asText("role", role["role"]), database: asText("db", role["db"]) };
}

/**
 * Both validates and converts: an empty database or collection name becomes undefined, the
 * wildcard that `covers` understands.
 */
function checkPrivilege(privilege: Document): Privilege {
  const resource = asDocument("resource", privilege["resource"]);
  const actions = privilege["actions"];
  const names = Array.isArray(actions) ? actions.map((action) => asText("actions", action)) : [];
  const unknown = names.find((action) => !allActions.includes(action));
  if (unknown !== undefined) throw badValue(`Unrecognized action privilege string: ${unknown}`);
  return {
    database: asText("db", resource["db"]) || undefined,
    collection: asText("collection", resource["collection"]) || undefined,
    actions: names,
  };
}
