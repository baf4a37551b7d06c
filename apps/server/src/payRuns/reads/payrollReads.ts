/** Read routes: an employee's payrolls, a single payroll, and a company's payrolls. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import { PAYSLIP_EMPLOYEE_FIELDS } from "@quorvex/contracts/payRunViews";
import type { Employee } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import type { QueryFilter, Types } from "mongoose";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import { namesInList } from "../../workforce/employees/namesInList.ts";
import { runsOf, withRunStatus } from "../../workforce/payrollHistory/runLink.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { pick } from "../../platform/database/pick.ts";
import { Refused } from "../../platform/requests/refused.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { employeeOfPath, payrollOfPath, scopeOfPath, type StoredPayroll } from "../runFrame.ts";
import { companyBlock, employeeBlock } from "./blocks.ts";
import { asked, askedFields, askedFlag, pagingOf, paginationOf } from "./listQuery.ts";
import { hideForeignCreators } from "./previousAgents.ts";

/** Lists omit the large HTML and per-day hours; clients render a payslip from the figures. */
export const LISTED = ["payslipHtml", "payment.hoursByDate", "payment.hoursByWeek"].map(
  (field) => `-${field}`,
);

/** Matches payrolls whose gross or net pay, as a plain number, contains the text. */
function withAmount(text: string): QueryFilter<Payroll> {
  if (text === "") return {};
  const has = (field: string) => ({
    $gte: [{ $indexOfCP: [{ $toString: field }, { $literal: text.toLowerCase() }] }, 0],
  });
  return { $expr: { $or: [has("$grossSalary"), has("$netSalary")] } };
}

async function filterOf(req: Request, whose: QueryFilter<Payroll>): Promise<QueryFilter<Payroll>> {
  const run = asked(req, "run");
  const filter = {
    ...whose,
    ...askedFields(req),
    ...askedFlag(req, "isMultiPayroll"),
    ...withAmount(asked(req, "search")),
  };
  if (run === "") return filter;
  // To count or to sort these by date, the database might go through the company's whole history.
  const ofRun = await pick(Payrolls, ["_id"])
    .find({ ...filter, multiPayrollId: run })
    .sort({ multiPayrollId: 1 })
    .allowDiskUse(true);
  return { _id: { $in: ofRun.map(({ _id }) => _id) } };
}

const RUN_INFO = [
  "status",
  "totalEmployees",
  "totalGrossAmount",
  "totalNetAmount",
  "completedAt",
  "createdAt",
] as const;

/** Adds the run's status and, for a multi-employee run, its totals. */
async function withBatchInfo(company: CompanyRecord, payrolls: readonly StoredPayroll[]) {
  const runOf = await runsOf(payrolls, company._id, RUN_INFO);
  return payrolls.map((payroll) => {
    const run = runOf(payroll);
    if (!run) return payroll;
    const { _id, submissionStatus, taxYearStart: _year, ...batchInfo } = run;
    return { ...payroll, submissionStatus, ...(payroll.isMultiPayroll && { batchInfo }) };
  });
}

export const getEmployeePayrolls = routeHandler<typeof payrollApi.employeePayrolls>(
  "Çalışan payroll'ları çekilirken hata",
  async (req, res) => {
    const scope = await employeeOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company, employee } = scope;
    const filter = await filterOf(req, { employee: employee._id, company: company._id });
    const paging = pagingOf(req);
    const [total, page] = await Promise.all([
      Payrolls.countDocuments(filter),
      Payrolls.find(filter)
        .select(LISTED)
        .sort({ year: -1, month: -1, createdAt: -1, _id: -1 })
        .skip(paging.skip)
        .limit(paging.limit)
        .lean<StoredPayroll[]>(),
    ]);
    const payrolls = await hideForeignCreators(company, await withBatchInfo(company, page));
    return res.json({
      success: true,
      data: { company: companyBlock(company), employee: employeeBlock(employee), payrolls },
      pagination: paginationOf(paging, "totalPayrolls", total),
    });
  },
);

export const getPayrollById = routeHandler<typeof payrollApi.getPayroll>(
  "Payroll çekilirken hata",
  async (req, res) => {
    const scope = await payrollOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company, employee, payroll } = scope;
    const data = { company: companyBlock(company), employee: employeeBlock(employee), payroll };
    return res.json({ success: true, data });
  },
);

type Named = { _id: Types.ObjectId } & Pick<Employee, "firstName" | "lastName" | "payrollId">;

/** Two people with the same name can be on different pages. */
async function namesOnAllPages(
  filter: QueryFilter<Payroll>,
  { _id: companyId }: CompanyRecord,
  shown: readonly Named[],
) {
  const familyOf = ({ lastName }: Named) => (lastName ?? "").trim().toLowerCase();
  const families = new Set(shown.map(familyOf));
  const isShown = new Set(shown.map(({ _id }) => idText(_id)));
  const staff = await pick(Employees, ["firstName", "lastName", "payrollId"]).find({ companyId });
  const relatives = staff.filter(
    (one) => families.has(familyOf(one)) && !isShown.has(idText(one._id)),
  );
  if (relatives.length === 0) return namesInList(shown);
  const employee = { $in: relatives.map(({ _id }) => _id) };
  const listed = new Set(
    (await Payrolls.distinct("employee", { $and: [filter, { employee }] })).map((id) => idText(id)),
  );
  return namesInList([...shown, ...relatives.filter(({ _id }) => listed.has(idText(_id)))]);
}

/** A company's newest payrolls, or those of one run in its own order, grouped by employee. */
export const getCompanyPayrolls = routeHandler<typeof payrollApi.companyPayrolls>(
  "Payroll listesi çekilirken hata",
  async (req, res) => {
    const scope = await scopeOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company } = scope;
    const filter = await filterOf(req, { company: company._id });
    const isOneRun = asked(req, "run") !== "";
    const paging = pagingOf(req);
    const [total, payrolls] = await Promise.all([
      Payrolls.countDocuments(filter),
      Payrolls.find(filter)
        .select(LISTED)
        .sort({ ...(!isOneRun && { createdAt: -1 }), _id: isOneRun ? 1 : -1 })
        .skip(paging.skip)
        .limit(paging.limit)
        .lean<StoredPayroll[]>(),
    ]);
    const ofEmployee = groupBy(await withRunStatus(payrolls, company._id), ({ employee }) =>
      idText(employee),
    );
    const employees = await pick(Employees, PAYSLIP_EMPLOYEE_FIELDS).find({
      _id: { $in: [...ofEmployee.keys()] },
      companyId: company._id,
    });
    const names = await namesOnAllPages(filter, company, employees);
    const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
    const groups = [...ofEmployee].map(([id, own]) => {
      const employee = byId.get(id) ?? null;
      const listedName = names.get(id);
      const isMore = employee && listedName !== employeeName(employee);
      return { employee, ...(isMore && { listedName }), payrolls: own };
    });
    return res.json({
      success: true,
      data: { company: companyBlock(company), payrolls: groups },
      pagination: paginationOf(paging, "totalPayrolls", total),
    });
  },
);
