import type { ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays } from "@quorvex/rules/calendar/days";
import { importIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { afterPayday, asSent, sickOn, warningTexts } from "../../../../test/wizardPayments.ts";
import { sheetOf } from "../../hoursImport/stages.ts";
import { typeWeek } from "../payment/hoursByWeek.ts";
import {
  hasLockedHours,
  withBasicTyped,
  withLineTyped,
  withNormalLine,
} from "../payment/importedLines.ts";
import { type Facts, withLinesEdited } from "../payment/runRow.ts";
import { texts } from "../texts.ts";
import { notesText } from "../warnings/hours.ts";
import { answeredWarnings, warningsOf } from "../warnings/warnings.ts";
import { newPayRunOf, workedRowsOf } from "./newPayRun.ts";
import { notAddedReasons } from "./notAdded.ts";
import {
  added,
  adviceReopened,
  adviceSettled,
  allToggled,
  detailsLeft,
  hasChoices,
  hoursDropped,
  hoursAdded,
  hoursTaken,
  interruptedRunOf,
  lateReasonChosen,
  opened,
  paydayMoved,
  recordsChanged,
  removed,
  reopened,
  rowsPrepared,
  type RunState,
  steppedTo,
  ticked,
  typed,
  wentBack,
} from "./runState.ts";
import { filesBefore, importedRowsOf, replacedExtras, replacedPay } from "./severalImports.ts";

const PAYDAY = "2026-10-30";

const ann = (change: Partial<PayrollCreateRow> = {}) =>
  asSent({ ...payFacts({ fixedSalary: 36_000, ...change }), _id: "ann" });
const BEN = asSent({
  ...payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 }),
  _id: "ben",
});
const CAL = asSent({ ...paidBefore(payFacts(), ["2026-10-09", 3000]), _id: "cal" });
const STAFF = [ann(), BEN, CAL];

const FILE = { importId: "i", fileName: "october.csv", isFromPhone: false, skipped: [] };
const overtimeOf = (hours: number | "£42") =>
  hours === "£42"
    ? { kind: "overtime" as const, amount: 42 }
    : { kind: "overtime" as const, hours, rate: 14, multiplier: 1.5, amount: hours * 21 };
const hoursOf = (employeeId: string, hours: number): ImportedPayRow => ({
  employeeId,
  timesheetImportId: "i",
  hourLines: [{ kind: "normal", hours, rate: 14, amount: hours * 14 }],
  additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
});

/** "Select all, Next": Cal has been paid for this period. */
function prepared(): RunState {
  const state = opened(STAFF, PAYDAY);
  return rowsPrepared(allToggled(state, state.candidates));
}

/** What is typed, step by step, in a few words. */
function shownOf({ step, rows, ticks, activeId }: RunState) {
  const pay = rows.map(({ id, salary, workingHours, bonus }) =>
    [id, id === "ben" ? workingHours : salary, bonus ?? ""].join(" ").trim(),
  );
  const lateReasons = rows.map(({ lateReason }) => lateReason);
  return { step, pay, ticks: [...ticks.keys()], activeId, lateReasons };
}

const bonus = (state: RunState) => typed(state, "ann", { bonus: 500 });

test.each<[string, (state: RunState) => RunState, Partial<ReturnType<typeof shownOf>>]>([
  ["select all, next", (state) => state, { pay: ["ann 3000", "ben 160"], ticks: ["ann", "ben"] }],
  ["typed", bonus, { pay: ["ann 3000 500", "ben 160"] }],
  [
    "a rise in the record reaches a row with a typed bonus",
    (state) => recordsChanged(bonus(state), [ann({ fixedSalary: 42_000 }), BEN]),
    { pay: ["ann 3500 500", "ben 160"] },
  ],
  [
    "the payday moves: typed amounts stay",
    (state) => paydayMoved(bonus(state), "2026-11-27"),
    { pay: ["ann 3000 500", "ben 160"], step: "details" },
  ],
  [
    "hours that arrive on step 2 go only to people who are in the run",
    (state) => hoursTaken(removed(state, "ben"), [hoursOf("ben", 90)], FILE),
    { pay: ["ann 3000"], ticks: ["ann"] },
  ],
  [
    "somebody who is removed can be added again",
    (state) => state.candidates.slice(0, 1).reduce(added, removed(state, "ann")),
    { pay: ["ben 160", "ann 3000"], activeId: "ann" },
  ],
  [
    "somebody who was already paid in this period is added with an extra payment",
    (state) => state.candidates.slice(2).reduce(added, state),
    { pay: ["ann 3000", "ben 160", "cal 0"], activeId: "cal" },
  ],
  [
    "without payments there is only step 1",
    (state) => removed(removed(bonus(state), "ann"), "ben"),
    { step: "employees", pay: [], ticks: [] },
  ],
  [
    "back to step 1 and on again: typed amounts go, reasons for late reporting stay",
    (state) =>
      rowsPrepared(wentBack(steppedTo(lateReasonChosen(bonus(state), "G"), "employees"), true)),
    { step: "details", pay: ["ann 3000", "ben 160"], lateReasons: ["G", "G"] },
  ],
])("%s", (_case, change, shown) => {
  expect(shownOf(change(prepared()))).toMatchObject(shown);
});

