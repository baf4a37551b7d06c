/**
 * A snapshot of the employee values used to calculate a payroll. The FPS reports the values actually used
 * (RTI data items 55, 56 and 84A), so if one has since changed on the employee, the payroll must be recreated
 * before it is sent.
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

/** The snapshot stored on the payroll. The NI letter and liability are those in effect on the payday. */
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

/**
 * Maps each input to the payment field that the FPS reports. If that is absent, the FPS uses the employee's.
 */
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

/** The employee fields that have changed since the payroll was calculated. */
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

/** Whether a payday is in the first pay period of its tax year. For irregular pay that is tax week 1. */
export function firstPeriodOfYear(day: unknown, frequency: unknown): boolean {
  const freq = normaliseFreq(frequency);
  const payday = toYmd(day);
  if (freq === null || payday === null) return false;
  const { start } = taxYearOf(payday);
  return IRREGULAR.includes(freq)
    ? payday <= addDays(start, 6)
    : periodRange(payday, freq).start <= start;
}
