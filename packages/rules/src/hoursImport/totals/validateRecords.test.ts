import type { ImportedRow, RowEntry } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { config, nmwBlocks } from "../../taxYear/taxYearConfig.ts";
import type { ImportEmployee } from "../people/checkedHours.ts";
import { phoneTotals } from "./employeeTotals.ts";
import { HoursValidation, importSummary, type ValidationFacts } from "./validateRecords.ts";

const joan: ImportEmployee = {
  _id: "joan",
  firstName: "Joan",
  lastName: "Baker",
  payrollId: "E12",
  nicNumber: "AB123456C",
  dateOfBirth: "1990-01-01",
  salaryType: "hourly",
  hourlyPrice: 15,
  hoursBand: "D",
};
const sam = { ...joan, _id: "sam", firstName: "Sam", payrollId: "E13", nicNumber: "AB654321D" };

function hours(kind: RowEntry["kind"], centi: number, changes: Partial<RowEntry> = {}): RowEntry {
  const entry = { kind, code: null, ratePence: null, multiplier: null, amountPence: null };
  return { ...entry, centi, ...changes };
}

let lastRow = 1;
function row(changes: Partial<ImportedRow> = {}): ImportedRow {
  lastRow += 1;
  return {
    rowNo: lastRow,
    payrollId: "E12",
    nino: null,
    displayName: null,
    date: "2026-10-19",
    start: null,
    end: null,
    periodStart: null,
    periodEnd: null,
    entries: [hours("normal", 800)],
    issues: [],
    ...changes,
  };
}

function validate(records: readonly ImportedRow[], facts: Partial<ValidationFacts> = {}) {
  const validation = new HoursValidation({
    period: { start: "2026-10-19", end: "2026-10-25", freq: "W1" },
    employees: [joan, sam],
    otherCompanyByNino: new Map(),
    nmwBlocks: nmwBlocks(config),
    ...facts,
  });
  const rows = validation.validateRecords(records);
  const employees = [...validation.employeeTotals()];
  return { rows, employees, summary: importSummary(validation.rowCounts, employees) };
}

/** The issues of the single employee in these rows. */
function issuesOf(
  records: readonly ImportedRow[],
  employee: Partial<ImportEmployee> = {},
  facts: Partial<ValidationFacts> = {},
) {
  const { employees } = validate(records, { employees: [{ ...joan, ...employee }], ...facts });
  return (employees[0]?.issues ?? []).map(({ code, level, params }) => ({
    code,
    level,
    ...params,
  }));
}

