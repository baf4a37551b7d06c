/** Reads a stored run as the ledger does: what everybody got, and what the review said of it. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollView } from "@quorvex/contracts/payRunViews";
import type { SickDayOutcome } from "@quorvex/contracts/statutoryPay";
import { penceOf } from "@quorvex/rules/money/pounds";
import type { WorkedRow } from "../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import type { FoundWarning } from "../../apps/desktop/src/features/payRunWizard/warnings/warnings.ts";
import type { Payslip } from "./judgement.ts";
import type { PaidRun } from "./ledger.ts";
import { payrollIdOf } from "./records.ts";
import { reportedIn } from "./reports.ts";
import { saidOf } from "./said.ts";
import type { Staff } from "./staff.ts";
import type { Group } from "./story.ts";

/** A stored run, with the wizard's rows that it came from. */
export interface Sent {
  id: string;
  payrolls: readonly PayrollView[];
  worked: readonly WorkedRow[];
  /** The rows as the clerk found them, and again those whose record changed in the meantime. */
  found: readonly WorkedRow[];
}

/** A warning can have several sentences. */
function sumsOf(found: readonly FoundWarning[]): Map<string, number> {
  const sums = new Map<string, number>();
  for (const { name, pence = 0 } of found) sums.set(name, (sums.get(name) ?? 0) + pence);
  return sums;
}

function payslipOf(
  who: number,
  payroll: PayrollView,
  reported: Payslip["reported"],
  worked: WorkedRow | undefined,
  questions: Payslip["questions"],
): Omit<Payslip, "usualSalary"> {
  const found = worked ? saidOf(worked, "review") : [];
  const { payment, additions = {}, deductions = {} } = payroll;
  const { sickDays = [], period, pensionRelief } = payment;
  const pensionFromNetPay =
    pensionRelief?.method === "relief_at_source" ? penceOf(pensionRelief.deducted) : 0;
  const earlier = sickDays.filter(({ day }) => day < (period?.start ?? ""));
  const daysOf = (some: typeof earlier, wanted: SickDayOutcome) =>
    some.flatMap(({ day, outcome }) => (outcome === wanted ? day : []));
  const leaves = [
    payment.smpPeriod,
    payment.sapPeriod,
    payment.sppPeriod,
    payment.shPPPeriod,
    payment.spbpPeriod,
    payment.sncpPeriod,
  ];
  return {
    who,
    gross: penceOf(payroll.grossSalary),
    extras: {
      bonus: penceOf(additions.bonus),
      overtimePay: penceOf(additions.overtimePay),
      commission: penceOf(additions.commission),
      courtOrder: penceOf(payment.dednsFromNetPay) - pensionFromNetPay,
      expenses: penceOf(payment.nonTaxOrNICPmt),
    },
    holidayPay: penceOf(additions.holidayPay),
    sickPay: penceOf(payment.sspPeriod),
    leavePay: leaves.reduce<number>((sum, pounds) => sum + penceOf(pounds), 0),
    tax: penceOf(deductions.incomeTax),
    ni: penceOf(deductions.nino),
    employerNi: penceOf(payroll.employerNIC),
    loan: penceOf(deductions.studentLoan) + penceOf(deductions.pgLoan),
    pension: penceOf(deductions.pension),
    employerPension: penceOf(payroll.employerPension),
    periodsCovered: payment.periodsCovered ?? 1,
    earlierSickDays: {
      waiting: daysOf(earlier, "open"),
      withoutDeduction: daysOf(
        earlier.filter(({ takenPence }) => !takenPence),
        "paid",
      ),
      named: daysOf(earlier, "named"),
      removed: daysOf(sickDays, "removed"),
    },
    isExtra: payment.supplementary === true,
    hasTypedPay: (payment.typedPay?.workingHours ?? payment.typedPay?.salary) !== undefined,
    reported,
    questions,
    warnings: sumsOf(found),
    unusedHours: worked?.owedHours ?? [],
  };
}

/** The run as the ledger reads it. */
export async function paidRunOf(
  staff: Staff,
  { id, payrolls, worked, found }: Sent,
  group: Group,
  payday: Day,
): Promise<PaidRun> {
  const reported = await reportedIn(id);
  const refused = worked.flatMap(({ row, refusal }) =>
    refusal ? [[staff.whoIs(row.id), refusal.code] as const] : [],
  );
  const rows = new Map(worked.map((one) => [one.row.id, one]));
  const payslips = payrolls.map((payroll) => {
    const who = staff.whoIs(payroll.employee);
    const form = reported.get(payrollIdOf(who)) ?? null;
    const employeeId = staff.idOf(who);
    const own = found.filter(({ row }) => row.id === employeeId);
    const questions = own.flatMap((one) => saidOf(one, "details").map(({ name }) => name));
    const last = own.at(-1);
    const usualSalary = last?.row.salaryType === "fixed" ? penceOf(last.usual.salary) : null;
    const payslip = payslipOf(who, payroll, form, rows.get(employeeId), questions);
    return { ...payslip, usualSalary };
  });
  return { group, payday, payslips, refused: new Map(refused) };
}