test("imported hours tick their people on step 1, and are gone when the file is removed", () => {
  const taken = hoursTaken(opened(STAFF, PAYDAY), [hoursOf("ben", 90), hoursOf("cal", 40)], FILE);
  expect([...taken.ticks.keys()]).toEqual(["ben"]);
  expect(taken.imports[0]?.skipped).toMatchObject([{ employeeId: "cal", code: "NOT_SELECTABLE" }]);
  expect(shownOf(rowsPrepared(taken))).toMatchObject({ pay: ["ben 90"], activeId: "ben" });
  expect(shownOf(rowsPrepared(hoursDropped(taken, "i")))).toMatchObject({ pay: ["ben 160"] });
});

test("imported hours keep their rate, and the review says if the record has another since", () => {
  const taken = rowsPrepared(hoursTaken(opened(STAFF, PAYDAY), [hoursOf("ben", 90)], FILE));
  const later = recordsChanged(taken, [ann(), { ...BEN, hourlyPrice: 15 }]);
  const [ben] = later.candidates.filter(({ id }) => id === "ben");
  const again = ben ? added(removed(later, "ben"), ben) : later;
  const isMarked = ({ rows }: RunState) => rows[0]?.recordChanged ?? false;
  const importedAgain = hoursTaken(later, [{ ...hoursOf("ben", 90), hourlyPrice: 15 }], FILE);
  const edited = typed(later, "ben", (row) => withLinesEdited(row, hoursOf("ben", 90).hourLines));
  const states = { taken, later, again, onAgain: rowsPrepared(later), importedAgain, edited };
  expect(Object.entries(states).map(([name, state]) => [name, isMarked(state)])).toEqual([
    ["taken", false],
    ["later", true],
    ["again", true],
    ["onAgain", true],
    ["importedAgain", false],
    ["edited", false],
  ]);
});

test("pay from a file fits a record that has changed between hours and a salary", () => {
  const overtime = { kind: "overtime" as const, hours: 4, rate: 14, multiplier: 1.5, amount: 84 };
  const additions = { overtimePay: 84, holidayPay: 0, bonus: 0, commission: 0 };
  const { hourLines } = hoursOf("ben", 90);
  const imported = { ...hoursOf("ben", 90), additions };
  const hours = {
    ...imported,
    salaryType: "hourly" as const,
    hourlyPrice: 14,
    hourLines: [...hourLines, overtime],
  };
  const besideSalary = { ...imported, salaryType: "fixed" as const, hourLines: [overtime] };
  const salaried = { ...ann(), _id: "ben" };
  const grossOf = (state: RunState) =>
    workedRowsOf(state, { rates: config, today: PAYDAY, t: texts.en }).map(
      ({ refusal, summary }) => refusal?.text ?? summary?.grossSalaryForTax,
    );
  const paid = (before: Facts, pay: ImportedPayRow, now: Facts, payNow: ImportedPayRow) => {
    const taken = rowsPrepared(hoursTaken(opened([before], PAYDAY), [pay], FILE));
    const changed = recordsChanged(taken, [now]);
    const states = [taken, changed, rowsPrepared(changed), hoursTaken(changed, [payNow], FILE)];
    return states.flatMap(grossOf);
  };
  // The hours stay, with a sentence in the review, until the payment is prepared anew.
  expect(paid(BEN, hours, salaried, besideSalary)).toEqual([1344, 1344, 3084, 3084]);
  // The file's hours weren't read beside a salary, so the usual ones are paid until it is imported again.
  expect(paid(salaried, besideSalary, BEN, hours)).toEqual([3084, 2324, 2324, 1344]);
});

test("pay of the file that is missing or doubtful is named in the review", () => {
  const leftOut = [
    { code: "COLUMN_NOT_IMPORTED", level: "warning" as const, params: { header: "Overtime" } },
  ];
  const doubts = [{ code: "ROWS_HIDDEN", level: "warning" as const, params: { rows: 2 } }];
  const imported = { ...hoursOf("ben", 90), leftOut, doubts };
  const notes = [{ employeeId: "ben", notes: ["“Sat 8th”", "“Covered for Jan”"] }];
  const state = hoursTaken(opened(STAFF, PAYDAY), [imported], { ...FILE, notes });
  const [ben] = workedRowsOf(rowsPrepared(state), { rates: config, today: PAYDAY, t: texts.en });
  expect(ben && warningTexts(ben)).toEqual([
    expect.stringContaining("“Overtime” has numbers"),
    "Includes rows that are hidden in the spreadsheet: 2.",
  ]);
  // A note that needs no answer is only quoted.
  expect(ben && notesText(ben, texts.en)).toBe("Note in the file: “Sat 8th”, “Covered for Jan”");
});

test("somebody who gets nothing from the file is named too, and an earlier file stays", () => {
  const first = hoursTaken(opened(STAFF, PAYDAY), [hoursOf("ben", 90)], FILE);
  const skipped = [
    { employeeId: "ann", name: "", code: "COLUMN_NOT_IMPORTED", params: { header: "Overtime" } },
  ];
  const second = hoursTaken(first, [], { ...FILE, importId: "j", skipped });
  const state = rowsPrepared(ticked(second, "ann", "normal"));
  expect(shownOf(state).pay).toEqual(["ann 3000", "ben 90"]);
  const found = workedRowsOf(state, { rates: config, today: PAYDAY, t: texts.en });
  expect(found.map((one) => warningTexts(one))).toEqual([
    [expect.stringContaining("“Overtime” has numbers")],
    [],
  ]);
  const ofBen = [{ ...skipped[0]!, employeeId: "ben" }];
  const third = hoursTaken(first, [hoursOf("ann", 10)], {
    ...FILE,
    importId: "k",
    skipped: ofBen,
  });
  expect(rowsPrepared(third).rows).toMatchObject([{ id: "ann" }, { id: "ben", workingHours: 90 }]);
});

