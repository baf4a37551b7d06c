/**
 * What the employer owes HMRC after each payday. HMRC wants the tax, NICs and student loans of a month or a quarter, less
 * the statutory pay that it pays back and the Employment Allowance. Whatever an earlier payment had too much reduces the
 * next ones of the same tax year. Amounts are pence.
 */
import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth, taxMonthEnd, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { penceOf } from "@quorvex/rules/money/pounds";
import { sum } from "./account.ts";
import { type Employer, workingDayUpTo } from "./employer.ts";
import type { Fault, Payslip } from "./judgement.ts";
import { openingEmployerNi } from "./records.ts";
import type { EventOf } from "./story.ts";

/** GOV.UK, Employment Allowance. */
const ALLOWANCE = 1_050_000;
/** GOV.UK, Get financial help with statutory pay. A small employer gets compensation for the NICs on it, too. */
const RECOVERED = { usual: 0.92, small: 1.09 };

interface Paid {
  month: number;
  payslip: Payslip;
}

interface Claim {
  isClaimed: boolean;
  /** The first tax month whose payment it changes. */
  from: number;
}

/** A day of the calendar month in which a tax month ends. */
const dayAfter = (year: number, month: number, date: number): Day =>
  taxMonthEnd(year, month).slice(0, 8) + date;

/** HMRC counts an EPS for a month's payment if it has it by the 19th. */
function firstMonthOf({ day, month, year }: EventOf<"allowance">): number {
  let first = month;
  while (first < 12 && dayAfter(year, first, 19) < day) first += 1;
  return first;
}

export function openDues({ paysHmrc, isSmall }: Employer) {
  const recovered = isSmall ? RECOVERED.small : RECOVERED.usual;
  const paid = new Map<number, Paid[]>();
  const claims = new Map<number, Claim[]>();
  /** The employer's NICs that other software reported, which has settled the allowance for them. */
  const before = new Map<number, number>();
  /** What its reports add up to, without the allowance. */
  const reportedBefore = new Map<number, number>();

  function enter(event: EventOf<"allowance" | "hired">): void {
    if (event.kind === "hired") {
      const { opening } = event.person;
      if (!opening) return;
      const year = taxYearOf(opening.lastPayday).startYear;
      const employerNi = openingEmployerNi(opening);
      before.set(year, (before.get(year) ?? 0) + employerNi);
      const { tax, ni, leave } = opening;
      const reported = employerNi + 100 * (tax + ni - (leave?.pounds ?? 0) * recovered);
      reportedBefore.set(year, (reportedBefore.get(year) ?? 0) + reported);
      return;
    }
    const { year, isClaimed } = event;
    const claim = { isClaimed, from: firstMonthOf(event) };
    claims.set(year, [...(claims.get(year) ?? []), claim]);
  }

  const isClaimedIn = (year: number, month: number) =>
    (claims.get(year) ?? []).findLast(({ from }) => from <= month)?.isClaimed ?? false;

  /** What other software left at HMRC: leave pay that was more than the bill. */
  function creditBefore(year: number, latest: number): number {
    const made = claims.get(year) ?? [];
    const isClaimed =
      made.at(-1)?.isClaimed || made.some(({ from }) => from <= latest && isClaimedIn(year, from));
    const allowance = isClaimed ? Math.min(ALLOWANCE, before.get(year) ?? 0) : 0;
    return Math.max(0, allowance - (reportedBefore.get(year) ?? 0));
  }

  /** What the tax year owes up to the end of a month. */
  function owedUpTo(year: number, last: number): number {
    const until = (paid.get(year) ?? []).filter(({ month }) => month <= last);
    const all = until.map(({ payslip }) => payslip);
    const employers = sum(all.map(({ employerNi }) => employerNi));
    const leavePay = sum(all.map((one) => one.leavePay));
    const isClaimed = isClaimedIn(year, last);
    const reported = before.get(year) ?? 0;
    const allowance = (employerNi: number) => Math.min(ALLOWANCE, employerNi);
    return (
      sum(all.map(({ tax, ni, loan }) => tax + ni + loan)) +
      employers -
      leavePay * recovered -
      (isClaimed ? allowance(reported + employers) - allowance(reported) : 0)
    );
  }

  /** Adds a run that HMRC has accepted, and judges what the program asks the employer to pay. */
  function judge(payday: Day, payslips: readonly Payslip[], found: HmrcLiability): Fault[] {
    const [year, month] = [taxYearOf(payday).startYear, taxMonth(payday)];
    paid.set(year, [...(paid.get(year) ?? []), ...payslips.map((payslip) => ({ month, payslip }))]);
    const months = (paid.get(year) ?? []).map((one) => one.month);
    const [first, latest] = [Math.min(...months), Math.max(...months)];
    const length = paysHmrc === "quarterly" ? 3 : 1;
    const faults: Fault[] = [];
    let asked = 0;
    for (let end = length; end - length < latest; end += length) {
      if (end < first) continue;
      const due = Math.max(0, owedUpTo(year, end) - creditBefore(year, latest) - asked);
      asked += due;
      const rows = found.months.filter((one) => one.month <= end && one.month > end - length);
      const amount = sum(rows.map((one) => penceOf(one.amount)));
      const fault = { who: -1, payday, warnings: [] };
      // The recovery of each kind of statutory pay is rounded.
      if (Math.abs(amount - due) > 3) {
        const what = `due to HMRC for month ${end}`;
        faults.push({ ...fault, what, expected: Math.round(due), found: amount });
      }
      const payBy = workingDayUpTo(dayAfter(year, end, 22));
      const other = rows.find(({ dueDate }) => dueDate !== payBy)?.dueDate;
      if (other) {
        const what = `day on which month ${end} is due`;
        faults.push({ ...fault, what, expected: payBy, found: other });
      }
    }
    return faults;
  }

  return { enter, judge };
}