describe("a row belongs to", () => {
  test.each<[string, Partial<ImportedRow>, string | null, string?]>([
    ["the payroll ID, in any case", { payrollId: " e12 " }, "joan"],
    ["the NI number, with or without its letter", { payrollId: null, nino: "AB654321" }, "sam"],
    ["both", { nino: "AB123456" }, "joan"],
    ["nobody by a name alone", { payrollId: null, displayName: "Joan Baker" }, null, "UNMATCHED"],
    ["nobody when they disagree", { nino: "AB654321D" }, null, "ID_NINO_CONFLICT"],
    ["nobody with somebody else's number", { nino: "CE111111A" }, null, "ID_NINO_CONFLICT"],
  ])("%s", (_name, changes, employeeId, code) => {
    const [matched] = validate([row(changes)]).rows;
    expect(matched?.employeeId).toBe(employeeId);
    expect(matched?.issues.map((issue) => issue.code)).toEqual(code ? [code] : []);
  });

  test("an ID in another form, unless somebody has it as the file writes it", () => {
    const staff = ["0012", "13", "0013"].map((payrollId) => ({
      ...joan,
      _id: payrollId,
      payrollId,
    }));
    const leaver = { ...joan, _id: "left", payrollId: "14", status: "inactive" } as const;
    const employees = [...staff, leaver, { ...joan, _id: "014", payrollId: "014" }];
    const { rows } = validate(
      ["12", "13", "00013", "14"].map((payrollId) => row({ payrollId })),
      { employees },
    );
    expect(rows.map(({ employeeId, issues }) => employeeId ?? issues[0]?.code)).toEqual([
      "0012",
      "13",
      "ID_AMBIGUOUS",
      "left",
    ]);
  });

  test("nobody, and isn't shown, if it has only the total of other rows", () => {
    const other = { payrollId: null, date: null, entries: [hours("normal", 1600)] };
    const total = { ...other, hasOnlyNumbers: true } as const;
    const coded = { ...total, entries: [hours("holiday", 1600, { code: "Holiday" })] };
    expect(validate([row(), row(), row(total)]).rows).toHaveLength(2);
    expect(validate([row(), row(), row(coded)]).rows).toHaveLength(3);
    expect(validate([row(), row(), row(other)]).rows).toHaveLength(3);
  });

  test("nobody if two employees share its identifier", () => {
    const twins = [joan, { ...joan, _id: "twin" }];
    const codes = validate([row(), row({ payrollId: "E99", nino: "AB123456C" })], {
      employees: twins,
    }).rows.map(({ issues }) => issues[0]?.code);
    expect(codes).toEqual(["ID_AMBIGUOUS", "NINO_AMBIGUOUS"]);
  });

  test("an employee whose record lacks the number", () => {
    const unnumbered = { ...joan, nicNumber: "" };
    const { rows } = validate([row({ nino: "CE111111A" })], { employees: [unnumbered] });
    expect(rows[0]?.status).toBe("matched");
  });

  test("another payroll of the user, which is named", () => {
    const { rows } = validate([row({ payrollId: null, nino: "CE111111A" })], {
      otherCompanyByNino: new Map([["CE111111", "Bakery Ltd"]]),
    });
    expect(rows[0]).toMatchObject({
      status: "unmatched",
      issues: [{ code: "UNMATCHED", level: "info", params: { company: "Bakery Ltd" } }],
    });
  });
});

test("of the rows of words, those with a name are listed, without a false reason", () => {
  const wordy = (words: string) => row({ payrollId: words, words, entries: [] });
  const { rows, summary } = validate([wordy("Kitchen"), row(), wordy("Sick"), wordy("Joan Baker")]);
  expect(rows.map(({ words, status, issues }) => [words, status, issues.length])).toEqual([
    [undefined, "matched", 0],
    ["Joan Baker", "unmatched", 0],
  ]);
  expect(summary).toMatchObject({ rows: 2, unmatched: 1, errors: 0 });
});

test("minutes are summed before rounding to hundredths, and the days add up to the total", () => {
  const days = ["2026-10-19", "2026-10-20", "2026-10-21"];
  const shifts = days.map((date) =>
    row({ date, entries: [hours("normal", 0, { centi: undefined, minutes: 440 })] }),
  );
  const [total] = validate(shifts).employees;
  expect(total?.entries).toMatchObject([{ kind: "normal", centi: 2200 }]);
  expect(total?.normalDays?.map(({ centi }) => centi)).toEqual([733, 734, 733]);
  expect(total?.rowNos).toEqual(shifts.map(({ rowNo }) => rowNo));

  // Each line is paid rounded: 20 minutes of two kinds of work are twice 0.33 hours, and the day has 0.66.
  const job = (code: string) => hours("normal", 0, { centi: undefined, minutes: 20, code });
  const [jobs] = validate([row({ entries: [job("Bar"), job("Kitchen")] })]).employees;
  expect(jobs?.entries.map(({ centi }) => centi)).toEqual([33, 33]);
  expect(jobs?.normalDays).toEqual([{ date: "2026-10-19", centi: 66 }]);
});

test("an employee in every row of a long file has complete sums and a capped list of rows", () => {
  const [total] = validate(
    Array.from({ length: 10_000 }, () => row({ entries: [hours("normal", 1)] })),
  ).employees;
  expect(total?.entries[0]).toMatchObject({ centi: 10_000 });
  expect([total?.rowNos.length, total?.entries[0]?.rows?.length]).toEqual([2_000, 2_000]);
});

