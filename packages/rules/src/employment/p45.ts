/** The figures of a P45, and whether one can be made (HMRC, substitute P45 forms). */
import type { Company } from "@quorvex/contracts/company";
import type { Employee } from "@quorvex/contracts/employee";
import type { P45Data } from "@quorvex/contracts/p45";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Payroll } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { basisOf, normaliseFreq, periodNumber } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { addPounds } from "../money/pounds.ts";
import { normalizeRefs } from "../rti/employerRefs.ts";
import {
  figureOf,
  filledLines,
  finalTaxCode,
  FORM_IDENTIFIER,
  paidOn,
  previousPayOf,
  selectFinalPayroll,
  type YearPayroll,
} from "./finalPayroll.ts";

type P45Company = Pick<
  Company,
  | "companyName"
  | "companyFullAddress"
  | "companyCity"
  | "companyPostcode"
  | "payeReference1"
  | "payeReference2"
>;

type P45Employee = Pick<
  Employee,
  | "nicNumber"
  | "title"
  | "lastName"
  | "firstName"
  | "leavingDetails"
  | "studentLoan"
  | "pgLoan"
  | "taxCode"
  | "payrollId"
  | "department"
  | "gender"
  | "dateOfBirth"
  | "fullAddress"
  | "city"
  | "postcode"
>;

interface LeaverPayroll extends YearPayroll {
  leavingDetails?: Payroll["leavingDetails"] | null;
}

function withoutMissing<T extends object>(values: T): T {
  const known = Object.entries(values).filter(([, value]) => value !== undefined);
  return Object.fromEntries(known) as T;
}

/**
 * The leaving day where it lies in a later tax year than the last pay. The new employer adds the P45's figures to
 * that later year, in which nothing was paid here.
 */
function unpaidYearOfLeaving(employee: P45Employee, payroll: YearPayroll): Day | null {
  const leftOn = toYmd(employee.leavingDetails?.dateOfLeaving);
  const lastPaid = paidOn(payroll);
  if (leftOn === null || lastPaid === null) return null;
  return taxYearOf(leftOn).startYear > taxYearOf(lastPaid).startYear ? leftOn : null;
}

/** True until a payroll has the leaving date. The last days are often paid later than in the period that they are in. */
function isFinalPayDue(
  employee: Pick<P45Employee, "leavingDetails">,
  payrolls: readonly LeaverPayroll[],
  { payment }: LeaverPayroll,
): boolean {
  // The FPS of a one-off payment never carries a leaving date.
  if (!employee.leavingDetails?.dateOfLeaving || normaliseFreq(payment.payFreq) === "IO")
    return false;
  return !payrolls.some((one) => one.leavingDetails?.dateOfLeaving);
}

/** The payroll that a P45 is made from. Null until the final payment, or an FPS that only reports the leaving, has been made. */
export function selectP45Payroll<T extends LeaverPayroll>(
  employee: Pick<P45Employee, "leavingDetails">,
  payrolls: readonly T[],
): T | null {
  const last = selectFinalPayroll(payrolls);
  return last && isFinalPayDue(employee, payrolls, last) ? null : last;
}

function lastPeriod(
  { payFreq, monthNo, weekNo }: YearPayroll["payment"],
  day: Day | null,
): Pick<P45Data["lastEntries"], "periodType" | "periodNumber"> {
  const freq = normaliseFreq(payFreq);
  if (day !== null && freq !== null) {
    return { periodType: basisOf(freq), periodNumber: periodNumber(day, freq) };
  }
  if (monthNo && freq !== null && basisOf(freq) === "month") {
    return { periodType: "month", periodNumber: monthNo };
  }
  return weekNo ? { periodType: "week", periodNumber: weekNo } : {};
}

function yearToDate(payroll: YearPayroll): P45Data["thisEmployment"] {
  const { taxablePay, totalTax } = payroll.figuresToDate ?? {};
  return withoutMissing({ totalPay: figureOf(taxablePay), totalTax: figureOf(totalTax) });
}