test("two records of one person in a run: the later one is to be paid after the other", () => {
  const LEFT = { leavingDetails: { status: true, dateOfLeaving: "2026-10-16" } };
  const records = (niLinked: PayrollCreateRow["niLinked"], job: Partial<Facts> = {}) => {
    const again = ann({ nicNumber: "AB123456", dateStarted: "2026-10-19", niLinked });
    const before = ann({ nicNumber: "AB123456C", niLinked, ...job });
    return [
      { ...again, _id: "again" },
      { ...before, _id: "before" },
    ];
  };
  const warnedOf = (staff: Facts[]) => {
    const all = opened(staff, PAYDAY);
    const state = rowsPrepared(allToggled(all, all.candidates));
    const worked = workedRowsOf(state, { rates: config, today: PAYDAY, t: texts.en });
    return worked
      .filter((one) => warningTexts(one).some((text) => text.includes("by another record")))
      .map(({ row }) => row.id);
  };
  const linked = { records: [{}], rows: [] };
  expect(warnedOf(records(linked, LEFT))).toEqual(["again"]);
  expect(warnedOf(records(linked, LEFT).slice(0, 1))).toEqual([]);
  // Adding the two together was judged not practicable.
  expect(warnedOf(records(undefined, LEFT))).toEqual([]);
  expect(warnedOf(records(linked, { ...LEFT, payrollType: "IR" }))).toEqual([]);
  // These can't be on one FPS: it has no leaving date for a one-off job.
  expect(warnedOf(records(linked, { ...LEFT, payrollType: "IO" }))).toEqual(["again"]);
  expect(warnedOf(records(undefined))).toEqual(["again"]);
});