test("hours go together when their code, rate and multiplier are the same, however written", () => {
  const overtime = (multiplier: string | number, code: string | null = null) =>
    hours("overtime", 100, { multiplier, code, ratePence: 1500 });
  const entries = [overtime(1.5), overtime("3/2"), overtime("1.50"), overtime(2), overtime(2, "A")];
  const [total] = validate([row({ entries })]).employees;
  expect(total?.entries.map(({ centi, multiplier }) => [centi, multiplier])).toEqual([
    [300, 1.5],
    [100, 2],
    [100, 2],
  ]);
});

test("somebody with two rows for the same time is named, if the file has one row an employee", () => {
  const answer = (changes: Partial<ImportedRow> = {}) =>
    row({ date: null, entries: [hours("normal", 2000)], ...changes });
  const week = { periodStart: "2026-10-19", periodEnd: "2026-10-25" } as const;
  const twice = [answer(), answer({ entries: [] }), answer(), answer(week)];
  expect(issuesOf(twice, {}, { layout: "summary" })).toEqual([
    { code: "ROWS_ADDED", level: "warning", rows: 2 },
  ]);
  expect(issuesOf(twice, {}, { layout: "lines" })).toEqual([]);
  expect(issuesOf([answer(week), answer()], {}, { layout: "summary" })).toEqual([]);
  const sent = (["2026-10-23", "2026-10-24"] as const).map((date) => answer({ date }));
  expect(issuesOf(sent, {}, { layout: "summary" })).toMatchObject([{ code: "ROWS_ADDED" }]);
});

test("a last row with the sum of a person's others is asked about", () => {
  const rowsOf = (...centi: number[]) =>
    centi.map((one) => row({ date: null, entries: [hours("normal", one)] }));
  const told = (...centi: number[]) =>
    issuesOf(rowsOf(...centi), {}, { layout: "summary" }).filter((issue) => "hours" in issue);
  expect(told(2000, 1800, 3800)).toMatchObject([{ code: "ROWS_ADDED", hours: 38 }]);
  expect(told(2000, 1800, 3800, 1000)).toEqual([]);
  expect(told(2000, 2000)).toEqual([]);
});

test("somebody whose shift is in the file twice is named, and whose shifts overlap", () => {
  const premium = [hours("normal", 800, { code: "Nights" })];
  const shifts = [540, 540, 1_100].map((start) => row({ start }));
  const others = [row(), row(), row({ start: 540, entries: premium }), row({ start: 1_020 })];
  expect(issuesOf([...shifts, row({ start: 540, date: "2026-10-20" })])).toEqual([
    { code: "SHIFT_REPEATED", level: "warning", days: ["2026-10-19"] },
  ]);
  expect(issuesOf([...others, row({ start: 540 })]).map(({ code }) => code)).toEqual([
    "DAY_OVER_24_HOURS",
  ]);
  // The first ends at 17:00, and the night shift at 06:00 on the next day.
  const night = row({ start: 1_320 });
  const early = row({ start: 300, date: "2026-10-20" });
  expect(issuesOf([row({ start: 540 }), row({ start: 960 }), night, early])).toEqual([
    { code: "SHIFT_REPEATED", level: "warning", days: ["2026-10-19", "2026-10-20"] },
  ]);
});

test("a shift whose length is in doubt is named, unless a salary pays it", () => {
  const issues = [{ code: "SHIFT_LONG", level: "warning", params: {} } as const];
  const shifts = [row({ issues }), row({ date: "2026-10-20" })];
  expect(issuesOf(shifts)).toEqual([
    { code: "SHIFT_LONG", level: "warning", days: ["2026-10-19"] },
  ]);
  const salaried = { salaryType: "fixed", fixedSalary: 30_000 } as const;
  expect(issuesOf(shifts, salaried).map(({ code }) => code)).not.toContain("SHIFT_LONG");
});

test.each<[number[], string[]]>([
  [
    [3_730, 730, 800],
    ["37.30", "37:30"],
  ],
  [[745], ["7.45", "7:45"]],
  [[3_730, 750], []],
  [
    [812, 701, 642, 855, 733, 720, 659, 805, 850, 716, 827],
    ["8.12", "8:12"],
  ],
  [[800, 700], []],
])("hours of %j hundredths may be hours and minutes: %j", (all, asked) => {
  const records = all.map((centi) => row({ date: null, entries: [hours("normal", centi)] }));
  const found = issuesOf(records).flatMap((issue) =>
    issue.code === "HOURS_OR_MINUTES" ? [issue] : [],
  );
  expect(found.flatMap((issue) => Object.values(issue).slice(2))).toEqual(asked);
});

