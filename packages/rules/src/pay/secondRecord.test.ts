/*
 * Checks National Insurance when one person has two records with the same company. Each test pays
 * one record first, turns its history into linked payments with `peersOf`, and gives those to the
 * other record before paying it. The cases cover a one-off job beside a salary, which is kept
 * apart, and a director's year split over two records, which shares one set of yearly thresholds.
 * The order of payment matters, because a record sees just the history that existed when it was
 * linked.
 */
import type { LinkedEmployment, LinkedPayment, NiPeers } from "@quorvex/contracts/niAggregation";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { expect, test } from "vitest";
import { paid, paidBefore, payEntry, payFacts } from "../../test/payFacts.ts";
import { sumPounds } from "../money/pounds.ts";

/** The payments of a record, as another record of the same person gets them. */
function peersOf(record: PayrollCreateRow, change: Partial<LinkedPayment> = {}): NiPeers {
  const { payrollType, leavingDetails, jobTitle, director, dateStarted } = record;
  const job: LinkedEmployment = { dateStarted, leavingDetails, jobTitle, director };
  // Built from the payments made so far, so `peersOf` has to be called after the other record was
  // paid.
  const rows = record.recentPayrolls.map((payroll) => ({
    ...payroll,
    rec: 0,
    isSameCompany: true,
  }));
  return {
    records: [{ ...job, payrollType, isSameCompany: true }],
    rows: rows.map((row) => ({ ...row, ...change })),
  };
}

/**
 * Pays one salary and returns the employee's and the employer's NICs as a pair, in that order.
 */
const nicOf = (facts: PayrollCreateRow, day: Day, salary: number) => {
  const { payroll, effects } = paid(facts, payEntry(day, salary));
  const { nino } = payroll.deductions ?? {};
  return { nic: [nino, payroll.employerNIC], isLeftOut: effects.isOtherRecordLeftOut, payroll };
};

const ONE_OFF = payFacts({ payrollType: "IO", dateStarted: "2026-10-05" });

test("a one-off job before a salary doesn't stop it, and each has its own thresholds", () => {
  const job = paidBefore(ONE_OFF, ["2026-10-12", 400]);
  const salaried = payFacts({ dateStarted: "2026-10-13", niLinked: peersOf(job) });
  const salary = nicOf(salaried, "2026-10-30", 2000);
  // Both amounts are those of 2,000 alone: 8% of 952 is 76.16 and 15% of 1,583 is 237.45. Had the
  // 400 been added, they would be higher.
  expect(salary).toMatchObject({ nic: [76.16, 237.45], isLeftOut: true });
  expect(salary.payroll.payment.aggregatedEarnings).toBeUndefined();
  // The next month has nothing to do with it.
  expect(nicOf(salaried, "2026-11-27", 2000).isLeftOut).toBeUndefined();

  const first = paidBefore(payFacts(), ["2026-10-12", 2000]);
  const again = { ...ONE_OFF, niLinked: peersOf(first) };
  // The same pair in the other order. The one-off 400 owes no employee NICs, though 2,000 was
  // already paid that month.
  expect(nicOf(again, "2026-10-16", 400)).toMatchObject({ nic: [0, 35.34], isLeftOut: true });
});

/** A director's year: April and May by one record, the rest by another. */
function yearOf(before: PayrollCreateRow, again: PayrollCreateRow): number[] {
  const leavingDetails = { status: true, dateOfLeaving: "2026-05-29" } as const;
  const left = paidBefore(
    { ...before, leavingDetails },
    ["2026-04-30", 2500],
    ["2026-05-29", 2500],
  );
  // The months are two-digit strings, so comparing them as text works: "01" to "03" fall in 2027
  // and the others in 2026.
  const later: [Day, number][] = ["06", "07", "08", "09", "10", "11", "12", "01", "02", "03"].map(
    (month) => [`${month < "04" ? 2027 : 2026}-${month}-26`, 2500],
  );
  const now = paidBefore({ ...again, niLinked: peersOf(left) }, ...later);
  // Both histories together are twelve payments of 2,500, or 30,000 for the year.
  const all = [...left.recentPayrolls, ...now.recentPayrolls].map(({ inPeriod }) => inPeriod);
  return [sumPounds(all.map((one) => one?.eeNIC)), sumPounds(all.map((one) => one?.erNIC))];
}

test("a director who left and is back has one year's thresholds", () => {
  const director = (code: "AL" | "AN") => payFacts({ jobTitle: "Director", director: { code } });
  // Thresholds are given once for the year: 8% of 30,000 - 12,570 is 1,394.40, and 15% of 30,000 -
  // 5,000 is 3,750.
  expect(yearOf(director("AL"), director("AN"))).toEqual([1394.4, 3750]);
  // Back as an ordinary employee: the year stays a director's.
  expect(yearOf(director("AL"), payFacts())).toEqual([1394.4, 3750]);
  // With AL on the new record as well, the calculation throws instead of returning an amount.
  expect(() => yearOf(director("AL"), director("AL"))).toThrow(/AGG_DIRECTOR_AL/u);
});

test("the last salary of a director's ended job can be paid after the new job's first payday", () => {
  const again = paidBefore(payFacts({ dateStarted: "2026-05-04" }), ["2026-05-08", 1000]);
  const leavingDetails = { status: true, dateOfLeaving: "2026-05-01" } as const;
  const director = { jobTitle: "Director", director: { code: "AL" } } as const;
  const left = payFacts({ ...director, leavingDetails, niLinked: peersOf(again) });
  // Even with the other job's 1,000, the year's pay is 3,500, below both yearly thresholds. A
  // monthly threshold would have made 116.16 due from the employee. The AL record isn't refused
  // here.
  expect(nicOf(left, "2026-05-15", 2500).nic).toEqual([0, 0]);
});