describe("several files of hours in one run", () => {
  const staff = ["ben", "cy", "di", "ed", "flo"].map((_id) => ({ ...BEN, _id, firstName: _id }));
  type File = [fileName: string, hours: Record<string, number>, fileKey?: string];
  const taken = (files: readonly File[]) =>
    files.reduce(
      (state, [fileName, hours, fileKey], index) => {
        const importId = `${fileName} ${index}`;
        const rows = Object.entries(hours).map(([id, worked]) => ({
          ...hoursOf(id, worked),
          timesheetImportId: importId,
        }));
        const source = { ...FILE, importId, fileName, fileKey, headings: fileName.slice(0, 5) };
        return hoursTaken(state, rows, source);
      },
      opened(staff, PAYDAY),
    );
  const paidBy = (state: RunState) =>
    Object.fromEntries(rowsPrepared(state).rows.map(({ id, workingHours }) => [id, workingHours]));
  const week = { ben: 39, cy: 39, di: 39 };

  test.each<[string, File[], Record<string, number>, [string, string, ...string[]][]]>([
    [
      "two weeks in two files: the review asks whether both are owed",
      [
        ["week1.csv", week],
        ["week2.csv", { ...week, ben: 45 }],
      ],
      { ben: 45, cy: 39, di: 39 },
      [["week1.csv", "week2.csv", "ben", "cy", "di"]],
    ],
    [
      "then both weeks in one file",
      [
        ["week1.csv", week],
        ["week2.csv", week],
        ["both.csv", { ben: 78, cy: 78, di: 78 }],
      ],
      { ben: 78, cy: 78, di: 78 },
      [],
    ],
    [
      "another file for other staff",
      [
        ["weekly.csv", { ben: 39, cy: 39 }],
        ["monthly.csv", { di: 160 }],
      ],
      { ben: 39, cy: 39, di: 160 },
      [],
    ],
    [
      "one person's correction",
      [
        ["all.csv", week],
        ["correction.csv", { cy: 30 }],
      ],
      { ben: 39, cy: 30, di: 39 },
      [["all.csv", "correction.csv", "cy"]],
    ],
    [
      "extra shifts, as the file's name says",
      [
        ["all.csv", week],
        ["Extra shifts 4-10 Jan.xlsx", { cy: 4 }],
      ],
      { ben: 39, cy: 43, di: 39 },
      [],
    ],
    [
      "extra shifts, corrected",
      [
        ["Extra shifts.csv", { ben: 3, cy: 4 }],
        ["Extra shifts 2.csv", { ben: 3, cy: 5 }],
      ],
      { ben: 3, cy: 5 },
      [["Extra shifts.csv", "Extra shifts 2.csv", "ben", "cy"]],
    ],
    [
      "a correction for one of two people",
      [
        ["all.csv", { ben: 39, cy: 39 }],
        ["correction.csv", { cy: 30 }],
      ],
      { ben: 39, cy: 30 },
      [["all.csv", "correction.csv", "cy"]],
    ],
    [
      "two departments that share one person",
      [
        ["bar.csv", week],
        ["kitchen.csv", { di: 10, ed: 39 }],
      ],
      { ben: 39, cy: 39, di: 10, ed: 39 },
      [["bar.csv", "kitchen.csv", "di"]],
    ],
    [
      "two places, and the second file again without somebody who only works at the first",
      [
        ["bar.csv", week],
        ["kitchen.csv", { di: 10, ed: 39, flo: 39 }],
        ["corrected.csv", { ed: 39, flo: 39 }],
      ],
      { ben: 39, cy: 39, di: 39, ed: 39, flo: 39 },
      [["kitchen.csv", "corrected.csv", "di", "ed", "flo"]],
    ],
    [
      "a corrected file without one of them, who has the usual hours again",
      [
        ["hours.csv", week],
        ["corrected.csv", { ben: 39, cy: 39 }],
      ],
      { ben: 39, cy: 39, di: 160 },
      [["hours.csv", "corrected.csv", "ben", "cy", "di"]],
    ],
    [
      "somebody who was off sick at one place has the hours of the other",
      [
        ["bar.csv", { ben: 39, cy: 0, di: 0 }],
        ["kitchen.csv", { cy: 30, ben: 0, ed: 39 }],
      ],
      { ben: 39, cy: 30, di: 0, ed: 39 },
      [],
    ],
    [
      "the same file again, with another choice in its preview",
      [
        ["hours.csv", week, "sheet"],
        ["hours.csv", week, "sheet"],
      ],
      week,
      [],
    ],
  ])("%s", (_case, files, paid, replaced) => {
    const state = taken(files);
    expect(paidBy(state)).toEqual(paid);
    expect(
      replacedPay(state.imports).map(({ before, now, employeeIds }) => [
        before,
        now,
        ...employeeIds,
      ]),
    ).toEqual(replaced);
  });

  type Pay = Record<string, [hours: number, bonus?: number, overtime?: number | "£42"]>;
  const late: Pay = { ben: [0, 0, 5], cy: [0, 0, 2] };
  const rota: Pay = { ben: [39], cy: [39], di: [39] };
  test.each<[string, Pay[], Record<string, string>, string[]]>([
    [
      "a list of bonuses after the hours",
      [rota, { ben: [0, 50], cy: [0, 60] }],
      { ben: "39 + 50", cy: "39 + 60", di: "39 + 0" },
      [],
    ],
    [
      "a list of bonuses before them",
      [{ ben: [0, 50], cy: [0, 60] }, rota],
      { ben: "39 + 50", cy: "39 + 60", di: "39 + 0" },
      [],
    ],
    [
      "hours with one bonus, and a list of the others'",
      [
        { ...rota, ben: [39, 50] },
        { cy: [0, 60], di: [0, 70] },
      ],
      { ben: "39 + 50", cy: "39 + 60", di: "39 + 70" },
      [],
    ],
    [
      "a list of bonuses, and hours with somebody else's",
      [
        { cy: [0, 60], di: [0, 70] },
        { ...rota, ben: [39, 50] },
      ],
      { ben: "39 + 50", cy: "39 + 60", di: "39 + 70" },
      [],
    ],
    [
      "corrected hours without a column for the bonus",
      [
        { ...rota, ben: [39, 50] },
        { ...rota, ben: [40] },
      ],
      { ben: "40 + 50", cy: "39 + 0", di: "39 + 0" },
      ["hours: 0 by 1, ben cy di"],
    ],
    [
      "a corrected list of bonuses, without one of them",
      [rota, { ben: [0, 50], cy: [0, 60], di: [0, 70] }, { ben: [0, 55], cy: [0, 60] }],
      { ben: "39 + 55", cy: "39 + 60", di: "39 + 0" },
      ["amounts: 1 by 2, ben cy di"],
    ],
    [
      "a corrected file, where the bonus is somebody else's",
      [
        { ...rota, ben: [39, 50] },
        { ...rota, cy: [39, 50] },
      ],
      { ben: "39 + 0", cy: "39 + 50", di: "39 + 0" },
      ["hours: 0 by 1, ben cy di", "amounts: 0 by 1, ben"],
    ],
    [
      "extras with hours for one person",
      [rota, { ben: [4, 50], cy: [0, 60], di: [0, 70] }],
      { ben: "4 + 50", cy: "39 + 60", di: "39 + 70" },
      ["hours: 0 by 1, ben"],
    ],
    [
      "somebody with a bonus is missing in the corrected hours, and has the usual pay",
      [
        { ...rota, di: [39, 50] },
        { ben: [39], cy: [39] },
      ],
      { ben: "39 + 0", cy: "39 + 0", di: "160 + 0" },
      ["hours: 0 by 1, ben cy di", "amounts: 0 by 1, di"],
    ],
    [
      "a sheet of overtime, and one of bonuses",
      [rota, late, { ben: [0, 50] }],
      { ben: "39 + 50 + 105", cy: "39 + 0 + 42", di: "39 + 0" },
      [],
    ],
    [
      "a sheet of overtime before the hours",
      [late, rota],
      { ben: "39 + 0 + 105", cy: "39 + 0 + 42", di: "39 + 0" },
      [],
    ],
    [
      "corrected hours without the overtime",
      [{ ben: [39, 0, 5], cy: [39], di: [0, 0, 2] }, rota],
      { ben: "39 + 0", cy: "39 + 0", di: "39 + 0" },
      ["hours: 0 by 1, ben cy", "amounts: 0 by 1, di"],
    ],
    [
      "one person's corrected hours without the overtime",
      [{ ...rota, ben: [39, 0, 5] }, { ben: [40] }],
      { ben: "40 + 0", cy: "39 + 0", di: "39 + 0" },
      ["hours: 0 by 1, ben"],
    ],
    [
      "the pay for the same overtime",
      [{ ...rota, ben: [39, 0, 2] }, { ben: [0, 0, "£42"] }],
      { ben: "39 + 0 + 42", cy: "39 + 0", di: "39 + 0" },
      ["amounts: 0 by 1, ben"],
    ],
  ])("an import replaces only what it has: %s", (_case, files, paid, replaced) => {
    const state = files.reduce(
      (before, file, index) => {
        const rows = Object.entries(file).map(([id, [hours, pounds, overtime]]) => ({
          ...hoursOf(id, hours),
          timesheetImportId: String(index),
          hourLines: [
            ...(hours ? hoursOf(id, hours).hourLines : []),
            ...(pounds ? [{ kind: "bonus" as const, amount: pounds }] : []),
            ...(overtime ? [overtimeOf(overtime)] : []),
          ],
        }));
        return hoursTaken(before, rows, {
          ...FILE,
          importId: String(index),
          fileName: String(index),
        });
      },
      opened(staff, PAYDAY),
    );
    const rows = rowsPrepared(state).rows.map((row) => [
      row.id,
      [row.workingHours, row.bonus ?? 0, row.overtimePay ?? []].flat().join(" + "),
    ]);
    expect(Object.fromEntries(rows)).toEqual(paid);
    const named = replacedPay(state.imports).map(
      ({ part, before, now, employeeIds }) =>
        `${part}: ${before} by ${now}, ${employeeIds.join(" ")}`,
    );
    expect(named).toEqual(replaced);
  });

  test("people whom a file can't pay don't decide whether a later one is a corrected file", () => {
    const paidAfter = (...files: [paid: string[], skipped: string[]][]) => {
      const state = files.reduce(
        (before, [paid, left], index) => {
          const importId = String(index);
          const rows = paid.map((id) => ({ ...hoursOf(id, 39), timesheetImportId: importId }));
          const skipped = left.map((employeeId) => {
            return { employeeId, name: "", code: "OTHER_FREQUENCY", params: {} };
          });
          return hoursTaken(before, rows, { ...FILE, importId, fileName: importId, skipped });
        },
        opened(staff, PAYDAY),
      );
      return paidBy(state);
    };
    const others = ["ed", "flo"];
    // Di isn't in the corrected file, and has the usual hours.
    expect(paidAfter([["ben", "cy", "di"], others], [["ben", "cy"], others])).toEqual({
      ben: 39,
      cy: 39,
      di: 160,
    });
    // The second file has only those whom the first one couldn't pay.
    expect(paidAfter([["ben"], others], [others, []])).toEqual({ ben: 39, ed: 39, flo: 39 });
  });

  test("the review names what was replaced, and removing the second file brings the first one back", () => {
    const state = taken([
      ["week1.csv", week],
      ["week2.csv", week],
    ]);
    const [ben] = workedRowsOf(rowsPrepared(state), { rates: config, today: PAYDAY, t: texts.en });
    expect(ben && warningTexts(ben)).toEqual([
      "The hours of week1.csv are replaced by those of week2.csv. If both are owed, tick “Pay both” on step 1.",
    ]);
    const removedAgain = hoursDropped(state, "week2.csv 1");
    expect(rowsPrepared(removedAgain).rows[0]?.timesheetImportId).toBe("week1.csv 0");
  });

  test("two weeks of one file are told apart by their days", () => {
    const sheetIn = (target: string) => {
      const uploaded = {
        import: { headers: [], file: { sha256: "a" } },
        input: { mapping: { columns: [{ source: "Day", target }] } },
      };
      return sheetOf({ name: "rota.csv", uploaded: uploaded as never });
    };
    const weeks = (["2026-10-12", "2026-10-05"] as const).map((start) => {
      return { start, end: addDays(start, 6) };
    });
    const takenOf = (target: string) =>
      weeks.reduce(
        (state, period, index) => {
          const source = { ...FILE, ...sheetIn(target), importId: String(index), period };
          // Each import leaves out the rows of the other week.
          const params = { rows: 5, days: Object.values(weeks.at(index - 1) ?? {}) };
          const leftOut = [{ code: "ROWS_LEFT_OUT", level: "warning", params } as const];
          return hoursTaken(state, [{ ...hoursOf("ben", 39), leftOut }], source);
        },
        opened(staff, PAYDAY),
      );
    const replaced = takenOf("date");
    expect(replacedPay(replaced.imports)).toMatchObject([
      { before: "rota.csv (12/10–18/10)", now: "rota.csv (05/10–11/10)" },
    ]);
    expect(rowsPrepared(replaced).rows[0]).toMatchObject({ leftOut: [{ code: "ROWS_LEFT_OUT" }] });
    const both = rowsPrepared(hoursAdded(replaced, "1", true)).rows[0];
    expect(both).toMatchObject({ workingHours: 78, leftOut: [] });
    // A period that was a day off is corrected.
    const period = { start: "2026-10-04", end: "2026-10-10" };
    const source = { ...FILE, ...sheetIn("date"), importId: "2", period };
    const corrected = hoursTaken(replaced, [hoursOf("ben", 39)], source);
    expect(corrected.imports.map(({ importId }) => importId)).toEqual(["0", "2"]);
    // Without dates, these are the same hours.
    expect(takenOf("hours").imports).toHaveLength(1);
  });

  test("both of two files are paid if the user says so, until a corrected one comes", () => {
    const weeks = [
      { start: "2026-10-05", end: "2026-10-11" },
      { start: "2026-10-12", end: "2026-10-18" },
    ] as const;
    const state = weeks.reduce(
      (before, period, index) => {
        const importId = `week ${index}`;
        const rows = Object.entries(week).map(([id, hours]) => ({
          ...hoursOf(id, hours + index),
          timesheetImportId: importId,
        }));
        return hoursTaken(before, rows, { ...FILE, importId, fileName: importId, period });
      },
      opened(staff, PAYDAY),
    );
    const both = hoursAdded(state, "week 1", true);
    const [first, second] = both.imports;
    expect([first, second].map((one) => one && filesBefore(both.imports, one))).toEqual([
      [],
      ["week 0"],
    ]);
    expect(replacedPay(both.imports)).toEqual([]);
    expect(paidBy(both)).toEqual({ ben: 79, cy: 79, di: 79 });
    expect(rowsPrepared(both).rows[0]?.hoursPeriod).toEqual({
      start: "2026-10-05",
      end: "2026-10-18",
    });
    expect(paidBy(hoursAdded(both, "week 1", false))).toEqual({ ben: 40, cy: 40, di: 40 });
    const corrected = [{ ...hoursOf("ben", 41), timesheetImportId: "late" }];
    const later = hoursTaken(both, corrected, { ...FILE, importId: "late", fileName: "late" });
    expect(paidBy(later)).toEqual({ ben: 41, cy: 79, di: 79 });
    expect(replacedPay(later.imports).map(({ before }) => before)).toEqual(["week 0, week 1"]);
  });
});