test("hours from the clock are named with the amount beside them, unless it is their total", () => {
  const issues = [{ code: "HOURS_FROM_CLOCK", level: "warning" as const, params: {} }];
  const sleepIn = (pounds: number) => {
    const amount = hours("bonus", 0, { centi: undefined, amountPence: pounds * 100 });
    return row({
      issues,
      entries: [hours("normal", 0, { centi: undefined, minutes: 540 }), amount],
    });
  };
  const named = { code: "HOURS_FROM_CLOCK", level: "warning", hours: 18, amount: 80 };
  expect(issuesOf([sleepIn(40), { ...sleepIn(40), date: "2026-10-20" }])).toContainEqual(named);
  expect(issuesOf([sleepIn(135)]).map(({ code }) => code)).toEqual(["BONUS_EQUALS_PAY"]);
});

test.each([
  ["isHidden", "ROWS_HIDDEN"],
  ["isCrossedOut", "ROWS_CROSSED_OUT"],
] as const)("somebody with hours in rows that the spreadsheet marks is named: %s", (mark, code) => {
  const records = [row(), row({ [mark]: true }), row({ [mark]: true, entries: [] })];
  expect(issuesOf(records)).toEqual([{ code, level: "warning", rows: 1 }]);
});

test("rows with an error are left out, and their employee gets an issue", () => {
  const error = { code: "HOURS_INVALID", level: "error" as const, params: {} };
  const { rows, employees, summary } = validate([
    // Only what its employee is told counts as a problem.
    row({ issues: [{ ...error, level: "warning" }] }),
    row({ issues: [error] }),
    row({ date: "2026-10-26" }),
    row({ payrollId: "E99" }),
  ]);
  expect(rows.map(({ status }) => status)).toEqual(["matched", "error", "error", "unmatched"]);
  expect(rows[2]?.issues).toMatchObject([
    { code: "OUTSIDE_PERIOD", params: { date: "2026-10-26" } },
  ]);
  expect(employees[0]).toMatchObject({
    entries: [{ centi: 800 }],
    issues: [{ code: "ROWS_LEFT_OUT", level: "warning", params: { rows: 2 } }],
    applicable: true,
  });
  const counts = { rows: 4, matched: 1, unmatched: 1, errors: 2, warnings: 1 };
  const ready = { applicable: 1, applicableAtFileRates: 1 };
  expect(summary).toMatchObject({ ...counts, employees: 1, ...ready });
});

test("a day is a sick day only if no other part of the file has work for it", () => {
  const saysSick = { code: "COLUMN_NOT_IMPORTED", level: "warning", params: {} } as const;
  const visit = { entries: [hours("normal", 400)] };
  const off = { start: "2026-10-19", end: "2026-10-20" };
  const validation = new HoursValidation({
    period: { start: "2026-10-19", end: "2026-10-25", freq: "W1" },
    employees: [{ ...joan, statutorySickPay: { absences: [off] } }],
    otherCompanyByNino: new Map(),
    nmwBlocks: nmwBlocks(config),
  });
  const days = ["2026-10-19", "2026-10-20"] as const;
  const first = row({ ...visit, date: days[0], saysSick });
  const sick = days.map((date) => row({ ...visit, date, saysSick }));
  validation.validateRecords([first, ...sick]);
  validation.validateRecords([row({ ...visit, date: days[1] })]);
  const [totals] = validation.employeeTotals();
  expect(totals).toMatchObject({
    sickDays: [days[0]],
    rowNos: [0, 1, 2, 3].map((n) => first.rowNo + n),
  });
  expect(totals?.entries).toMatchObject([
    { kind: "normal", centi: 800 },
    { kind: "sick", centi: 800 },
  ]);
});

