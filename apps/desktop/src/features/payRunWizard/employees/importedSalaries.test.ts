import type { ImportedPayRow, ImportedSalaries } from "@quorvex/contracts/hoursImport";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, workedPayment } from "../../../../test/wizardPayments.ts";
import type { RunRow } from "../payment/runRow.ts";
import { workRow } from "../payment/workRow.ts";
import {
  chosenOf,
  factsOf,
  hoursDropped,
  hoursTaken,
  opened,
  paydayMoved,
  rowsPrepared,
  type RunState,
  ticked,
} from "../run/runState.ts";
import { importedRowsOf } from "../run/severalImports.ts";
import { texts } from "../texts.ts";
import { importedSalaries } from "./importedSalaries.ts";
import { periodPayOf } from "./notes.ts";

const PAYDAY = "2026-10-30";
const EARLIER = ["2026-07-31", "2026-08-28", "2026-09-30"];
/** Salaries are paid some days before the wages, or after them. */
const OTHER_DAYS = ["2026-07-24", "2026-08-21", "2026-09-25"];

const paidOn = (facts: PayrollCreateRow, paydays: readonly string[], salary = 3000) =>
  paydays.reduce((paid, payday) => paidBefore(paid, [payday, salary]), facts);
const wages = payFacts({ salaryType: "hourly", hourlyPrice: 13, hoursTotal: 160 });
const FILE = { importId: "i", fileName: "october.csv", isFromPhone: false, skipped: [] };
const ann = asSent({ ...paidOn(wages, EARLIER), _id: "ann" });

function salariesOf(state: RunState, inFile: string[] | ImportedSalaries) {
  const { basis } = workedPayment(ann, state.paymentDate);
  const calculator = (row: RunRow) => workRow(row, { ...basis, factsById: factsOf(state) });
  const salaries = Array.isArray(inFile) ? { people: ["ben"], colleagues: inFile } : inFile;
  return importedSalaries({ ...state, calculator }, salaries, "M1");
}

const UNPAID = { fixedSalary: 0 };
const YEARLY: Partial<PayrollCreateRow> = {
  payrollType: "MA",
  payrollTypeHistory: [
    { from: "M1", to: "MA", effectiveFrom: "2027-04-06", gapDays: 182, changedAt: "2026-10-01" },
  ],
};
const mother = payFacts({ statutoryMaternityPay: leaveFrom("2025-12-01", 39) });

test.each<[string, "ticked" | "named" | "left alone", PayrollCreateRow, colleagues?: string[]]>([
  ["paid with the others", "ticked", paidOn(payFacts(), EARLIER)],
  ["never paid here", "ticked", payFacts()],
  ["who is a director without an NI method", "ticked", payFacts({ jobTitle: "Director" })],
  ["who is a director without a salary", "named", payFacts({ ...UNPAID, jobTitle: "Director" })],
  ["usually paid on another day", "named", paidOn(payFacts(), OTHER_DAYS)],
  ["in a file of salaries", "ticked", paidOn(payFacts(), OTHER_DAYS), []],
  ["paid for October already", "left alone", paidOn(payFacts(), [...OTHER_DAYS, "2026-10-23"])],
  ["paid weekly", "left alone", payFacts({ payrollType: "W1" })],
  ["paid once a year from April on", "named", { ...paidOn(payFacts(), EARLIER), ...YEARLY }],
  ["on a leave whose pay has ended", "named", paidOn(mother, EARLIER, 0)],
  ["not there yet", "named", payFacts({ dateStarted: "2026-11-02" })],
])("a file has the salary of somebody %s: %s", (_who, expected, facts, colleagues = ["ann"]) => {
  const state = opened([ann, asSent({ ...facts, _id: "ben" })], PAYDAY);
  const { paid, notTicked } = salariesOf(state, colleagues);
  expect(paid).toEqual(expected === "ticked" ? ["ben"] : []);
  expect(notTicked.map(({ id }) => id)).toEqual(expected === "named" ? ["ben"] : []);
  expect(chosenOf(hoursTaken(state, [], { ...FILE, salaries: paid })).map(({ id }) => id)).toEqual(
    paid,
  );
});

