/** One row for each self company. A page takes five queries, whatever its size. */
import type { AccountQuery, AccountType } from "@quorvex/contracts/api/admin/companies";
import { readPaging } from "../../platform/requests/paging.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { containing } from "../../platform/database/searchPattern.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { pageMeta } from "../pipeline/apiResponse.ts";
import { countBy } from "../../platform/countBy.ts";
import { COMPANY_FIELDS, companySummary, NOT_REMOVED } from "./accountParts.ts";
import { textIn } from "../../platform/requests/texts.ts";

/** Some older records have `email` in place of `companyEmail`. */
type SelfCompany = Company & { email?: string };

const isAgent = ({ registryType }: Company) => registryType === "agent";
const accountIdsOf = (companies: Company[]) => companies.flatMap(({ agentId }) => agentId ?? []);

async function rowsOf(companies: SelfCompany[]) {
  const agentId = { $in: accountIdsOf(companies.filter(isAgent)) };
  const [clientsOf, managersOf, users] = await Promise.all([
    countBy(Companies, { agentId, owner: { $ne: true }, status: { $ne: "inactive" } }, "agentId"),
    countBy(Teams, { agentId, ...NOT_REMOVED }, "agentId"),
    Users.find({ _id: { $in: accountIdsOf(companies) } })
      .select("status lastLoginAt")
      .lean(),
  ]);
  const accounts = new Map(users.map((user) => [String(user._id), user]));
  return companies.map((company) => {
    const { companyNo: _companyNo, ...summary } = companySummary(company);
    const account = accounts.get(String(company.agentId));
    return {
      ...summary,
      agentId: company.agentId ?? null,
      registryType: company.registryType ?? null,
      email: company.companyEmail || company.email || null,
      // Sign-in reads the account's status; the company's copy may be stale.
      status: account?.status ?? summary.status,
      createdAt: company.createdAt ?? null,
      lastLogin: account?.lastLoginAt ?? null,
      managedCompanies: isAgent(company) ? clientsOf(company.agentId) : null,
      managers: isAgent(company) ? managersOf(company.agentId) : null,
    };
  });
}

export async function listAccounts(query: Untrusted<AccountQuery>) {
  const paging = readPaging(query, 20, 100);
  const search = textIn(query.search);
  const registryType = textIn(query.registryType);
  const filter = {
    owner: true,
    ...(search && { companyName: containing(search) }),
    ...(registryType && { registryType: registryType as AccountType }),
  };
  const [companies, total] = await Promise.all([
    Companies.find(filter)
      .select(COMPANY_FIELDS)
      .sort({ createdAt: -1, _id: -1 })
      .skip(paging.skip)
      .limit(paging.limit)
      .lean(),
    Companies.countDocuments(filter),
  ]);
  return { rows: await rowsOf(companies), meta: pageMeta(paging, total) };
}
