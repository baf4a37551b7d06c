import type { DayRange } from "@quorvex/contracts/payPeriod";
import { expect, test } from "vitest";
import { type LateHours, lateHoursOf, type PaidByRun } from "./lateHours.ts";

const BEFORE = "2026-10-07T09:00:00.000Z";
const MADE = "2026-10-08T09:00:00.000Z";
const AFTER = "2026-10-09T09:00:00.000Z";
/** Paid on Friday 9 October. */
const OWN = { start: "2026-10-05", end: "2026-10-11" };
const EARLIER = { start: "2026-09-28", end: "2026-10-04" };

type Entered = [period: DayRange, hours: number, enteredAt: string];

const answerOf = (entered: readonly Entered[]) => {
  const imports = entered.map(([{ start, end }, hours, enteredAt], index) => ({
    importId: `import ${index}`,
    period: { start, end, freq: "W1" as const },
    people: [{ employeeId: "ella", name: "Ella Shaw", hours, enteredAt }],
  }));
  const withSummary = (own: typeof imports) => own.map((one) => ({ ...one, summary: {} as never }));
  const worked = imports.filter(({ people }) => people[0]?.hours !== 0);
  return {
    items: withSummary(worked.filter(({ period }) => period.start === OWN.start)),
    earlier: withSummary(worked.filter(({ period }) => period.start !== OWN.start)),
    notWorked: imports.filter(({ people }) => people[0]?.hours === 0),
  };
};

const imported = { hourLines: [{ kind: "normal", hours: 130, rate: 15, amount: 1_950 }] };

function payrollOf(payment: object): PaidByRun {
  return {
    employee: { _id: "ella" },
    createdAt: MADE,
    salaryType: "hourly",
    workingHours: 130,
    payment: { paymentDate: "2026-10-09", period: OWN, ...payment },
  } as unknown as PaidByRun;
}

test.each<[string, object, Entered[], number | null]>([
  ["after the run was made", {}, [[OWN, 142, AFTER]], 142],
  ["before it", {}, [[OWN, 142, BEFORE]], null],
  ["the same as the run pays", {}, [[OWN, 130, AFTER]], 130],
  ["none, after the run was made", {}, [[OWN, 0, AFTER]], 0],
  ["a correction of the imported hours", imported, [[OWN, 142, AFTER]], 142],
  ["a run that pays in arrears", {}, [[EARLIER, 142, AFTER]], 142],
  // The next payday pays them.
  [
    "the next hours, after imported ones in arrears",
    { ...imported, hoursPeriod: EARLIER },
    [[OWN, 142, AFTER]],
    null,
  ],
  [
    "the next hours, after typed ones in arrears",
    { paidHours: [{ ...EARLIER, hours: 130 }] },
    [[OWN, 142, AFTER]],
    null,
  ],
  [
    "both weeks",
    {},
    [
      [OWN, 142, AFTER],
      [EARLIER, 120, AFTER],
    ],
    120,
  ],
  ["an extra payment", { supplementary: true }, [[OWN, 142, AFTER]], null],
  [
    "hours that the run was sent without before",
    { withoutHours: [{ periodStart: OWN.start, enteredAt: AFTER }] },
    [[OWN, 0, AFTER]],
    null,
  ],
])("hours that a run misses: %s", (_what, payment, entered, hours) => {
  const payroll = payrollOf(payment);
  const found = hours === null ? [] : [{ employeeId: "ella", name: "Ella Shaw", hours, paid: 130 }];
  expect(lateHoursOf([payroll], answerOf(entered))).toMatchObject(
    found satisfies Partial<LateHours>[],
  );
  expect(lateHoursOf([{ ...payroll, salaryType: "fixed" }], answerOf(entered))).toEqual([]);
});

test("late hours of an earlier week aren't among those that the run pays for its own", () => {
  const paidHours = [
    { ...OWN, hours: 122 },
    { ...EARLIER, hours: 8 },
  ];
  expect(lateHoursOf([payrollOf({ paidHours })], answerOf([[OWN, 130, AFTER]]))).toMatchObject([
    { hours: 130, paid: 122 },
  ]);
});
