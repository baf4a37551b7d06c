import type { Json } from "@quorvex/contracts/api/route";
import type { CompanyMove, NewTeamMember, TeamRow } from "@quorvex/contracts/api/team";
import { PASSWORD_MIN_LENGTH } from "@quorvex/rules/accounts/passwordLength";
import { foldText } from "@quorvex/rules/text/search";
import { groupBy } from "../../shared/formats/lists.ts";
import { fullName, type Named } from "../../shared/formats/names.ts";

export type Member = Json<TeamRow>;

export interface Candidate extends Named {
  _id: string;
  email?: string;
}

export interface Credentials {
  email: string;
  generate: boolean;
  password: string;
  confirmPassword: string;
}

export const NO_CREDENTIALS: Credentials = {
  email: "",
  generate: true,
  password: "",
  confirmPassword: "",
};

/** A target's id with this prefix is an employee who isn't a member yet. */
export const NEW_PREFIX = "new:";

export const memberName = ({ employee, email }: Member): string =>
  fullName(employee) || email || "";
export const candidateName = (person: Candidate): string => fullName(person) || person.email || "";

/** The text counts as typed, with blanks at its start: " lee" finds the last name and not "Kathleen". */
export function matchesSearch(member: Member, search: string): boolean {
  const fields = [memberName(member), member.email, member.companies[0]?.companyName];
  const wanted = foldText(search);
  return search.trim() === "" || fields.some((text) => text && foldText(text).includes(wanted));
}

export function eligibleCandidates(
  employees: Candidate[],
  members: Member[],
  ownerEmail = "",
): Candidate[] {
  const linked = new Set(members.map(({ employee }) => employee?._id));
  return employees.filter(
    ({ _id, email }) => !linked.has(_id) && email?.toLowerCase() !== ownerEmail.toLowerCase(),
  );
}

export function passwordProblem({
  generate,
  password,
  confirmPassword,
}: Omit<Credentials, "email">) {
  if (generate) return null;
  if (Array.from(password).length < PASSWORD_MIN_LENGTH) return "tooShort";
  return password === confirmPassword ? null : "mismatch";
}

export function newMember(
  employeeId: string,
  { email, generate, password }: Credentials,
  companyIds: string[],
): NewTeamMember {
  return {
    employeeId,
    email: email.trim(),
    companyIds,
    ...(generate ? { generatePassword: true } : { password }),
  };
}

/** Groups the assigned companies (company id to target id) into moves and new members. */
export function planMoves(
  assignments: Record<string, string>,
  credentialsOf: (employeeId: string) => Credentials,
) {
  const moves: CompanyMove[] = [];
  const creations: NewTeamMember[] = [];
  const problems = { missing: [] as string[], tooShort: [] as string[], mismatch: [] as string[] };
  for (const [target, companyIds] of groupBy(
    Object.keys(assignments),
    (id) => assignments[id] ?? "",
  )) {
    if (!target.startsWith(NEW_PREFIX)) {
      moves.push({ toMemberId: target, companyIds });
      continue;
    }
    const employeeId = target.slice(NEW_PREFIX.length);
    const credentials = credentialsOf(employeeId);
    const isMissing = !credentials.email.trim() || (!credentials.generate && !credentials.password);
    const problem = isMissing ? "missing" : passwordProblem(credentials);
    if (problem) problems[problem].push(employeeId);
    else creations.push(newMember(employeeId, credentials, companyIds));
  }
  return { moves, creations, problems };
}

export function formatCompanyType(type: string | undefined = ""): string {
  const words = type.includes("_") ? type.toLowerCase().split("_").filter(Boolean) : [type];
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join(" ");
}