test("somebody with a salary for whom the file has nothing is named, unless they are in the run", () => {
  const state = opened([ann, asSent({ ...paidOn(payFacts(), EARLIER), _id: "ben" })], PAYDAY);
  const listed = { people: [], colleagues: ["ann"], others: ["ben"] };
  expect(salariesOf(state, listed)).toMatchObject({ paid: [], notTicked: [{ id: "ben" }] });
  const inRun = ticked(state, "ben", "normal");
  expect(salariesOf(inRun, listed)).toMatchObject({ paid: ["ben"], notTicked: [] });
});

test("a bonus from a file is on top of the salary before the payment is opened, too", () => {
  const ben = asSent({ ...paidOn(payFacts(), EARLIER), _id: "ben" });
  const state = opened([ben], PAYDAY);
  const bonus: ImportedPayRow = {
    employeeId: "ben",
    salaryType: "fixed",
    additions: { overtimePay: 0, holidayPay: 0, bonus: 100, commission: 0 },
    hourLines: [{ kind: "bonus", amount: 100 }],
    timesheetImportId: "i",
  };
  const taken = hoursTaken(state, [bonus], FILE);
  const [row] = rowsPrepared(taken).rows;
  expect(salariesOf(state, ["ben"]).salaryOf("ben")).toBe(row?.salary);
  const [candidate] = taken.candidates;
  const pay = candidate && periodPayOf(candidate, importedRowsOf(taken).get("ben"), texts.en);
  expect(pay).toEqual({ pounds: (row?.salary ?? 0) + 100, why: "Salary + £100.00" });
  expect(row?.bonus).toBe(100);
});

test("a new salary from a file is paid in place of the record's, until the file is taken out again", () => {
  const ben = asSent({ ...payFacts({ fixedSalary: 36_000 }), _id: "ben" });
  const source = {
    ...FILE,
    salaries: ["ben"],
    newSalaries: [{ employeeId: "ben", salary: 38_400 }],
  };
  const taken = hoursTaken(opened([ben], PAYDAY), [], source);
  expect(rowsPrepared(taken).rows).toMatchObject([{ salary: 3200 }]);
  const without = ticked(hoursDropped(taken, FILE.importId), "ben", "normal");
  expect(rowsPrepared(without).rows).toMatchObject([{ salary: 3000 }]);
});

test.each([
  ["another day", OTHER_DAYS, []],
  ["the same day", EARLIER, ["ben"]],
] as const)("a starter is paid with the others who have a salary: on %s", (_day, paydays, paid) => {
  const cat = asSent({ ...paidOn(payFacts(), paydays), _id: "cat" });
  const ben = asSent({ ...payFacts({ dateStarted: "2026-10-01" }), _id: "ben" });
  const found = salariesOf(opened([ann, cat, ben], PAYDAY), ["ann"]);
  expect(found.paid).toEqual(paid);
  expect(found.notTicked).toHaveLength(1 - paid.length);
  expect(salariesOf(opened([ann, cat, ben], PAYDAY), []).paid).toEqual(["ben"]);
});

test("whoever the clerk has ticked counts as paid from the file, and keeps an extra payment", () => {
  const ben = asSent({ ...paidOn(payFacts(), [...OTHER_DAYS, "2026-10-23"]), _id: "ben" });
  const state = ticked(opened([ann, ben], PAYDAY), "ben", "extra");
  const { paid } = salariesOf(state, ["ann"]);
  expect(paid).toEqual(["ben"]);
  expect(hoursTaken(state, [], { ...FILE, salaries: paid }).ticks.get("ben")).toBe("extra");
});

test("an extra payment that was ticked for another payday doesn't keep a salary out of the run", () => {
  const ben = asSent({ ...paidOn(payFacts(), [...EARLIER, PAYDAY]), _id: "ben" });
  const onPayday = ticked(opened([ann, ben], PAYDAY), "ben", "extra");
  const state = paydayMoved(onPayday, "2026-11-30");
  const { paid } = salariesOf(state, []);
  expect(paid).toEqual(["ben"]);
  expect(chosenOf(hoursTaken(state, [], { ...FILE, salaries: paid }))).toMatchObject([
    { id: "ben" },
  ]);
});