test("rows that are left out only for their days are named by these", () => {
  const days = ["2026-10-19", "2026-10-13", "2026-10-12"] as const;
  const { employees } = validate(days.map((date) => row({ date })));
  expect(employees[0]?.issues).toMatchObject([
    { code: "ROWS_LEFT_OUT", params: { rows: 2, days: ["2026-10-13", "2026-10-12"] } },
  ]);
});

test("a salary covers normal and holiday hours; overtime is paid in addition", () => {
  const entries = [
    hours("normal", 3750),
    hours("holiday", 750),
    hours("overtime", 200, { multiplier: 1.5, ratePence: 2000 }),
  ];
  const salaried = { ...joan, salaryType: "fixed" as const, fixedSalary: 30_000 };
  const [total] = validate([row({ date: null, entries })], { employees: [salaried] }).employees;
  expect(total?.entries.map(({ dropped = false }) => dropped)).toEqual([true, true, false]);
  expect(total?.applicable).toBe(true);
  const [alone] = validate([row()], { employees: [salaried] }).employees;
  expect(alone?.applicable).toBe(false);
});

describe("an amount that is only the total of its row isn't paid", () => {
  const amount = (pounds: number, kind: "bonus" | "commission" = "bonus") =>
    hours(kind, 0, { centi: undefined, amountPence: pounds * 100 });
  const normal = hours("normal", 800);
  const overtime = hours("overtime", 200, { multiplier: 1.5 });
  const salary = { salaryType: "fixed" as const, fixedSalary: 52_000 };
  test.each<[string, RowEntry[], boolean[], Partial<ImportEmployee>?]>([
    ["at the record's rate", [normal, amount(120)], [true]],
    ["at the file's rate", [{ ...normal, ratePence: 1650 }, amount(132)], [true]],
    ["with overtime", [normal, overtime, amount(165)], [true]],
    ["with a real bonus beside it", [normal, amount(120), amount(50)], [true, false]],
    ["that includes a commission", [normal, amount(30, "commission"), amount(150)], [false, true]],
    [
      "of hours in minutes, rounded by the file",
      [{ ...normal, centi: undefined, minutes: 440 }, amount(109.95)],
      [true],
    ],
    ["for a salary", [normal, amount(1000)], [true], salary],
    [
      "for a salary and overtime",
      [normal, { ...overtime, ratePence: 2000 }, amount(1060)],
      [true],
      salary,
    ],
    ["but another amount is", [normal, amount(100)], [false]],
    ["but a bonus without hours is", [amount(120)], [false]],
  ])("%s", (_case, entries, dropped, changes = {}) => {
    const employees = [{ ...joan, ...changes }];
    const [total] = validate([row({ date: null, entries })], { employees }).employees;
    const amounts = total?.entries.filter(({ amountPence }) => amountPence);
    expect(amounts?.map((entry) => entry.dropped === true)).toEqual(dropped);
    const isNamed = total?.issues.some(({ params }) => params["dropped"] === true);
    expect(isNamed).toBe(dropped.includes(true));
  });

  test("and an amount that differs is questioned if the column is a total for others", () => {
    const entries = (pounds: number) => [normal, amount(pounds)];
    const records = [
      row({ entries: entries(120) }),
      row({ payrollId: "E13", entries: entries(128) }),
    ];
    const [, other] = validate(records).employees;
    expect(other?.issues).toMatchObject([{ params: { amount: 128, differs: true } }]);
  });

  test.each<[string, ImportedRow[], object[]]>([
    [
      "in a row beside others whose total is known",
      [row({ entries: [normal, amount(120)] }), row({ entries: [hours("sick", 800), amount(50)] })],
      [
        { amount: 50, differs: true },
        { amount: 120, dropped: true },
      ],
    ],
    [
      "at last year's rate",
      [row({ entries: [normal, amount(112)] })],
      [{ amount: 112, differs: true }],
    ],
    ["that is small", [row({ entries: [normal, amount(20)] })], []],
  ])("and an amount is questioned that may be a total: %s", (_case, records, params) => {
    const [total] = validate(records).employees;
    const found = total?.issues.filter(({ code }) => code === "BONUS_EQUALS_PAY");
    expect(found?.map((issue) => issue.params)).toEqual(params);
  });

  test("and a bonus in a row of its own is paid, with a question", () => {
    const records = [row(), row({ entries: [{ ...amount(120), code: "Christmas" }] })];
    const [total] = validate(records).employees;
    expect(total?.entries.map(({ dropped }) => dropped)).toEqual([undefined, undefined]);
    expect(total?.issues).toMatchObject([{ code: "BONUS_EQUALS_PAY", params: { amount: 120 } }]);
  });
});