/** Box 7 includes the previous employment's pay and tax, as the cumulative tax calculation did. */
function withPreviousPay(
  { totalPay, totalTax }: P45Data["thisEmployment"],
  payroll: YearPayroll,
): Pick<P45Data["lastEntries"], "totalPayToDate" | "totalTaxToDate"> {
  const previous = previousPayOf(payroll);
  const plus = (figure: number | undefined, earlier: number) =>
    figure === undefined ? undefined : addPounds(figure, earlier);
  return withoutMissing({
    totalPayToDate: previous ? plus(totalPay, previous.pay) : totalPay,
    totalTaxToDate: previous ? plus(totalTax, previous.tax) : totalTax,
  });
}

/** What the P45 takes from the leaver's record, which can be corrected after the leaving. */
export function p45Person(employee: P45Employee) {
  const addressLines = filledLines(employee.fullAddress, employee.city);
  return {
    niNumber: employee.nicNumber ?? "",
    title: employee.title?.toUpperCase() ?? "",
    surname: employee.lastName,
    firstNames: employee.firstName,
    // Box 5 stands for either loan. Left empty, the new employer could deduct neither.
    studentLoanContinue: employee.studentLoan === "yes" || employee.pgLoan === true,
    worksNumber: employee.payrollId ?? "",
    department: employee.department ?? "",
    gender: employee.gender === "female" ? "F" : "M",
    dateOfBirth: employee.dateOfBirth ?? "",
    employeeAddressLines: addressLines.length > 0 ? addressLines : [""],
    employeePostcode: employee.postcode ?? "",
  } satisfies Partial<P45Data>;
}

/** Builds the P45 of a leaver who passes `checkP45Readiness`. `builtAt` is the date of the form. */
export function buildP45Data(
  employee: P45Employee,
  finalPayroll: YearPayroll,
  company: P45Company,
  builtAt: Date,
): P45Data {
  const refs = normalizeRefs(company);
  const leftUnpaidOn = unpaidYearOfLeaving(employee, finalPayroll);
  // A Week1/Month1 marking ends with its tax year.
  const weekMonth1 = finalPayroll.payment.basisNonCumulative === true && leftUnpaidOn === null;
  const thisEmployment =
    leftUnpaidOn === null ? yearToDate(finalPayroll) : { totalPay: 0, totalTax: 0 };
  const totals =
    leftUnpaidOn === null
      ? withPreviousPay(thisEmployment, finalPayroll)
      : { totalPayToDate: 0, totalTaxToDate: 0 };
  const period = lastPeriod(finalPayroll.payment, leftUnpaidOn ?? paidOn(finalPayroll));
  const employerLines = filledLines(company.companyFullAddress, company.companyCity);
  return {
    ...p45Person(employee),
    identifier: FORM_IDENTIFIER,
    employerPayeRef: { office: refs.officeNo, reference: refs.payeRef },
    leavingDate: employee.leavingDetails?.dateOfLeaving ?? "",
    taxCode: finalTaxCode(employee, finalPayroll),
    weekMonth1,
    lastEntries: weekMonth1 ? {} : { ...period, ...totals },
    thisEmployment,
    employer: {
      name: company.companyName ?? "",
      addressLines: employerLines.length > 0 ? employerLines : [""],
      postcode: company.companyPostcode ?? "",
    },
    certificationDate: builtAt.toISOString(),
  };
}

/** Lists everything that a P45 still needs. Clients show the reasons verbatim. */
export function checkP45Readiness(
  employee: Pick<P45Employee, "leavingDetails" | "taxCode"> | null,
  finalPayroll: YearPayroll | null,
  company: P45Company | null,
): { ready: boolean; reasons: string[] } {
  const refs = normalizeRefs(company);
  const hasTaxCode = Boolean(finalPayroll?.payment.taxCode || employee?.taxCode);
  const conditions: [unmet: boolean, reason: string][] = [
    [!employee, "Çalışan yok"],
    [employee?.leavingDetails?.status !== true, "Çalışan leaver olarak işaretli değil"],
    [!employee?.leavingDetails?.dateOfLeaving, "Ayrılış tarihi yok"],
    [!company, "Şirket yok"],
    [Boolean(company) && !(refs.officeNo && refs.payeRef), "Şirket PAYE referansı eksik"],
    [!finalPayroll, "Final payroll bulunamadı"],
    [Boolean(finalPayroll) && !hasTaxCode, "Tax code yok"],
  ];
  const reasons = conditions.flatMap(([unmet, reason]) => (unmet ? [reason] : []));
  return { ready: reasons.length === 0, reasons };
}
