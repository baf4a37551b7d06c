/** `/team`: an account owner's team members and the companies assigned to them. Owners only. */
import type { TeamMember } from "../account.ts";
import { route, type Success, type SuccessMessage } from "./route.ts";

export interface TeamColleague {
  _id: string;
  firstName?: string;
  lastName?: string;
  email?: string;
  phone?: string;
  mobilePhone?: string;
  nicNumber?: string;
}

export interface TeamRow extends Pick<TeamMember, "_id" | "email" | "status" | "createdAt"> {
  /** Null if the employee record is gone or its company has moved to another agent. */
  employee: TeamColleague | null;
  companyCount: number;
  companies: { _id: string; companyName?: string }[];
  payrollCount: number;
  lastActivityAt: string | null;
}

export interface NewTeamMember {
  employeeId: string;
  email: string;
  companyIds: string[];
  /** A temporary password. Not needed with `generatePassword`. */
  password?: string;
  /** The member is e-mailed a link to choose a password. */
  generatePassword?: boolean;
}

export interface CompanyMove {
  toMemberId: string;
  companyIds: string[];
}

export interface TeamRemoval {
  memberId: string;
  transferTo: string | null;
  affectedCompanyCount: number;
}

/** An agent can have thousands of clients. */
const MANY_COMPANIES = { maxValues: 10_000, longLists: ["companyIds"] };

export const teamApi = {
  list: route("GET", "/team/list").typed<{ response: Success<TeamRow[]> }>(),
  addMember: route("POST", "/team/member", MANY_COMPANIES).typed<{
    body: NewTeamMember;
    response: Success<TeamRow> & SuccessMessage;
  }>(),
  setPassword: route("PUT", "/team/member/password").typed<{
    body: { memberId: string; newPassword: string };
    response: SuccessMessage;
  }>(),
  /** Without `transferTo`, the member's companies become unassigned. */
  removeMember: route("DELETE", "/team/member/:memberId").typed<{
    body: { transferTo?: string | null; reason?: string };
    response: Success<TeamRemoval> & SuccessMessage;
  }>(),
  /** `fromMemberId: null` takes the companies from those that no member holds. */
  moveCompanies: route("PUT", "/team/companies/move", MANY_COMPANIES).typed<{
    body: { fromMemberId: string | null; moves: CompanyMove[] };
    response: Success<CompanyMove[]> & SuccessMessage;
  }>(),
};