test("hours from the phone are checked like those of a file", () => {
  const facts = {
    period: { start: "2026-10-19", end: "2026-10-25", freq: "W1" as const },
    paidHours: new Map([["sam", [{ run: "PR-1" }]]]),
    nmwBlocks: nmwBlocks(config),
  };
  expect(phoneTotals(joan, 3000, facts)).toMatchObject({
    applicable: true,
    issues: [],
    rowNos: [],
  });
  expect(phoneTotals(sam, 3000, facts).issues).toMatchObject([{ code: "OPEN_PAYROLL" }]);
  const cheap = phoneTotals({ ...joan, hourlyPrice: 10 }, 3000, facts);
  expect(cheap).toMatchObject({ applicable: false, issues: [{ code: "BELOW_NMW" }] });
  expect(phoneTotals({ ...joan, salaryType: "fixed" }, 3000, facts).applicable).toBe(false);
  const monthly = phoneTotals({ ...joan, payrollType: "M1" }, 3000, facts);
  expect(monthly).toMatchObject({ applicable: false, issues: [{ code: "OTHER_FREQUENCY" }] });
  const salaried = { ...joan, payrollType: "M1", salaryType: "fixed" } as const;
  expect(phoneTotals(salaried, 3000, facts).issues).toMatchObject([{ code: "BELOW_NMW_SALARIED" }]);
});