test("a corrected line counts at once, whatever is done next", () => {
  const state = rowsPrepared(hoursTaken(opened(STAFF, PAYDAY), [hoursOf("ben", 32)], FILE));
  const corrected = typed(state, "ben", (row) => withLineTyped(row, 0, { hours: 40 }));
  const worked = workedRowsOf(corrected, { rates: config, today: PAYDAY, t: texts.en });
  expect(worked[0]?.summary?.grossSalaryForTax).toBe(560);
  expect(detailsLeft(corrected, worked)).toMatchObject({
    step: "review",
    rows: [{ workingHours: 40, linesEdited: true }],
  });
});

test("beside overtime pay alone, the lines have a box for the usual hours", () => {
  const lines = [{ kind: "overtime", amount: 63 } as const];
  const alone = { ...hoursOf("ben", 0), hourLines: lines };
  const state = rowsPrepared(hoursTaken(opened(STAFF, PAYDAY), [alone], FILE));
  const grossAfter = (holidayBasis?: "rolledUp") => {
    const edited = typed(state, "ben", (row) => {
      const withHours = withLineTyped(withNormalLine(row, { holidayBasis }), 0, { hours: 40 });
      return withLineTyped(withHours, 1, { amount: 70 });
    });
    const [ben] = workedRowsOf(edited, { rates: config, today: PAYDAY, t: texts.en });
    return ben?.summary?.grossSalaryForTax;
  };
  expect(grossAfter()).toBe(630);
  // And 12.07% of it.
  expect(grossAfter("rolledUp")).toBe(706.04);
  // The hours can be typed in the list, too, unless the file has them.
  const inList = typed(state, "ben", (row) => withBasicTyped(row, BEN, { hours: 40 }));
  expect([state, inList].map(({ rows }) => rows.map(hasLockedHours))).toEqual([[false], [false]]);
  expect(inList.rows).toMatchObject([{ workingHours: 40, overtimePay: 63 }]);
  const imported = rowsPrepared(hoursTaken(opened(STAFF, PAYDAY), [hoursOf("ben", 32)], FILE));
  expect(imported.rows.map(hasLockedHours)).toEqual([true]);
});

