/**
 * The employee values that a payroll was worked out with. The FPS reports what was operated (RTI data items 55, 56
 * and 84A), so a payroll whose record has changed since in one of them has to be made again before it is sent.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment, RecordInputs } from "@quorvex/contracts/payroll";
import { addDays, toYmd } from "../calendar/days.ts";
import { IRREGULAR, normaliseFreq, periodRange } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { isDirector } from "../ni/directorPeriod.ts";
import { effectiveLetter, niLiableOn } from "../ni/niLetters.ts";
import { normaliseTaxCode } from "../paye/taxCode.ts";

export type SnapshotRecord = Partial<
  Pick<
    Employee,
    | "taxCode"
    | "basisNonCumulative"
    | "nicCategory"
    | "niLiable"
    | "dateOfBirth"
    | "jobTitle"
    | "director"
    | "leavingDetails"
  >
>;

/** Stored calendar dates are UTC midnights, so an instant means its UTC date. */
function dateText(value: unknown): string {
  if (value instanceof Date) {
    return Number.isNaN(value.getTime()) ? "" : value.toISOString().slice(0, 10);
  }
  return typeof value === "string" ? value.slice(0, 10) : "";
}

function taxCodeText(taxCode: string | undefined): string {
  const read = normaliseTaxCode(taxCode);
  return read.ok ? read.code : (taxCode ?? "").trim().toUpperCase();
}

function directorText(employee: SnapshotRecord): string {
  const { code = "", appointedOn, ceasedOn } = employee.director ?? {};
  return [isDirector(employee) ? "D" : "", code, dateText(appointedOn), dateText(ceasedOn)].join(
    "|",
  );
}

/** The copy that is kept on the payroll; letter and liability are those of the payday. */
export function recordInputs(
  employee: SnapshotRecord | null | undefined,
  payDate: Day,
): Required<RecordInputs> {
  const record = employee ?? {};
  const { nicCategory: letter, niLiable, dateOfBirth } = record;
  return {
    taxCode: taxCodeText(record.taxCode),
    basisNonCumulative: record.basisNonCumulative === true,
    nicCategory: effectiveLetter({ letter, dateOfBirth, payDate }),
    niLiable: niLiableOn({ niLiable, dateOfBirth, payDate }),
    director: directorText(record),
  };
}

/** By the payroll's own value that the FPS reports for it: without that one, the FPS follows the record. */
const REPORTED_BY = {
  taxCode: "taxCode",
  basisNonCumulative: "basisNonCumulative",
  nicCategory: "niLiable",
  niLiable: "niLiable",
  director: "directorYtd",
} as const satisfies Record<keyof RecordInputs, keyof PayrollPayment>;

const COMPARED = Object.keys(REPORTED_BY) as readonly (keyof RecordInputs)[];

export interface SnapshotPayroll {
  payment?: Partial<
    Pick<
      PayrollPayment,
      "paymentDate" | "recordInputs" | "taxCode" | "basisNonCumulative" | "niLiable" | "directorYtd"
    >
  > | null;
}

/** The values in which the record no longer is what the payroll was worked out with. */
export function employeeChanges(
  payroll: SnapshotPayroll,
  employee: SnapshotRecord | null | undefined,
): (keyof RecordInputs)[] {
  const { payment } = payroll;
  const copy = payment?.recordInputs;
  if (!payment || !copy || !employee) return [];
  const current = recordInputs(employee, dateText(payment.paymentDate));
  return COMPARED.filter((field) => {
    const isReported = (payment[REPORTED_BY[field]] ?? null) !== null;
    return (
      isReported && copy[field] !== undefined && String(copy[field]) !== String(current[field])
    );
  });
}

/** Whether a payday lies in the first pay period of its tax year; outside any schedule that is tax week 1. */
export function firstPeriodOfYear(day: unknown, frequency: unknown): boolean {
  const freq = normaliseFreq(frequency);
  const payday = toYmd(day);
  if (freq === null || payday === null) return false;
  const { start } = taxYearOf(payday);
  return IRREGULAR.includes(freq)
    ? payday <= addDays(start, 6)
    : periodRange(payday, freq).start <= start;
}
