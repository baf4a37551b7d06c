/** Customer accounts. Each is reached through its self company: `:id` is a company's id. */
import { type PageQuery, route, type Success } from "../route.ts";
import type { Paged } from "./shared.ts";

export type AccountType = "agent" | "employer";
export type AccountSwitch = "active" | "inactive";

export interface AccountRow {
  /** The self company's id. */
  _id: string;
  /** The account's id. */
  agentId: string | null;
  companyName: string | null;
  registryType: AccountType | null;
  companyType: string | null;
  city: string | null;
  email: string | null;
  /** The account's status, which decides whether it can sign in. */
  status: string;
  createdAt: string | null;
  lastLogin: string | null;
  /** Client companies that aren't inactive. Null for an employer, like `managers`. */
  managedCompanies: number | null;
  managers: number | null;
}

export interface CompanySummary {
  _id: string;
  companyName: string | null;
  companyNo: string | null;
  city: string | null;
  companyType: string | null;
  status: string;
}

export interface ClientCompany extends CompanySummary {
  /** Active employees. */
  employees: number;
}

/** A team member. The name and role come from the linked employee record. */
export interface Manager {
  _id: string;
  email: string | null;
  name: string | null;
  role: string | null;
  isDirector: boolean;
  status: string;
  /** How many companies are assigned to the member. */
  companies: number;
  lastLogin: string | null;
}

export interface AccountDetail {
  account: {
    _id: string;
    type: AccountType | null;
    status: string;
    name: string | null;
    email: string | null;
    companyName: string | null;
    city: string | null;
    createdAt: string | null;
  } | null;
  /** The company that `:id` names. */
  company: CompanySummary & Pick<AccountRow, "registryType" | "email" | "createdAt">;
  stats: { managedCompanies: number; managers: number; employees: number; payrolls: number };
  /** Inactive ones too, oldest first. */
  companies: ClientCompany[];
  managers: Manager[];
}

export interface AccountQuery extends PageQuery {
  /** Part of the self company's name, in any letter case. */
  search?: string;
  registryType?: string;
}

export const adminCompaniesApi = {
  list: route("GET", "/companies").typed<{ query: AccountQuery; response: Paged<AccountRow> }>(),
  getOne: route("GET", "/companies/:id").typed<{ response: Success<AccountDetail> }>(),
  setStatus: route("PATCH", "/companies/:id/status").typed<{
    body: { status: AccountSwitch };
    response: Success<{ status: AccountSwitch }>;
  }>(),
  /** The only time that the password leaves the server. */
  resetPassword: route("POST", "/companies/:id/reset-password").typed<{
    response: Success<{ tempPassword: string }>;
  }>(),
};
