/** When a P60 is given, its figures and its form (HMRC, substitute P60 forms). */
import type { Company } from "@quorvex/contracts/company";
import type { Employee } from "@quorvex/contracts/employee";
import type { P60Data, P60Figures } from "@quorvex/contracts/p60";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { FiguresToDate } from "@quorvex/contracts/payroll";
import type { StatusRefusal } from "@quorvex/contracts/refusal";
import { taxYearLabel } from "../calendar/companyTaxYear.ts";
import { taxYearFromStart, taxYearOf } from "../calendar/taxCalendar.ts";
import { addPounds, toPenny } from "../money/pounds.ts";
import { blocksOf } from "../ni/letterBlocks.ts";
import { leavingDayOf } from "../calendar/leavingDay.ts";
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
import { companyPayeRef } from "./payrollIdAtHmrc.ts";

const P60_REFUSALS = {
  P60_BAD_YEAR: { status: 400, tr: "Geçersiz vergi yılı", en: "Invalid tax year" },
  P60_YEAR_NOT_ENDED: {
    status: 409,
    tr: "Bu vergi yılı henüz bitmedi; P60 yıl sonunda verilir",
    en: "This tax year has not ended; a P60 is given after the year end",
  },
  P60_LEAVER: {
    status: 409,
    tr: "Çalışan 5 Nisan'dan önce ayrıldı; P60 yerine P45 verilir",
    en: "The employee left before 5 April; they get a P45, not a P60",
  },
  P60_NO_PAYE_REF: {
    status: 409,
    tr: "Şirketin PAYE referansı eksik",
    en: "The company has no PAYE reference",
  },
  P60_NO_PAY: {
    status: 409,
    tr: "Bu vergi yılında çalışana bildirilmiş bordro yok",
    en: "No payroll was reported for this employee in this tax year",
  },
} as const satisfies Record<string, Omit<StatusRefusal, "code">>;

export type P60Code = keyof typeof P60_REFUSALS;

export function p60Refusal(code: P60Code): StatusRefusal {
  return { code, ...P60_REFUSALS[code] };
}

/** The start year of the tax year that a payroll belongs to. */
export function payrollYear(payroll: YearPayroll): number | null {
  const paid = paidOn(payroll);
  return payroll.payment.period?.taxYearStart ?? (paid === null ? null : taxYearOf(paid).startYear);
}

export type P60Check<T> = { ok: true; finalPayroll: T } | { ok: false; code: P60Code };

/** Everybody who is employed on 5 April gets a P60, from the day after. */
export function checkP60<T extends YearPayroll>(
  employee: Pick<Employee, "leavingDetails">,
  company: Company | null | undefined,
  payrolls: readonly T[],
  startYear: number | string,
  today: Day,
): P60Check<T> {
  if (!/^\d{4}$/u.test(String(startYear))) return { ok: false, code: "P60_BAD_YEAR" };
  const year = taxYearFromStart(Number(startYear));
  if (today <= year.end) return { ok: false, code: "P60_YEAR_NOT_ENDED" };
  const leftOn = leavingDayOf(employee);
  if (leftOn !== null && leftOn < year.end) return { ok: false, code: "P60_LEAVER" };
  if (!company || companyPayeRef(company) === "") return { ok: false, code: "P60_NO_PAYE_REF" };
  const ofTheYear = payrolls.filter((payroll) => payrollYear(payroll) === year.startYear);
  const finalPayroll = selectFinalPayroll(ofTheYear);
  return finalPayroll ? { ok: true, finalPayroll } : { ok: false, code: "P60_NO_PAY" };
}

/** Empty without pay liable to NICs in the tax year. Older payrolls of a pension store a letter too. */
function niEntries(payroll: YearPayroll): P60Figures["ni"] {
  const isPensionOnly = payroll.payment.occPenInd === true && !payroll.niLetterBlocks?.length;
  const blocks = isPensionOnly ? [] : blocksOf(payroll);
  return blocks.map((block) => ({
    letter: block.niLetter,
    atLEL: block.atLELYTD,
    lelToPT: block.LELtoPTYTD,
    ptToUEL: block.PTtoUELYTD,
    employeeNic: block.empeeContribnsYTD,
  }));
}

type StatutoryYtd = FiguresToDate & {
  /** The field name on older payrolls. */
  shppYTD?: number;
};

