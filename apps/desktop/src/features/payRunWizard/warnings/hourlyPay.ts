/** Warnings about too little pay for an hour: a slip in the rate, or overtime hours that were typed as pounds. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { minimumAbove } from "@quorvex/rules/hours/minimumWage";
import { nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { carriedFields, type RunRow, salaryTypeOf } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import type { CalculatedRow, Warnings } from "./warning.ts";

/** Hours are paid up to so many days behind. Those from before a new minimum wage can have the old rate. */
const DAYS_BEHIND = 31;

function belowMinimumText(
  pounds: number,
  { row, facts, basis, payment }: CalculatedRow,
  t: T,
): string | null {
  const worker = { ...facts, salaryType: "hourly" as const, hourlyPrice: pounds };
  const { period } = payment.payroll.payment;
  const firstDay = row.hoursPeriod?.start ?? period?.start ?? basis.paymentDate;
  const earliest = row.hoursPeriod ? firstDay : addDays(firstDay, -DAYS_BEHIND);
  const minimumOn = (day: Day) => minimumAbove(worker, nmwBlocks(basis.rates), day);
  const minimum = minimumOn(firstDay);
  if (!minimum || !minimumOn(earliest)) return null;
  return t("warnings.lowRate", {
    rate: formatMoney(pounds),
    minimum: formatMoney(minimum.rate),
    since: formatDate(minimum.since),
  });
}

/** The preview of a file has named the rates that came with it. */
function typedRatesOf({ hourLines, linesEdited, hourlyPrice }: RunRow): number[] {
  if (!hourLines) return [hourlyPrice ?? 0];
  const worked = hourLines.filter(({ kind, hours }) => kind === "normal" && hours);
  return linesEdited ? worked.flatMap(({ rate }) => rate ?? []) : [];
}

function lowRateWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, summary } = worked;
  // An extra payment can have the difference between two rates, as after a rise.
  if (row.salaryType !== "hourly" || row.supplementary || summary.basicPay <= 0) return null;
  // The data check names the record's own rate.
  const recordRate = (salaryTypeOf(facts) === "hourly" && facts.hourlyPrice) || Infinity;
  const rate = Math.min(...typedRatesOf(row));
  return rate < recordRate ? belowMinimumText(rate, worked, t) : null;
}

interface OvertimeHour {
  pounds: number;
  /** How the pounds are worked out. */
  rate: string;
  isOnRecord: boolean;
}

/** Null for a salary: only the employer knows what an hour of it is. */
function overtimeHourOf({ row, facts }: WorkedRow): OvertimeHour | null {
  const { salaryType, hourlyPrice } = row;
  if (salaryType !== "hourly" || !hourlyPrice) return null;
  const isOnRecord = facts?.paidOvertime === true;
  const [, times = "1"] = /^(\d(?:\.\d+)?)x$/u.exec((isOnRecord && facts.overtimeRate) || "") ?? [];
  const rate = formatMoney(hourlyPrice) + (isOnRecord ? ` × ${times}` : "");
  return { pounds: hourlyPrice * Number(times), rate, isOnRecord };
}

/** Hours are rounded, so a little less is no mistake. */
const ENOUGH = 0.95;

/** What the typed hours come to, if the payment has less. */
function shortOvertimeText(
  { overtimeHours, overtimePay }: RunRow,
  { pounds, rate }: OvertimeHour,
  t: T,
): string | null {
  const [count, paid] = [overtimeHours ?? 0, overtimePay ?? 0];
  if (paid >= pounds * count * ENOUGH) return null;
  const due = formatMoney(pounds * count);
  return t("warnings.shortOvertime", { count, rate, due, paid: formatMoney(paid) });
}

/** Beside the box for the hours of overtime that was typed. */
export function overtimeNoteOf(worked: WorkedRow, t: T): { text: string; isShort: boolean } | null {
  const hour = overtimeHourOf(worked);
  if (!hour) return null;
  const { pounds, rate, isOnRecord } = hour;
  if (worked.row.overtimeHours) {
    const text = shortOvertimeText(worked.row, hour, t);
    return text === null ? null : { text, isShort: true };
  }
  const text = t("details.overtimeHour", { rate, pounds: formatMoney(pounds) });
  return isOnRecord ? { text, isShort: false } : null;
}

function overtimeWarning(worked: CalculatedRow, t: T): string | null {
  const { row } = worked;
  const { overtimePay: paid, overtimeHours: hours } = row;
  if (!paid || carriedFields(row.hourLines).includes("overtimePay")) return null;
  const hour = overtimeHourOf(worked);
  if (hour && hours) return shortOvertimeText(row, hour, t);
  const belowMinimum = hour ? null : belowMinimumText(paid / (hours || 1), worked, t);
  if (hours) return belowMinimum && `${t("fields.overtimePay")}: ${belowMinimum}`;
  const isLessThanAnHour = hour ? paid < hour.pounds : belowMinimum !== null;
  return isLessThanAnHour ? t("warnings.overtimeInPounds", { paid: formatMoney(paid) }) : null;
}

/** Step 2 has a note beside the box instead: a warning would come and go while somebody types. */
export const hourlyPayWarnings = {
  lowRate: { steps: ["review"], textOf: lowRateWarning },
  overtime: { steps: ["review"], textOf: overtimeWarning },
} satisfies Warnings;
