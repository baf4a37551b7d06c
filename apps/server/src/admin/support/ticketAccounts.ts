/** The customer accounts behind tickets. */
import type { Types } from "mongoose";
import { type User, Users } from "../../records/accounts/users.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { fullName } from "../companies/accountParts.ts";

/**
 * Applies to each of the two queries, so a search yields at most 400 ids. Matches beyond that are
 * left out without notice.
 */
const MAX_MATCHES = 200;
const NAME_FIELDS = ["agentName", "companyName", "email", "firstName", "lastName"];

/**
 * An agent goes by its agent name first, any other type by its company name. `||` also passes over
 * empty strings, so a blank name falls through to the next choice.
 */
function accountName(user: User | undefined, selfCompanyName: string | undefined): string | null {
  if (!user) return selfCompanyName || null;
  const { type, agentName, companyName, email } = user;
  const ownName = type === "agent" ? agentName || companyName : companyName || agentName;
  return ownName || selfCompanyName || fullName(user) || email || null;
}

/** Reads these accounts with two queries, and gives a look-up by id. */
export async function accountsOf(ids: Types.ObjectId[]) {
  const [userRows, companyRows] = await Promise.all([
    Users.find({ _id: { $in: ids } })
      .select([...NAME_FIELDS, "type", "status", "phone", "companyTelephone"])
      .lean<(User & { phone?: string })[]>(),
    Companies.find({ agentId: { $in: ids }, owner: true })
      .select("agentId companyName")
      .lean(),
  ]);
  // Keyed by text, because a Map compares ObjectIds by identity and two equal ids would not match.
  const users = new Map(userRows.map((user) => [String(user._id), user]));
  const companies = new Map(companyRows.map((company) => [String(company.agentId), company]));
  // An id with neither a user nor a company gives a null name instead of failing.
  return (id: Types.ObjectId) => {
    const [user, company] = [users.get(String(id)), companies.get(String(id))];
    return { user, company, name: accountName(user, company?.companyName) };
  };
}

export async function accountIdsMatching(pattern: { $regex: string }): Promise<Types.ObjectId[]> {
  const [users, companies] = await Promise.all([
    Users.find({
      type: { $in: ["agent", "employer"] },
      $or: NAME_FIELDS.map((field) => ({ [field]: pattern })),
    })
      .select("_id")
      .limit(MAX_MATCHES)
      .lean(),
    Companies.find({ owner: true, companyName: pattern })
      .select("agentId")
      .limit(MAX_MATCHES)
      .lean(),
  ]);
  // An account found by both queries appears twice. Companies without an `agentId` are dropped.
  return [...users.map(({ _id }) => _id), ...companies.flatMap(({ agentId }) => agentId ?? [])];
}
