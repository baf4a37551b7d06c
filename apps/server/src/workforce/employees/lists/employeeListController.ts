/** The employees of an account, and those of one company. */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import type { Employee } from "@quorvex/contracts/employee";
import { idText, textOf } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import type { QueryFilter } from "mongoose";
import {
  buildCompanyScopeFilter,
  type Caller,
  getUserType,
} from "../../../core/access/companyAccess.ts";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { getLatestPayrolls } from "../../payrollHistory/recentPayrolls.ts";
import { Refused, refused, refusedInWords } from "../../../platform/requests/refused.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { readPaging } from "../../../platform/requests/paging.ts";
import { routeHandler } from "../../../platform/requests/routes.ts";
import { Companies, type Company } from "../../../records/workforce/companies.ts";
import { ensureCompanyScope } from "../employeeScope.ts";
import type { ClientEmployee } from "../employeeToClient.ts";
import { attachLeaverInfo } from "./attachLeaverInfo.ts";
import { lastPeriodOf } from "./lastPeriod.ts";
import { matching, pageOf } from "./listQuery.ts";
import { removeBlocks } from "./removeBlocks.ts";

/** A whole company is returned in one response, and the client pages it. */
const WHOLE_COMPANY = 1_000;
const MOST_OF_COMPANY = 5_000;

const FILTERS = ["search", "status", "companyId", "role"] as const;
type Filters = Partial<Record<(typeof FILTERS)[number], string>>;
type ListedCompany = Pick<Company, "_id" | "companyName" | "companyNo" | "owner">;

function companiesOf({ user, userType }: Caller): Promise<ListedCompany[]> {
  return Companies.find({ ...buildCompanyScopeFilter(user._id, userType), status: "active" })
    .select("companyName companyNo owner")
    .lean<ListedCompany[]>();
}

/** Managers of client companies are never offered as team members, so only the account's own company counts. */
function isListed({ _id, owner }: ListedCompany, { companyId, role }: Filters): boolean {
  if (companyId && companyId.toLowerCase() !== String(_id)) return false;
  return role !== "accountingManager" || owner === true;
}

function filterOf(companies: readonly ListedCompany[], filters: Filters): QueryFilter<Employee> {
  const { search = "", status, role } = filters;
  return {
    companyId: { $in: companies.map(({ _id }) => _id) },
    status: status || "active",
    ...((role === "standard" || role === "accountingManager") && { role }),
    ...matching(search),
  } as QueryFilter<Employee>;
}

async function withLeaverInfo(records: readonly ClientEmployee[]) {
  const perCompany = groupBy(records, ({ companyId }) => idText(companyId));
  const attached = await Promise.all(
    [...perCompany].map(([companyId, own]) => attachLeaverInfo(companyId, own)),
  );
  const byId = new Map(attached.flat().map((record) => [String(record._id), record]));
  return records.map((record) => byId.get(String(record._id)) ?? record);
}

export const getAllEmployees = routeHandler<typeof employeesApi.list>(
  "employeeController getAllEmployees",
  async (req, res) => {
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, "Kullanıcı bulunamadı / User not found");
    // A list or an object would act as a database operator.
    const wrong = FILTERS.find((name) => !["undefined", "string"].includes(typeof req.query[name]));
    if (wrong) {
      const tr = `Geçersiz sorgu parametresi: ${wrong}`;
      const en = `Invalid query parameter: ${wrong}`;
      return refused(400, { code: "INVALID_QUERY", tr, en }, { field: wrong });
    }
    const filters = req.query as Filters;
    const companies = (await companiesOf(caller)).filter((company) => isListed(company, filters));
    const companyOf = new Map(
      companies.map(({ owner: _owner, ...shown }) => [String(shown._id), shown]),
    );
    const { data, pagination } = await pageOf(
      filterOf(companies, filters),
      readPaging(req.query, 10),
      async (records) =>
        (await withLeaverInfo(records)).map((record) => ({
          ...record,
          companyId: companyOf.get(idText(record.companyId)),
        })),
    );
    return res.json({ success: true, data, pagination });
  },
);

function companyListFilter({ query }: Request, companyId: Company["_id"]): QueryFilter<Employee> {
  const status = textOf(query["status"]);
  return {
    companyId,
    status: status || { $in: ["active", "inactive"] },
    ...matching(textOf(query["search"])),
  } as QueryFilter<Employee>;
}

async function withPayState(companyId: Company["_id"], records: readonly ClientEmployee[]) {
  const ids = records.map((record) => record._id);
  const [latest, leavers, blocks] = await Promise.all([
    getLatestPayrolls(companyId, ids),
    attachLeaverInfo(companyId, records),
    removeBlocks(records),
  ]);
  return leavers.map((record) => {
    const id = String(record._id);
    return {
      ...record,
      lastPeriod: lastPeriodOf(record.payrollType, latest.get(id)),
      removeBlock: blocks.get(id) ?? null,
    };
  });
}

export const getCompanyEmployees = routeHandler<typeof employeesApi.ofCompany>(
  "employeeController getCompanyEmployees",
  async (req, res) => {
    const { companyId } = req.params;
    const noAccess = "Bu şirkete erişim yetkiniz yok";
    const scope = await ensureCompanyScope(req, { companyId, noAccess });
    if (scope instanceof Refused) return scope;
    const { _id, companyName, companyNo: companyNumber } = scope.company;
    const paging = readPaging(req.query, WHOLE_COMPANY, MOST_OF_COMPANY);
    const filter = companyListFilter(req, _id);
    const { data, pagination } = await pageOf(filter, paging, (records) =>
      withPayState(_id, records),
    );
    const company = { _id, companyName, companyNumber };
    return res.json({ success: true, company, data, pagination });
  },
);
