import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, warningTexts } from "../../../../test/wizardPayments.ts";
import { texts } from "../texts.ts";
import { withPeriodsCovered } from "./coverage.ts";
import { followRecord } from "./followRecord.ts";
import { changedRow, type Facts, newRow, type RunRow, withLines } from "./runRow.ts";
import { workRow } from "./workRow.ts";

const PAYDAY = "2026-10-26";
const on = (facts: Facts) => ({ facts, paymentDate: PAYDAY });
const factsWith = (change: Partial<PayrollCreateRow>) => asSent(payFacts(change));

const SALARIED = factsWith({ fixedSalary: 36_000 });
const RAISED = factsWith({ fixedSalary: 42_000 });
const PER_HOUR = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 } as const;
const HOURLY = factsWith(PER_HOUR);
const DEARER = factsWith({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
const LINES = [{ kind: "normal" as const, hours: 90, rate: 14, amount: 1260 }];

function warningsOf(row: RunRow, facts: Facts): string[] {
  const basis = { factsById: new Map([[facts._id, facts]]), paymentDate: PAYDAY, today: PAYDAY };
  return warningTexts(workRow(row, { ...basis, rates: config, t: texts.en }), texts.en);
}

test.each<[string, Facts, Facts, (row: RunRow) => RunRow, Partial<RunRow>, unknown[]]>([
  ["a rise reaches the salary", SALARIED, RAISED, (row) => row, { salary: 3500 }, []],
  [
    "also beside a typed bonus, and for each period covered",
    SALARIED,
    RAISED,
    (row) => ({ ...withPeriodsCovered(row, SALARIED, PAYDAY, 2), bonus: 100 }),
    { salary: 7000, bonus: 100 },
    [],
  ],
  [
    "a typed salary stays and says so",
    SALARIED,
    RAISED,
    (row) => ({ ...row, salary: 1500 }),
    { salary: 1500 },
    [expect.stringMatching(/record it is £3,500\.00/u)],
  ],
  [
    "also to somebody who is paid by the hour now",
    SALARIED,
    factsWith({ ...PER_HOUR, fixedSalary: 18_000 }),
    (row) => ({ ...row, salary: 1500 }),
    { salary: 1500 },
    [expect.stringMatching(/at £14\.00/u)],
  ],
  [
    "a new rate reaches typed hours",
    HOURLY,
    DEARER,
    (row) => ({ ...row, workingHours: 90 }),
    { workingHours: 90, hourlyPrice: 15 },
    [],
  ],
  [
    "imported hours keep their rate and say so",
    HOURLY,
    DEARER,
    (row) => withLines(row, LINES),
    { workingHours: 90, hourlyPrice: 14 },
    [expect.stringMatching(/at £15\.00/u)],
  ],
  [
    "holiday pay at the old rate is to be checked",
    HOURLY,
    DEARER,
    (row) => ({ ...row, holidayPay: 112 }),
    { hourlyPrice: 15, holidayPay: 112 },
    [expect.stringMatching(/holiday pay/u)],
  ],
  [
    "a new pay basis is taken over",
    HOURLY,
    SALARIED,
    (row) => row,
    { salaryType: "fixed", salary: 3000 },
    [],
  ],
  [
    "an extra payment stays empty",
    SALARIED,
    RAISED,
    (row) => ({ ...row, supplementary: true, salary: 0 }),
    { salary: 0 },
    [],
  ],
  [
    "hours that are typed later in an extra payment have the new rate",
    HOURLY,
    DEARER,
    (row) => ({ ...row, supplementary: true, workingHours: null }),
    { workingHours: null, hourlyPrice: 15 },
    [],
  ],
  [
    "basic pay in an extra payment is to be checked",
    SALARIED,
    RAISED,
    (row) => ({ ...row, supplementary: true }),
    { salary: 3000, recordChanged: true },
    [],
  ],
])("after a change of the record: %s", (_case, before, now, edit, expected, warnings) => {
  const row = followRecord(edit(newRow(before, PAYDAY)), on(before), on(now));
  expect(row).toMatchObject(expected);
  expect(warningsOf(row, now)).toEqual(warnings);
});

test("typing the pay again answers the warning", () => {
  const typed = { ...newRow(SALARIED, PAYDAY), salary: 1500 };
  const row = followRecord(typed, on(SALARIED), on(RAISED));
  expect(warningsOf(changedRow(row, { bonus: 10 }), RAISED)).toHaveLength(1);
  expect(warningsOf(changedRow(row, { salary: 1750 }), RAISED)).toEqual([]);
});

test("beside a leave, the usual pay follows the payday, and typed pay stays", () => {
  const facts = factsWith({ statutoryMaternityPay: leaveFrom("2026-10-19", 39) });
  const october = newRow(facts, "2026-10-30");
  const inNovember = (row: RunRow) =>
    followRecord(row, { facts, paymentDate: "2026-10-30" }, { facts, paymentDate: "2026-11-27" });
  // 12 of October's 22 working days.
  expect(october.salary).toBe(1636.36);
  expect(inNovember(october).salary).toBe(0);
  const typed = changedRow(october, { salary: 3000 });
  expect(inNovember(typed)).toBe(typed);
});