test("an emptied box of a line is asked about, and a typed 0 isn't", () => {
  const state = rowsPrepared(hoursTaken(opened(STAFF, PAYDAY), [hoursOf("ben", 32)], FILE));
  const after = (change: Parameters<typeof withLineTyped>[2]) => {
    const corrected = typed(state, "ben", (row) => withLineTyped(row, 0, change));
    const [ben] = workedRowsOf(corrected, { rates: config, today: PAYDAY, t: texts.en });
    const said = ben ? warningTexts(ben).filter((text) => /^No .* entered/u.test(text)) : [];
    return { sent: ben?.request?.hourLines, said };
  };
  const hours = ["No hours were entered. Enter them, or 0 if there were none."];
  expect(after({ hours: null })).toMatchObject({ sent: [{ hours: 0, amount: 0 }], said: hours });
  expect(after({ hours: 0 })).toMatchObject({ sent: [{ hours: 0, amount: 0 }], said: [] });
  const rate = ["No hourly rate was entered, so these hours pay nothing. Enter it."];
  expect(after({ rate: null })).toMatchObject({ sent: [{ rate: 0, amount: 0 }], said: rate });
  expect(after({ rate: 0 })).toMatchObject({ sent: [{ rate: 0, amount: 0 }], said: [] });
  const typedBeside = typed(rowsPrepared(ticked(opened(STAFF, PAYDAY), "ben", "normal")), "ben", {
    hourlyPrice: null,
  });
  const worked = workedRowsOf(typedBeside, { rates: config, today: PAYDAY, t: texts.en });
  expect(worked.flatMap((one) => warningTexts(one))).toEqual(rate);
});

