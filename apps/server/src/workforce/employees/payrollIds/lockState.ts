/** Whether an employee's payroll ID can change, which depends on what HMRC has been told of it. */
import type { PayrollIdState } from "@quorvex/contracts/payrollIds";
import { toYmd } from "@quorvex/rules/calendar/days";
import {
  companyPayeRef,
  isFirstMonthDay,
  lockStateOf,
} from "@quorvex/rules/employment/payrollIdAtHmrc";
import { hmrcKnownId, holdsUnknownId } from "@quorvex/rules/rti/payId";
import { runsOf } from "../../payrollHistory/runLink.ts";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { employeeName } from "../employeeName.ts";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { liveInFlight } from "./inFlight.ts";
import { leaverStatus } from "./leaverStatus.ts";

export type SchemeCompany = Pick<Company, "_id" | "payeReference1" | "payeReference2">;

type ReportDay = Pick<PayrollIdState, "firstMonthBasis" | "firstMonthDate">;

/** The payday whose FPS would report a change: that of the first payroll which HMRC hasn't accepted, else today. */
async function reportDay(employeeId: AnyId, companyId: AnyId): Promise<ReportDay> {
  const unsent = await Payrolls.find({
    employee: employeeId,
    company: companyId,
    "hmrc.submitted": { $ne: true },
  })
    .select("multiPayrollId batchId payment.paymentDate")
    .sort({ "payment.paymentDate": 1 })
    .lean();
  const runOf = await runsOf(unsent, companyId);
  const next = unsent.find(
    (payroll) =>
      toYmd(payroll.payment.paymentDate) !== null &&
      runOf(payroll)?.submissionStatus !== "accepted",
  );
  const payday = toYmd(next?.payment.paymentDate);
  return payday === null
    ? { firstMonthBasis: "today", firstMonthDate: clock.today() }
    : { firstMonthBasis: "payment", firstMonthDate: payday };
}

function readEmployee(_id: AnyId, companyId: AnyId) {
  return Employees.findOne({ _id, companyId })
    .select(
      "payrollId payrollIdHmrc payrollIdInFlight payrollIdMaybeSent status deletedAt leavingDetails firstName lastName",
    )
    .lean();
}

/**
 * Null if the employee isn't in this company. Side effect: settles entries of submissions that have ended.
 */
export async function lockState(
  employeeId: AnyId,
  company: SchemeCompany,
): Promise<PayrollIdState | null> {
  const found = await readEmployee(employeeId, company._id);
  if (!found) return null;
  const [open, leaver, report] = await Promise.all([
    liveInFlight(found, company._id),
    leaverStatus(employeeId, company._id),
    reportDay(employeeId, company._id),
  ]);
  const employee = found.payrollIdInFlight?.length
    ? await readEmployee(employeeId, company._id)
    : found;
  if (!employee) return null;

  const payeRef = companyPayeRef(company);
  const held = employee.payrollIdHmrc;
  const hmrcId = hmrcKnownId(employee, payeRef);
  const unknownOld = holdsUnknownId(held);
  const maybeSent = employee.payrollIdMaybeSent ?? [];
  return {
    employeeId: String(employee._id),
    name: employeeName(employee),
    status: employee.status,
    deleted: isRemoved(employee),
    payrollId: employee.payrollId ?? "",
    hmrcId,
    hmrcSource: hmrcId || unknownOld ? (held?.source ?? null) : null,
    unknownOld,
    previousSoftware: held?.source === "previous-software",
    inFlight: open.map(({ id, status, batchId }) => ({ id, status, batchId })),
    maybeSent,
    leaverReported: leaver.reported,
    leaverOpen: leaver.open,
    state: lockStateOf({
      hmrcId,
      unknownOld,
      inFlight: open.length,
      maybeSent: maybeSent.length,
      leaverReported: leaver.reported,
    }),
    firstMonth: isFirstMonthDay(report.firstMonthDate),
    ...report,
  };
}