describe("a clerk is told", () => {
  test("of other rates, and of those that are missing", () => {
    const paidAt = (ratePence: number) => row({ entries: [hours("normal", 100, { ratePence })] });
    expect(issuesOf([paidAt(1600)])).toEqual([
      { code: "RATE_DIFFERS", level: "warning", file: 16, record: 15 },
    ]);
    expect(issuesOf([paidAt(1600), paidAt(1700)])[0]).toMatchObject({ file: [16, 17] });
    expect(issuesOf([row()], { hourlyPrice: 0 })).toEqual([
      { code: "NO_RATE", level: "error", kind: "normal" },
    ]);
    // Nobody is ready whom the pay run would refuse.
    const [total] = validate([row({ entries: [hours("overtime", 100)] })]).employees;
    expect(total).toMatchObject({ applicable: false, issues: [{ code: "MULTIPLIER_MISSING" }] });
  });

  test.each<[string, Partial<RowEntry>[], [number | null, unknown], string[]]>([
    ["times the record's", [{ ratePence: 2250, multiplier: 1.5 }], [1500, 1.5], []],
    ["without a multiplier", [{ ratePence: 2000 }], [1500, "4/3"], []],
    [
      "times the normal rate of the file",
      [
        { ratePence: 2475, multiplier: 1.5 },
        { kind: "normal", ratePence: 1650 },
      ],
      [1650, 1.5],
      ["RATE_DIFFERS"],
    ],
    ["the record's own", [{ ratePence: 1500, multiplier: 1.5 }], [1500, 1.5], []],
    [
      "that nothing explains",
      [{ ratePence: 2100, multiplier: 1.5 }],
      [2100, 1.5],
      ["RATE_DIFFERS", "OVERTIME_RATE"],
    ],
    ["and none", [{ ratePence: 1500 }], [1500, undefined], ["MULTIPLIER_MISSING"]],
  ])("of overtime at a rate %s", (_case, changes, [ratePence, multiplier], codes) => {
    const entries = changes.map((change) => hours("overtime", 700, change));
    const [total] = validate([row({ date: null, entries })]).employees;
    expect(total?.entries[0]).toMatchObject({ ratePence, ...(multiplier ? { multiplier } : {}) });
    expect(total?.issues.map(({ code }) => code)).toEqual(codes);
  });

  test("of days long before the payday, but not of hours that are paid a month later", () => {
    const older = (payDate: Day) =>
      issuesOf([row()], {}, { payDate }).filter(({ code }) => code === "HOURS_OLDER");
    expect(older("2026-11-30")).toEqual([]);
    expect(older("2026-12-31")).toMatchObject([{ text: "2026-10-19" }]);
  });

  test("of no unclear overtime if the file has the multipliers", () => {
    const entries = [hours("overtime", 700, { ratePence: 2100, multiplier: 1.5 })];
    const codes = issuesOf([row({ entries })], {}, { hasMultipliers: true });
    expect(codes.map(({ code }) => code)).toEqual(["RATE_DIFFERS"]);
  });

  test("of names that the clerk has chosen, if the hours can also be somebody else's", () => {
    const left = (dateOfLeaving: string) => {
      const leavingDetails = { status: true, dateOfLeaving };
      return { ...joan, _id: "namesake", status: "inactive" as const, leavingDetails };
    };
    const doubts = (names: readonly string[], other: ImportEmployee = sam) => {
      const people = new Map(names.map((name) => [name.toLowerCase(), joan]));
      const rows = names.map((displayName) => row({ displayName, date: null }));
      const facts = { people, employees: [joan, other], layout: "summary" as const };
      const { employees } = validate(rows, facts);
      return employees.flatMap(({ issues }) => issues.map(({ code, params }) => [code, params]));
    };
    const name = "Joan Baker";
    expect(doubts([name, "BAKER, Joan"])).toEqual([["ROWS_ADDED", { rows: 2, isOneName: true }]]);
    expect(doubts([name, "Jo"])).toEqual([["NAME_DIFFERS", { name: "Jo", other: name }]]);
    expect(doubts([name], left("2026-10-18"))).toEqual([]);
    expect(doubts([name], left("2026-10-20"))).toEqual([
      ["NAME_DIFFERS", { name, isShared: true }],
    ]);
  });

  test("of somebody else's name beside the payroll ID", () => {
    const named = (...names: string[]) =>
      issuesOf(names.map((displayName) => row({ displayName, date: null }))).map(
        ({ code }) => code,
      );
    expect(named("BAKER, J", "Joanna Baker-Low", "J.B.", "Jöan")).toEqual([]);
    expect(named("Joan Baker", "Małgorzata Zielińska")).toEqual(["NAME_DIFFERS"]);
    const family = ["Jill", "Tim"].map((firstName, index) => {
      return { ...joan, _id: firstName, payrollId: `E2${index}`, firstName };
    });
    const codesFor = (displayName: string) => {
      const { employees } = validate([row({ displayName, date: null })], {
        employees: [joan, ...family],
      });
      return employees.map(({ name, issues }) => [name, issues[0]?.code]);
    };
    expect(codesFor("BAKER, Jill")).toEqual([["Joan Baker", "NAME_DIFFERS"]]);
    expect(codesFor("T Baker")).toEqual([["Joan Baker", "NAME_DIFFERS"]]);
    expect(codesFor("J Baker")).toEqual([["Joan Baker", undefined]]);
    // The NI number says that she has married.
    expect(issuesOf([row({ displayName: "Mrs Low", nino: "AB123456C" })])).toEqual([]);
  });

  test("of sick days that the record doesn't hold", () => {
    const sick = (date: string | null) => row({ date, entries: [hours("sick", 800)] });
    const absences = [{ start: "2026-10-21", end: null }];
    const toldOf = (...records: Parameters<typeof issuesOf>[0]) =>
      issuesOf([row(), ...records], { statutorySickPay: { absences } });
    expect(toldOf(sick("2026-10-20"), sick("2026-10-22"), sick(null))).toEqual([
      { code: "SICK_NO_ABSENCE", level: "warning", days: ["2026-10-20"] },
      { code: "SICK_NO_DATES", level: "warning" },
    ]);
    // The day without a date is one of the absence.
    expect(toldOf(sick("2026-10-22"), sick(null))).toEqual([]);
  });

  test("of impossible hours, too many lines for a payment, and duplicated pay", () => {
    const long = row({ entries: [hours("normal", 1300)] });
    expect(issuesOf([long, long])).toMatchObject([
      { code: "DAY_OVER_24_HOURS", level: "warning", days: ["2026-10-19"] },
    ]);
    const longer = row({ date: null, entries: [hours("normal", 16_801)] });
    expect(issuesOf([longer])).toMatchObject([{ code: "HOURS_IMPOSSIBLE", level: "error" }]);
    const codes = Array.from({ length: 61 }, (_, code) =>
      hours("normal", 10, { code: `c${code}` }),
    );
    expect(issuesOf([row({ entries: codes })])).toMatchObject([{ code: "TOO_MANY_LINES" }]);
    const total = hours("bonus", 0, { centi: undefined, amountPence: 12_000 });
    expect(issuesOf([row({ entries: [hours("normal", 800), total] })])).toMatchObject([
      { code: "BONUS_EQUALS_PAY", amount: 120 },
    ]);
  });

  test("of a leaver, of an open payroll, of rolled-up pay and of a missing band", () => {
    const leavingDetails = { status: true, dateOfLeaving: "2026-10-18" };
    const facts = { paidHours: new Map([["joan", [{ run: "PR-1" }]]]) };
    const changes = { leavingDetails, holidayBasis: "rolledUp" as const, hoursBand: "" };
    expect(issuesOf([row()], changes, facts)).toEqual([
      { code: "EMPLOYEE_LEFT", level: "warning", leftOn: "2026-10-18" },
      { code: "OPEN_PAYROLL", level: "warning", runs: ["PR-1"] },
      { code: "ROLLED_UP_HOLIDAY", level: "info" },
      { code: "HOURS_BAND_HINT", level: "info", band: "A", hours: 8 },
    ]);
  });
});