/** The totals in `payment` take precedence over those in `figuresToDate`. */
function statutoryToDate({ payment, figuresToDate }: YearPayroll): P60Figures["statutory"] {
  const copies: StatutoryYtd[] = [payment, figuresToDate ?? {}];
  const toDate = (...keys: (keyof StatutoryYtd)[]) =>
    copies.flatMap((copy) => keys.map((key) => figureOf(copy[key]))).find(Boolean) ?? 0;
  return {
    smp: toDate("smpYTD"),
    spp: toDate("sppYTD"),
    sap: toDate("sapYTD"),
    shpp: toDate("shPPYTD", "shppYTD"),
    spbp: toDate("spbpYTD"),
    sncp: toDate("sncpYTD"),
  };
}

/** The year-to-date figures of the year's last payroll, so that the P60 agrees with what its FPS reported. */
export function buildP60Data(
  employee: Employee,
  company: Company,
  finalPayroll: YearPayroll,
  startYear: number,
): P60Figures {
  const toDate = finalPayroll.figuresToDate ?? {};
  const previous = previousPayOf(finalPayroll);
  const pay = toPenny(figureOf(toDate.taxablePay));
  const tax = toPenny(figureOf(toDate.totalTax));
  return {
    taxYear: taxYearLabel(startYear),
    taxYearEnd: taxYearFromStart(startYear).end,
    employer: {
      name: company.companyName ?? "",
      addressLines: filledLines(company.companyFullAddress, company.companyCity),
      postcode: company.companyPostcode ?? "",
      payeRef: companyPayeRef(company),
    },
    employee: {
      surname: employee.lastName,
      forenames: filledLines(employee.firstName, employee.middleName).join(" "),
      niNumber: employee.nicNumber ?? "",
      payrollId: employee.payrollId ?? "",
      addressLines: filledLines(employee.fullAddress, employee.city),
      postcode: employee.postcode ?? "",
    },
    previous,
    thisEmployment: { pay, tax },
    total: { pay: addPounds(pay, previous?.pay), tax: addPounds(tax, previous?.tax) },
    taxCode: finalTaxCode(employee, finalPayroll),
    weekMonth1: finalPayroll.payment.basisNonCumulative === true,
    ni: niEntries(finalPayroll),
    studentLoan: figureOf(toDate.studentLoansTD) ?? 0,
    postgradLoan: figureOf(toDate.postgradLoansTD) ?? 0,
    statutory: statutoryToDate(finalPayroll),
    lastPayDate: paidOn(finalPayroll) ?? "",
  };
}

/** Whether HMRC requires the employer to issue this P60. If not, it may still be issued. */
export function p60Required(figures: P60Figures): boolean {
  const { ni, thisEmployment, studentLoan, postgradLoan, statutory } = figures;
  return (
    ni.some(({ atLEL, employeeNic }) => atLEL > 0 || employeeNic > 0) ||
    [thisEmployment.tax, studentLoan, postgradLoan, ...Object.values(statutory)].some(
      (amount) => amount > 0,
    )
  );
}

const LONG_DATE = new Intl.DateTimeFormat("en-GB", { dateStyle: "long", timeZone: "UTC" });

export function toP60Form(figures: P60Figures): P60Data {
  const { employer, employee, previous, thisEmployment, total, statutory } = figures;
  const { surname, forenames, niNumber, payrollId, addressLines, postcode } = employee;
  return {
    taxYearTo: LONG_DATE.format(new Date(figures.taxYearEnd)),
    employerPayeRef: employer.payeRef,
    isEP60: true,
    identifier: FORM_IDENTIFIER,
    employee: { surname, forenames, niNumber, payrollNumber: payrollId },
    toEmployee: { name: filledLines(forenames, surname).join(" "), addressLines, postcode },
    pay: {
      previousPay: previous?.pay ?? 0,
      previousTax: previous?.tax ?? 0,
      thisPay: thisEmployment.pay,
      thisTax: Math.abs(thisEmployment.tax),
      totalPay: total.pay,
      totalTax: total.tax,
      taxRefundMarker: thisEmployment.tax < 0,
      finalTaxCode: figures.taxCode,
      weekMonth1: figures.weekMonth1,
    },
    nic: figures.ni.map((block) => ({
      letter: block.letter,
      lel: block.atLEL,
      lelToPt: block.lelToPT,
      ptToUel: block.ptToUEL,
      employeeContributions: block.employeeNic,
    })),
    statutory: {
      maternity: statutory.smp,
      paternity: statutory.spp,
      sharedParental: statutory.shpp,
      adoption: statutory.sap,
      parentalBereavement: statutory.spbp,
      neonatalCare: statutory.sncp,
    },
    loans: {
      studentLoan: Math.floor(figures.studentLoan),
      postgraduateLoan: Math.floor(figures.postgradLoan),
    },
    employer: {
      name: employer.name,
      addressLines: employer.addressLines,
      postcode: employer.postcode,
    },
  };
}
