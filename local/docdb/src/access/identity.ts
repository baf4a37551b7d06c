import type { AccountName, Accounts, Privilege } from "./accounts.ts";
import type { SignIn } from "./scram.ts";

/** What a command wants to do, and with which collection; an empty name means the whole database. */
export interface Right {
  action: string;
  database: string;
  collection: string;
}

export interface AccessRules {
  /** Whether all must sign in. Otherwise only those who do are held to their roles. */
  mustSignIn: boolean;
  /** Whether the client is on this machine. */
  isLocal: boolean;
}

/** Who a connection speaks for, and what it may do. */
export class Identity {
  user: AccountName | undefined;
  /** A sign-in that has begun. */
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

  /** The user in one word, empty for nobody. */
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

  /** Or nobody ever could, on a server that asks all to sign in. */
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