describe("the minimum wage", () => {
  const week = (ratePence: number | null = null) =>
    row({ date: null, entries: [hours("normal", 3733, { ratePence })] });

  test("blocks an hourly rate below it", () => {
    // 37.33 hours at exactly 12.71 are paid a penny less than the law's sum.
    expect(issuesOf([week()], { hourlyPrice: 12.71 })).toEqual([]);
    expect(issuesOf([week()], { hourlyPrice: 12.7 })).toEqual([
      {
        code: "BELOW_NMW",
        level: "error",
        basis: "record",
        short: 0.38,
        rate: 12.71,
        band: "21+",
        hours: 37.33,
        pay: 474.09,
        fixedByFileRates: false,
      },
    ]);
  });

  test("may be reached by the file's rates, or missed by them", () => {
    const byFile = issuesOf([week(1300)], { hourlyPrice: 12 });
    expect(byFile.at(-1)).toMatchObject({ code: "BELOW_NMW", fixedByFileRates: true });
    const notByFile = issuesOf([week(1200)]);
    expect(notByFile.at(-1)).toMatchObject({ code: "BELOW_NMW_FILE_RATES", level: "warning" });
    const people = [joan, { ...sam, hourlyPrice: 12 }];
    const rows = [week(1200), { ...week(1300), payrollId: "E13" }];
    const ready = { applicable: 1, applicableAtFileRates: 1 };
    expect(validate(rows, { employees: people }).summary).toMatchObject(ready);
    expect(validate(rows.slice(0, 1)).summary).toMatchObject({
      ...ready,
      applicableAtFileRates: 0,
    });
  });

  test("only warns for a salary, and skips employees who aren't covered", () => {
    const salaried = { salaryType: "fixed" as const, fixedSalary: 20_000 };
    expect(issuesOf([week()], salaried)).toMatchObject([
      { code: "BELOW_NMW_SALARIED", level: "warning" },
    ]);
    expect(issuesOf([week()], { director: { code: "AN" }, hourlyPrice: 1 })).toEqual([
      { code: "NMW_NOT_CHECKED", level: "info", reason: "DIRECTOR_NO_CONTRACT" },
    ]);
    expect(issuesOf([week()], { dateOfBirth: null })).toMatchObject([{ code: "DOB_MISSING" }]);
    expect(issuesOf([week()], {}, { nmwBlocks: [] })).toMatchObject([
      { code: "NMW_RATES_MISSING" },
    ]);
  });
});
