/** Account and company fixtures. Each call creates new records; a test passes only the fields that it needs. */
import { generateToken } from "../src/core/access/signInToken.ts";
import { Companies, type Company, type CompanyRecord } from "../src/records/workforce/companies.ts";
import { type TeamMember, type TeamMemberRecord, Teams } from "../src/records/accounts/teams.ts";
import { type User, type UserRecord, Users } from "../src/records/accounts/users.ts";

/** The password of every account created here. */
export const PASSWORD = "seven blue payslips";

/**
 * Users, team members and companies draw from this one counter, so the numbers of each kind have
 * gaps: if a test makes `Owner 1` first, the company made next is `Company 2 Ltd`.
 */
let made = 0;
function nextNumber(): number {
  made += 1;
  return made;
}

export function makeUser(fields: Partial<User> = {}): Promise<UserRecord> {
  // Taken once, so that the last name and the address carry the same number.
  const number = nextNumber();
  return Users.create({
    type: "agent",
    firstName: "Ada",
    lastName: `Owner ${number}`,
    email: `owner-${number}@example.com`,
    password: PASSWORD,
    ...fields,
  });
}

export function makeTeamMember(
  fields: Partial<TeamMember> & Required<Pick<TeamMember, "agentId">>,
): Promise<TeamMemberRecord> {
  // `fields` is spread last, here and in the other makers, so a test's value replaces the default.
  // A field passed as `undefined` replaces it too.
  return Teams.create({
    email: `member-${nextNumber()}@example.com`,
    password: PASSWORD,
    ...fields,
  });
}

export function makeCompany(
  fields: Partial<Company> & Pick<Company, "agentId">,
): Promise<CompanyRecord> {
  return Companies.create({
    companyName: `Company ${nextNumber()} Ltd`,
    companyType: "private_limited",
    registryType: "agent",
    ...fields,
  });
}

export interface SignedInOwner {
  token: string;
  user: UserRecord;
  /** An agent's client company, or the employer's own. */
  company: CompanyRecord;
}

export interface SignedInMember {
  token: string;
  user: TeamMemberRecord;
  owner: UserRecord;
  /** The one company that is assigned to the member. */
  company: CompanyRecord;
}

async function signedInOwner(fields: Partial<User>): Promise<SignedInOwner> {
  const user = await makeUser(fields);
  // Read from the created record, so it holds for the type that was stored. Only an employer's
  // company is marked as its own.
  const owner = user.type === "employer";
  const company = await makeCompany({ agentId: user._id, owner, registryType: user.type });
  return { token: await generateToken(user), user, company };
}

async function signedInMember(fields: Partial<TeamMember>): Promise<SignedInMember> {
  // An `agentId` must belong to an existing user, otherwise `orFail` rejects before anything is
  // created. Without one, the member gets a new agent.
  const owner = await (fields.agentId ? Users.findById(fields.agentId).orFail() : makeUser());
  const user = await makeTeamMember({ ...fields, agentId: owner._id });
  // Created after the member, because `teamID` is what assigns the company to them.
  const company = await makeCompany({ agentId: owner._id, teamID: user._id });
  return { token: await generateToken(user), user, owner, company };
}

/** Creates an account with a company and a valid token. */
export function signedIn(as: "agent" | "employer", fields?: Partial<User>): Promise<SignedInOwner>;
/**
 * The overloads tie `as` to the fields that are accepted and to the result, so a caller with
 * "team" gets `owner` without a cast.
 */
export function signedIn(as: "team", fields?: Partial<TeamMember>): Promise<SignedInMember>;
export function signedIn(
  as: "agent" | "employer" | "team",
  fields: Partial<User> | Partial<TeamMember> = {},
): Promise<SignedInOwner | SignedInMember> {
  // The casts are needed because the implementation's signature doesn't link `fields` to `as`. For
  // an owner, `type` comes after the spread, so `as` wins over a `type` in `fields`.
  return as === "team"
    ? signedInMember(fields as Partial<TeamMember>)
    : signedInOwner({ ...(fields as Partial<User>), type: as });
}