test("a leaver has the hours of the file once ticked", () => {
  const leavingDetails = { status: true, dateOfLeaving: "2026-10-21" };
  const palInfo = {
    leavingDateReported: true,
    finalAccepted: true,
    leavingDate: "2026-10-21",
    finalPayDate: "2026-10-23",
  };
  const left = asSent({ ...BEN, payrollType: "W1", leavingDetails, palInfo } as PayrollCreateRow);
  const taken = hoursTaken(opened([left], PAYDAY), [hoursOf("ben", 23.4)], FILE);
  expect([...taken.ticks]).toEqual([]);
  expect(taken.imports[0]?.skipped).toMatchObject([{ employeeId: "ben", code: "NOT_SELECTABLE" }]);
  const withBen = ticked(taken, "ben", "normal");
  const { rows } = rowsPrepared(withBen);
  expect(rows).toMatchObject([{ workingHours: 23.4, pal: { type: "irregular" } }]);
  const [before, after] = [taken, withBen].map((state) => notAddedReasons(state, texts.en));
  expect([before?.get("ben"), after?.get("ben")]).toEqual(["Left on 21/10/2026", undefined]);
  expect(hoursTaken(withBen, [hoursOf("ben", 20)], FILE).imports[0]?.skipped).toEqual([]);
});

test("whoever an import can't add is named with what the record lacks, or who has paid", () => {
  const starter = asSent({ ...payFacts({ taxCode: "" }), _id: "dan" });
  const reasons = notAddedReasons(opened([...STAFF, starter], PAYDAY), texts.en);
  expect([...reasons]).toEqual([
    ["cal", "Already paid this period (sent to HMRC)"],
    ["dan", "No tax code"],
  ]);
});

test("hours from the phone say which pay of a file goes with their hours", () => {
  const bonusLine = { kind: "bonus" as const, amount: 50 };
  const hours = hoursOf("ben", 90);
  const rows = [{ ...hours, hourLines: [...hours.hourLines, overtimeOf(4), bonusLine] }];
  const fromFile = hoursTaken(opened(STAFF, PAYDAY), rows, FILE);
  const people = [
    { employeeId: "ben", name: "Ben Ash" },
    { employeeId: "ann", name: "Ann Reed" },
  ];
  const namedIn = (state: RunState) => replacedExtras(importedRowsOf(state), people);
  expect(namedIn(fromFile)).toEqual([{ name: "Ben Ash", pounds: 84 }]);
  const phone = { ...FILE, importId: "phone", isFromPhone: true };
  const fromPhone = [{ ...hoursOf("ben", 95), timesheetImportId: "phone" }];
  const onStep1 = rowsPrepared(hoursTaken(fromFile, fromPhone, phone));
  // On step 2, an edited bonus stays as it is.
  const edited = typed(rowsPrepared(fromFile), "ben", (row) =>
    withLineTyped(row, 2, { amount: 70 }),
  );
  const onStep2 = hoursTaken(edited, fromPhone, phone);
  expect(namedIn(onStep1)).toEqual([]);
  const paid = { workingHours: 95, overtimePay: null };
  expect(onStep1.rows).toMatchObject([{ ...paid, bonus: 50 }]);
  expect(onStep2.rows).toMatchObject([{ ...paid, bonus: 70 }]);
  for (const {
    rows: [row = {}],
  } of [onStep1, onStep2])
    expect(importIdsOf(row)).toEqual(["phone", "i"]);
  // Overtime of a sheet without hours stays on both steps.
  const sheet = [{ ...hours, hourLines: [overtimeOf(4)] }];
  const late = hoursTaken(opened(STAFF, PAYDAY), sheet, FILE);
  expect(namedIn(late)).toEqual([]);
  for (const state of [late, rowsPrepared(late)]) {
    const { rows: after } = rowsPrepared(hoursTaken(state, fromPhone, phone));
    expect(after).toMatchObject([{ workingHours: 95, overtimePay: 84 }]);
  }
});

test.each<[string, string | undefined, string, number, boolean]>([
  ["bonuses, and then tips", "Name,Bonus", "Name,Tips", 12, true],
  ["a corrected list", "Name,Bonus", "Name,Bonus", 60, false],
  ["the same bonuses with a reason", "Name,Bonus", "Name,Bonus,For", 50, false],
  ["a pay run made again", undefined, "Name,Tips", 12, false],
])("two lists of extra pay: %s", (_case, headings, later, pounds, areBothPaid) => {
  const listOf = (importId: string, amount: number) => ({
    ...hoursOf("ben", 0),
    timesheetImportId: importId,
    hourLines: [{ kind: "bonus" as const, amount }],
  });
  const first = hoursTaken(opened(STAFF, PAYDAY), [listOf("a", 50)], {
    ...FILE,
    importId: "a",
    headings,
  });
  const second = { ...FILE, importId: "b", headings: later };
  const state = hoursTaken(first, [listOf("b", pounds)], second);
  const paid = importedRowsOf(state)
    .get("ben")
    ?.hourLines.map(({ amount }) => amount);
  expect(paid).toEqual(areBothPaid ? [50, pounds] : [pounds]);
  const last = state.imports.at(-1);
  // The user sees the choice, and can change it.
  expect(last && filesBefore(state.imports, last)).toHaveLength(1);
});

