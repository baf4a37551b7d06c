import type { PaidHours } from "@quorvex/contracts/payroll";
import { expect, test } from "vitest";
import { daysPaidAfter, hoursPaidBy } from "./hoursWait.ts";

test.each([
  ["a Friday, for its own week", 4, "2026-09-18", "W1", "2026-09-14"],
  ["a Friday, for the week before", 11, "2026-09-18", "W1", "2026-09-07"],
  ["the 6th of the next month", 31, "2026-11-06", "M1", "2026-10-06"],
  ["the Friday before a 6th, which is another tax month", 31, "2026-12-04", "M1", "2026-11-06"],
  ["the Thursday before Easter, for a Monday in arrears", 7, "2027-03-25", "W1", "2027-03-22"],
  ["the 28th, for the period before", 53, "2026-08-28", "M1", "2026-07-06"],
  ["the 10th, to which the 28th was moved", 53, "2026-10-10", "M1", "2026-09-06"],
  ["a 28th that was moved to the 10th since", 34, "2026-08-28", "M1", "2026-07-06"],
] as const)("%s", (_what, wait, payday, freq, start) => {
  expect(daysPaidAfter(wait, payday, freq)?.start).toBe(start);
  expect(daysPaidAfter(undefined, payday, freq)).toBeNull();
});

const own = { start: "2026-09-14", end: "2026-09-20" };
const before = { start: "2026-09-07", end: "2026-09-13" };
const oldest = { start: "2026-08-31", end: "2026-09-06" };
type Payment = Partial<Parameters<typeof hoursPaidBy>[0]>;

// The clerk has said meanwhile that the payday pays the week before.
test.each<[what: string, Payment, expected: PaidHours[]]>([
  ["typed hours", { paidHours: [{ ...own, hours: 30 }] }, [{ ...before, hours: 30 }]],
  ["a payment that says nothing", { workingHours: 30 }, [{ ...before, hours: 30 }]],
  [
    "late hours that were typed in the same sum",
    {
      paidHours: [
        { ...own, hours: 30 },
        { ...oldest, hours: 5, entered: 35, isTyped: true },
      ],
    },
    [{ ...before, hours: 35 }],
  ],
  [
    "late hours that a button has added are asked about again",
    {
      paidHours: [
        { ...own, hours: 30 },
        { ...oldest, hours: 5, entered: 35 },
      ],
    },
    [
      { ...before, hours: 30 },
      { ...oldest, hours: 5 },
    ],
  ],
  [
    "hours that were used from the phone",
    { paidHours: [{ ...own, hours: 30 }], hoursPeriod: own, timesheetImportId: "1" },
    [{ ...own, hours: 30 }],
  ],
  [
    "an extra payment",
    { paidHours: [{ ...own, hours: 3 }], supplementary: true },
    [{ ...before, hours: 3 }],
  ],
  [
    "an extra payment of hours that the phone had",
    { paidHours: [{ ...own, hours: 3, entered: 33 }], supplementary: true },
    [{ ...own, hours: 3, entered: 33 }],
  ],
])("the answer about the days changes: %s", (_what, payment, expected) => {
  expect(hoursPaidBy({ covered: own, ...payment }, before)).toEqual(expected);
});
