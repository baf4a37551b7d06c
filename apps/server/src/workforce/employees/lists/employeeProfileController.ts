/** The profile of one employee: the record with its payrolls and its history. */
import type { employeesApi, StatutoryPaidTo } from "@quorvex/contracts/api/employees";
import type { NinoElsewhere, NiPeers } from "@quorvex/contracts/niAggregation";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { payslipCompany } from "@quorvex/rules/payslip/payslipCompany";
import { lastPaidSpan } from "@quorvex/rules/statutory/leaveDays";
import { STAT_KEYS } from "@quorvex/rules/statutory/leaveTypes";
import { newest, sinceOwnedBy } from "../../../core/audit/logQueries.ts";
import { associatedPayrolls } from "../../niAssociation/associatedPayrolls.ts";
import { ninoElsewhere } from "../../niAssociation/ninoElsewhere.ts";
import { getRecentPayrolls } from "../../payrollHistory/recentPayrolls.ts";
import { withRunStatus } from "../../payrollHistory/runLink.ts";
import { logFor } from "../../../platform/log.ts";
import { isSameId } from "../../../platform/database/recordId.ts";
import { routeHandler } from "../../../platform/requests/routes.ts";
import { Refused } from "../../../platform/requests/refused.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { type EmployeeScope, ensureEmployeeScope } from "../employeeScope.ts";
import { employeeToClient } from "../employeeToClient.ts";
import { attachLeaverInfo } from "./attachLeaverInfo.ts";
import { removeBlocks } from "./removeBlocks.ts";

const log = logFor("employee profile");
const MOST_LOGS = 50;

/** For optional parts of the profile: logs a failure and returns the fallback. */
async function orElse<T>(read: Promise<T>, otherwise: T): Promise<T> {
  try {
    return await read;
  } catch (error) {
    log.error("shown without a part:", error);
    return otherwise;
  }
}

/** Up to which day payrolls have paid each kind of leave. */
function statutoryPaidTo(payrolls: readonly RecentPayroll[]): StatutoryPaidTo {
  return Object.fromEntries(
    STAT_KEYS.flatMap((type) => {
      const span = lastPaidSpan(payrolls, type);
      if (!span) return [];
      const { leaveStart, to, childKey } = span;
      return [[type, { leaveStart, to, childKey }]];
    }),
  );
}

async function niNotes({ employee, company, caller }: EmployeeScope) {
  const isOwner = caller.userType !== "team" && isSameId(company.agentId, caller.user._id);
  const id = String(employee._id);
  const [peers, elsewhere] = await Promise.all([
    orElse(associatedPayrolls(company, [employee]), new Map<string, NiPeers>()),
    orElse(ninoElsewhere(company, [employee], isOwner), new Map<string, NinoElsewhere>()),
  ]);
  const ninoNote = elsewhere.get(id);
  const { records, rows } = peers.get(id) ?? { records: [], rows: [] };
  return {
    // The payments of a removed record count, too.
    niLinkedActive: records.length > 0 || rows.length > 0,
    niAggregationCanEdit: isOwner,
    ...(ninoNote && { niElsewhere: ninoNote }),
  };
}

async function payrollsOf({ employee, company }: EmployeeScope) {
  const { _id, companyName, companyNo } = company;
  const payrolls = await Payrolls.find({ employee: employee._id, company: _id })
    // The payslip HTML is large, and clients render payslips from the figures.
    .select("-payslipHtml")
    .sort({ createdAt: -1, _id: -1 })
    .lean();
  return (await withRunStatus(payrolls, _id)).map((payroll) => ({
    ...payroll,
    company: { _id, companyName, companyNo },
  }));
}

async function shownEmployee(scope: EmployeeScope) {
  const { employee, company } = scope;
  const record = employeeToClient(employee);
  const [recent, [withLeaver = record], blocks, notes] = await Promise.all([
    orElse(getRecentPayrolls(company._id, [employee._id]), new Map<string, RecentPayroll[]>()),
    attachLeaverInfo(company._id, [record]),
    removeBlocks([record]),
    niNotes(scope),
  ]);
  const id = String(employee._id);
  return {
    ...withLeaver,
    statutoryPaidTo: statutoryPaidTo(recent.get(id) ?? []),
    removeBlock: blocks.get(id) ?? null,
    ...notes,
  };
}

export const getEmployeeById = routeHandler<typeof employeesApi.get>(
  "employeeController getEmployeeById",
  async (req, res) => {
    const scope = await ensureEmployeeScope(req, {
      statuses: ["active", "inactive"],
      noAccess: "Bu çalışana erişim yetkiniz yok",
    });
    if (scope instanceof Refused) return scope;
    const { _id, agentId, companyNo, companyType, status, owner } = scope.company;
    const shown = payslipCompany(scope.company);
    const [employee, payrolls, logs] = await Promise.all([
      shownEmployee(scope),
      payrollsOf(scope),
      newest({ "entity.id": scope.employee._id, ...sinceOwnedBy(agentId) }).limit(MOST_LOGS),
    ]);
    const data = {
      employee,
      company: { _id, ...shown, companyNumber: companyNo, companyType, status, owner },
      payrolls,
      logs,
      summary: {
        totalPayrolls: payrolls.length,
        totalLogs: logs.length,
        lastPayrollDate: payrolls[0]?.createdAt ?? null,
        lastLogDate: logs[0]?.createdAt ?? null,
      },
    };
    return res.json({ success: true, data });
  },
);
