/**
 * Looks up desktop users: account owners first, then team members. If both have the same e-mail address, the
 * owner wins.
 */
import { sameText } from "../records/accounts/accountFields.ts";
import { Employees } from "../records/workforce/employees.ts";
import { type TeamMemberRecord, Teams } from "../records/accounts/teams.ts";
import { type UserRecord, Users } from "../records/accounts/users.ts";
import { keyOf } from "./signIn/loginGuard.ts";

export type AccountModel = "Users" | "Teams";
export type Account =
  | { model: "Users"; record: UserRecord }
  | { model: "Teams"; record: TeamMemberRecord };

/** Always queries both collections, so that response time doesn't reveal who has an account. */
export async function accountByAddress(address: string): Promise<Account | null> {
  const key = keyOf(address);
  if (!key) return null;
  const email = sameText(key);
  const [owner, member] = await Promise.all([Users.findOne({ email }), Teams.findOne({ email })]);
  if (owner) return { model: "Users", record: owner };
  return member && { model: "Teams", record: member };
}

export async function accountById(id: unknown): Promise<Account | null> {
  const owner = await Users.findById(id);
  if (owner) return { model: "Users", record: owner };
  const member = await Teams.findById(id);
  return member && { model: "Teams", record: member };
}

/** An address must be unique across owners and members, and no index spans both collections. */
export async function isAddressTaken(address: string): Promise<boolean> {
  const email = sameText(address);
  const [owner, member] = await Promise.all([Users.exists({ email }), Teams.exists({ email })]);
  return owner !== null || member !== null;
}

/** Disabled accounts can't sign in or get links. */
export function isEnabled({ model, record }: Account): boolean {
  return model === "Users"
    ? record.status !== "inactive" && record.status !== "pending"
    : record.status !== "removed" && record.status !== "inactive";
}

interface PersonDetails {
  firstName: string;
  lastName: string;
  title: string;
  gender: string;
}

/** A member's personal details come from the linked employee. Missing ones are empty text. */
export async function memberDetails({ employeeId }: TeamMemberRecord): Promise<PersonDetails> {
  const employee = await Employees.findById(employeeId)
    .select("firstName lastName title gender")
    .lean();
  const { firstName = "", lastName = "", title = "", gender = "" } = employee ?? {};
  return { firstName, lastName, title, gender };
}

export interface AccountIdentity {
  email: string;
  firstName: string;
  lastName: string;
}

export async function identityOf({ model, record }: Account): Promise<AccountIdentity> {
  const { firstName = "", lastName = "" } =
    model === "Users" ? record : await memberDetails(record);
  return { email: record.email ?? "", firstName, lastName };
}

/** The account as the `entity` of an audit entry. */
export function auditEntityOf({ model, record }: Account): {
  type: "User" | "Team";
  id: Account["record"]["_id"];
  name: string | undefined;
} {
  return { type: model === "Users" ? "User" : "Team", id: record._id, name: record.email };
}
