import type { AccountName, Accounts, Privilege } from "./accounts.ts";
import type { SignIn } from "./scram.ts";

/** An action that a command needs on a collection. An empty collection name means the whole database. */
export interface Right {
  action: string;
  database: string;
  collection: string;
}

export interface AccessRules {
  /** Whether authentication is required. If not, roles are enforced only for clients that authenticate. */
  mustSignIn: boolean;
  /** Whether the client is on this machine. */
  isLocal: boolean;
}

/** The authenticated user of a connection, and that user's privileges. */
export class Identity {
  user: AccountName | undefined;
  /** The SCRAM exchange in progress, if any. */
  signIn: SignIn | undefined;
  private readonly accounts: Accounts;
  private readonly rules: AccessRules;
  private privileges: Privilege[] = [];
  private version = 0;

  constructor(accounts: Accounts, rules: AccessRules) {
    this.accounts = accounts;
    this.rules = rules;
  }

  signedInAs(user: AccountName): void {
    this.user = user;
    this.version = 0;
  }

  /** "database.name", or empty if the connection isn't authenticated. */
  get userId(): string {
    return this.user ? `${this.user.database}.${this.user.name}` : "";
  }

  may(right: Right): boolean {
    if (!this.user) return !this.rules.mustSignIn || this.mayCreateFirstUser(right);
    if (this.version !== this.accounts.version) {
      this.privileges = this.accounts.privilegesOf(this.user);
      this.version = this.accounts.version;
    }
    return this.privileges.some((privilege) => covers(privilege, right));
  }

  /** Without this exception, nobody could create the first user on a server that requires authentication. */
  private mayCreateFirstUser({ action, database }: Right): boolean {
    const isFirst = this.rules.isLocal && !this.accounts.hasUsers;
    return isFirst && action === "createUser" && database === "admin";
  }
}

function covers({ database, collection, actions }: Privilege, right: Right): boolean {
  const coversCollection =
    collection === undefined
      ? !right.collection.startsWith("system.")
      : collection === right.collection;
  return (
    coversCollection &&
    (database === undefined || database === right.database) &&
    actions.includes(right.action)
  );
}
