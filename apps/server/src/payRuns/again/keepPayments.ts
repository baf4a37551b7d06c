/** Keeps what was entered in a run before it is discarded, so that it can be made again. */
import {
  KEPT_PAYMENT_FIELDS,
  KEPT_PAYROLL_FIELDS,
  type KeptImport,
  type KeptPayment,
} from "@quorvex/contracts/keptPayRun";
import { idText } from "@quorvex/rules/rti/fieldText";
import { groupBy } from "../../platform/groupBy.ts";
import { pick } from "../../platform/database/pick.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { KeptPayRuns } from "../../records/payRuns/keptPayRuns.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../records/workforce/timesheetImports.ts";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import { markApplied } from "../../workforce/hoursImport/apply/usedImports.ts";
import { payrollsOfRun } from "../../workforce/payrollHistory/runLink.ts";
import type { StoredRun } from "../runFrame.ts";
import { settleKeptRuns } from "./keptRuns.ts";

const FIELDS = [
  "employee",
  "publishHold",
  "netSalary",
  ...KEPT_PAYROLL_FIELDS,
  ...KEPT_PAYMENT_FIELDS.map((field) => `payment.${field}` as const),
  "payment.replaces",
  "payment.netBefore",
  "payment.timesheetImportId",
] as const;

/** The hours imports that the run took, and by employee the one that their hours came from. */
async function importsOf({ _id, company }: StoredRun) {
  // Of two files with the same person, the later one counts.
  const imports = await pick(TimesheetImports, ["file.name", "source"])
    .find({ companyId: company, appliedBatchId: _id })
    .sort({ createdAt: 1, _id: 1 });
  const entries = await pick(TimesheetImportEmployees, ["importId", "employeeId"])
    .find({ importId: { $in: imports.map((one) => one._id) } })
    .sort({ importId: 1 });
  const ofEmployee = groupBy(entries, ({ employeeId }) => String(employeeId));
  return {
    imports: imports.map((one): KeptImport => ({
      importId: String(one._id),
      fileName: one.file?.name ?? "",
      isFromPhone: one.source === "mobile",
    })),
    /** For payrolls of earlier releases, which don't tell. Of several imports, the last has the hours. */
    importOf: (employeeId: string) => ofEmployee.get(employeeId)?.at(-1)?.importId,
  };
}

/** What the creation of a half-made run had still to do: mark its hours imports, and settle the run that it replaces. */
async function completeLinks(run: StoredRun): Promise<void> {
  const { _id, company, payDate = "", unfinished } = run;
  if (!unfinished) return;
  const payrolls = await pick(Payrolls, [
    "employee",
    "payment.hourLines",
    "payment.timesheetImportId",
  ]).find(payrollsOfRun(run));
  const paid = payrolls.map(({ employee, payment }) => ({
    employeeId: idText(employee),
    ...payment,
  }));
  await markApplied(company, paid, _id);
  const { madeAgainFrom } = unfinished;
  if (!madeAgainFrom) return;
  const employeeIds = paid.map(({ employeeId }) => employeeId);
  await settleKeptRuns(company, { _id, payDate, madeAgainFrom, employeeIds });
}

/** `paidAgain` are the payrolls that another run has replaced. Kept, they could be paid twice. */
export async function keepPayments(run: StoredRun, paidAgain: readonly AnyId[]): Promise<void> {
  const { _id, company, payDate = "", finalSubmissionChoice } = run;
  await completeLinks(run);
  const [payrolls, { imports, importOf }] = await Promise.all([
    pick(Payrolls, FIELDS)
      .find({ ...payrollsOfRun(run), _id: { $nin: paidAgain } })
      .sort({ createdAt: 1, _id: 1 }),
    importsOf(run),
  ]);
  const people = await pick(Employees, ["firstName", "lastName"]).find({
    _id: { $in: payrolls.map(({ employee }) => employee) },
  });
  const names = new Map(people.map((person) => [String(person._id), employeeName(person)]));
  const payments = payrolls.map(
    ({ _id: id, employee, salaryType, salary, workingHours, hourlyPrice, ...payroll }) => {
      const { replaces = [], netBefore, timesheetImportId, ...payment } = payroll.payment;
      const employeeId = idText(employee);
      const importId = payment.hourLines && (timesheetImportId ?? importOf(employeeId));
      return {
        employeeId,
        name: names.get(employeeId) ?? "",
        salaryType,
        salary,
        workingHours,
        hourlyPrice,
        additions: payroll.additions,
        leavingDetails: payroll.leavingDetails,
        payment,
        ...(importId && { timesheetImportId: String(importId) }),
        netSalary: netBefore ?? payroll.netSalary,
        replaces: [id, ...replaces],
      } satisfies KeptPayment;
    },
  );
  const publishHold = payrolls.find((payroll) => payroll.publishHold)?.publishHold;
  const kept = { company, payDate, finalSubmissionChoice, payments, imports, publishHold };
  // An interrupted attempt may have kept them already.
  await KeptPayRuns.deleteOne({ _id });
  if (payments.length === 0) return;
  await KeptPayRuns.create({ _id, ...kept });
}