test("a bonus is gone if a later file with bonuses has only the salary", () => {
  const [ben, cal] = ["ben", "cal"].map((id) => ({
    ...hoursOf(id, 0),
    hourLines: [{ kind: "bonus" as const, amount: 50 }],
  }));
  const staff = [ann(), BEN, { ...CAL, recentPayrolls: [] }];
  const first = hoursTaken(
    opened(staff, PAYDAY),
    [ben, cal].flatMap((row) => row ?? []),
    FILE,
  );
  const corrected = { ...FILE, importId: "later", salaries: ["ann", "cal"] };
  const { imports } = hoursTaken(first, ben ? [ben] : [], corrected);
  expect([...importedRowsOf({ imports }).keys()]).toEqual(["ben"]);
  expect(replacedPay(imports)).toMatchObject([{ part: "amounts", employeeIds: ["ben", "cal"] }]);
});

test.each([
  [{ bonus: 500 }, true],
  [{ workingHours: 10 }, true],
  [{ visibleFields: ["bonus" as const], bonus: null }, undefined],
  [{ lateReason: "G" }, undefined],
])("a payment knows whether pay was entered in it: %o", (change, isTyped) => {
  const { rows } = typed(prepared(), "ben", change);
  expect(rows.map((row) => row.isTyped)).toEqual([undefined, isTyped]);
});

test("the answer that nothing has to be changed can be taken back", () => {
  const payday = "2026-12-31";
  const ill = afterPayday({ ...payFacts(), ...sickOn("2026-11-23", null) }, "2026-11-27");
  const tom = asSent({ ...ill, ...sickOn("2026-11-23", "2026-11-25") });
  const { _id: id } = tom;
  const saidIn = (state: RunState) =>
    workedRowsOf(state, { rates: config, today: payday, t: texts.en }).map((worked) => ({
      asked: warningsOf(worked, "review", texts.en).map(({ advice }) => advice?.about),
      answered: answeredWarnings(worked, texts.en).map(({ advice }) => advice?.about),
    }));
  const about = "endedSickness 82745";
  const start = rowsPrepared(ticked(opened([tom], payday), id, "normal"));
  expect(saidIn(start)).toEqual([{ asked: [about], answered: [] }]);
  const answered = adviceSettled(start, id, { about });
  expect(saidIn(answered)).toEqual([{ asked: [], answered: [about] }]);
  expect(saidIn(adviceReopened(answered, id, about))).toEqual(saidIn(start));
  const pressed = adviceSettled(start, id, { about, salary: 827.45 });
  expect(saidIn(pressed)).toEqual([{ asked: [], answered: [] }]);
});

test("going back to step 1 asks first if something was typed", () => {
  const asked = steppedTo(bonus(prepared()), "employees");
  expect(asked).toMatchObject({ step: "details", asksToGoBack: true });
  expect(wentBack(asked, false)).toEqual(bonus(prepared()));
  expect(wentBack(asked, true)).toMatchObject({ step: "employees", hasEdits: false });
  expect(steppedTo(prepared(), "employees")).toMatchObject({ step: "employees" });
});

test("ticked people and taken hours would be lost, but not a look at another month", () => {
  const start = opened(STAFF, PAYDAY, "ann");
  const withBen = ticked(start, "ben", "normal");
  const taken = hoursTaken(start, [hoursOf("ann", 90)], FILE);
  const isLost = (state: RunState) => hasChoices(state, start);
  expect([withBen, rowsPrepared(withBen), taken].map(isLost)).toEqual([true, true, true]);
  const looked = paydayMoved(start, "2026-11-27");
  expect([ticked(withBen, "ben", null), rowsPrepared(start), looked].map(isLost)).toEqual([
    false,
    false,
    false,
  ]);
});

test("a tick outlives a payday that doesn't allow it, but not the way to step 2", () => {
  const state = paydayMoved(ticked(opened(STAFF, "2026-11-27"), "cal", "normal"), PAYDAY);
  expect(rowsPrepared(ticked(state, "ann", "normal")).ticks).toEqual(new Map([["ann", "normal"]]));
  expect(rowsPrepared(paydayMoved(state, "2026-11-27")).rows).toHaveLength(1);
});

test("an interrupted run opens where it was, on today's records", () => {
  const state = reopened(interruptedRunOf(bonus(prepared())), [ann({ fixedSalary: 42_000 }), BEN]);
  expect(state).toMatchObject({ step: "details", hasEdits: true, paymentDate: PAYDAY });
  expect(shownOf(state).pay).toEqual(["ann 3500 500", "ben 160"]);
});

test("the review waits for hours by week that don't add up, and the run is sent as it was worked out", () => {
  const surroundings = { rates: config, today: PAYDAY, t: texts.en };
  const state = bonus(prepared());
  const worked = workedRowsOf(state, surroundings);
  expect(detailsLeft(state, worked).step).toBe("review");
  const split = worked[1]?.split;
  const moved = typed(state, "ben", (row) => (split ? typeWeek(row, split, 0, "0") : {}));
  const unbalanced = detailsLeft(moved, workedRowsOf(moved, surroundings));
  expect(unbalanced).toMatchObject({ step: "details", activeId: "ben" });
  expect(newPayRunOf(state, worked, { schemeCeased: null })).toMatchObject({
    employees: [
      { employeeId: "ann", calculatedValues: { grossSalary: 3500 } },
      { employeeId: "ben", calculatedValues: { grossSalary: 2240 } },
    ],
    paymentDate: PAYDAY,
    multi: true,
    finalSubmission: "none",
  });
});
