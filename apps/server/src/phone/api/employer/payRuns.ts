/** A company's pay runs, as its employer sees them. Drafts are listed too. */
import type {
  HmrcState,
  PayRunDetail,
  PayRunFigures,
  PayRunRow,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { sumPounds, toPenny } from "@quorvex/rules/money/pounds";
import { taxMonthOf } from "@quorvex/rules/rti/epsCalendar";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { namesInList } from "../../../workforce/employees/namesInList.ts";
import { payrollsOfRun } from "../../../workforce/payrollHistory/runLink.ts";
import { SUMMARY_FIELDS, summaryFromPayroll } from "../../services/publication/summary.ts";
import { idIn, integerIn } from "../frame/input.ts";
import { found } from "../frame/refusals.ts";

const MAX_RUNS = 300;

/** A run's other fields hold its whole FPS. */
export const RUN_FIELDS =
  "batchId payDate taxYear submissionStatus createdAt totalEmployees totalGrossAmount totalNetAmount totalEmployerNIC totalEmployerPension totalEmployerCost";

export type Run = PayrollBatch & { _id: Types.ObjectId };

const HMRC_STATES = {
  draft: "draft",
  ready: "draft",
  submitting: "sent",
  pending: "sent",
  accepted: "accepted",
  rejected: "rejected",
} as const satisfies Record<NonNullable<Run["submissionStatus"]>, HmrcState>;

export const stateOf = (status: Run["submissionStatus"]): HmrcState =>
  HMRC_STATES[status ?? "draft"];

function headOf({ _id, payDate, taxYear, submissionStatus }: Run) {
  return {
    batchId: String(_id),
    payDate: payDate ?? null,
    // The run's own `month` is the calendar month. HMRC payments beside it are by tax month.
    period: { taxYear: taxYear ?? "", month: taxMonthOf(payDate) },
    hmrc: stateOf(submissionStatus),
  };
}

function figuresOf(run: Run): PayRunFigures {
  return {
    employees: run.totalEmployees ?? 0,
    gross: toPenny(run.totalGrossAmount),
    net: toPenny(run.totalNetAmount),
    employerNI: toPenny(run.totalEmployerNIC),
    employerPension: toPenny(run.totalEmployerPension),
    employerCost: toPenny(run.totalEmployerCost),
  };
}

export async function payruns(
  { companyId: company }: MobileLink,
  taxYear: unknown,
): Promise<PayRunRow[]> {
  const taxYearStart = integerIn(taxYear);
  const runs = await PayrollBatches.find({
    company,
    ...(taxYearStart !== null && { taxYearStart }),
  })
    .select(RUN_FIELDS)
    // By payday, the database might go through the runs of all years to find one year's.
    .sort({
      ...(taxYearStart === null ? { payDate: -1 } : { taxYearStart: 1 }),
      createdAt: -1,
    })
    .limit(MAX_RUNS)
    .lean<Run[]>();
  return runs
    .toSorted((a, b) => (b.payDate ?? "").localeCompare(a.payDate ?? ""))
    .map((run) => Object.assign(headOf(run), figuresOf(run)));
}

/** The rows show the same figures as the employees' payslips. */
export async function payrun(
  { companyId: company }: MobileLink,
  batchId: string,
): Promise<PayRunDetail> {
  const run = found(
    await PayrollBatches.findOne({ _id: idIn(batchId), company })
      .select(RUN_FIELDS)
      .lean<Run>(),
  );
  const payrolls = await Payrolls.find(payrollsOfRun(run))
    .select(`employee ${SUMMARY_FIELDS}`)
    .sort({ createdAt: 1, _id: 1 })
    .lean();
  const people = await Employees.find({ _id: { $in: payrolls.map(({ employee }) => employee) } })
    .select("firstName lastName payrollId")
    .lean();
  const names = namesInList(people);
  const paid = payrolls.map((payroll) => ({
    employeeId: idText(payroll.employee),
    ...summaryFromPayroll(payroll).summary,
  }));
  return {
    ...headOf(run),
    totals: {
      ...figuresOf(run),
      tax: sumPounds(paid.map(({ tax }) => tax)),
      employeeNI: sumPounds(paid.map(({ eeNI }) => eeNI)),
      employeePension: sumPounds(paid.map(({ pensionEe }) => pensionEe)),
      studentLoans: sumPounds(paid.flatMap(({ studentLoan, pgLoan }) => [studentLoan, pgLoan])),
    },
    rows: paid.map(({ employeeId, gross, tax, eeNI, pensionEe, net }) => ({
      employeeId,
      name: names.get(employeeId) ?? "",
      gross,
      tax,
      eeNI,
      pension: pensionEe,
      net,
    })),
  };
}
