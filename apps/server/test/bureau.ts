/** A bureau for tests of the workspace: an owner and two team members, each with one company. */
import { Logs } from "../src/records/core/logs.ts";
import type { CompanyRecord } from "../src/records/workforce/companies.ts";
import type { Answer, Caller } from "./httpCaller.ts";
import { makeEmployee } from "./payRuns.ts";
import { signedIn } from "./people.ts";

export interface Person {
  id: string;
  token: string;
  /** For a team member, the one company assigned to them. */
  company: CompanyRecord;
  call(method: string, path: string, body?: unknown): Promise<Answer>;
}

export function personAt(
  api: { call: Caller },
  { user, token, company }: { user: { id: string }; token: string; company: CompanyRecord },
): Person {
  const call = (method: string, path: string, body?: unknown) =>
    api.call(method, path, { token, body });
  return { id: user.id, token, company, call };
}

/** The owner is "Olive Owner", the members are "Ann Clerk" and "Ben Clerk". */
export async function makeBureau(api: { call: Caller }) {
  const owner = await signedIn("agent", { firstName: "Olive", lastName: "Owner" });
  const member = async (firstName: string) => {
    const employee = await makeEmployee(owner.company, { firstName, lastName: "Clerk" });
    const fields = { agentId: owner.user._id, employeeId: employee._id };
    return personAt(api, await signedIn("team", fields));
  };
  return { owner: personAt(api, owner), ann: await member("Ann"), ben: await member("Ben") };
}

export type Bureau = Awaited<ReturnType<typeof makeBureau>>;

/** The audit rows about one record, oldest first. */
export function auditRowsOf(entityId: string) {
  return Logs.find({ "entity.id": entityId }).sort({ _id: 1 }).lean();
}
