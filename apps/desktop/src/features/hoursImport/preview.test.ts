import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { expect, test } from "vitest";
import { issueText } from "./importTexts.ts";
import {
  absencesToAddOf,
  fileIssues,
  issuesOfColumns,
  issuesOfRow,
  overridableIssue,
  type PreviewEmployee,
  salaryIssues,
  shownIssues,
} from "./preview.ts";
import { texts } from "./texts.ts";

const issue = (code: string, params: ImportIssue["params"] = {}): ImportIssue => ({
  code,
  level: "error",
  params,
});

test("sick days become one absence for each run of days", () => {
  const days = ["2026-10-09", "2026-10-03", "2026-10-04", "2026-10-05"];
  expect(absencesToAddOf([issue("SICK_NO_ABSENCE", { days })])).toEqual([
    { start: "2026-10-03", end: "2026-10-05" },
    { start: "2026-10-09", end: "2026-10-09" },
  ]);
  expect([absencesToAddOf([issue("SICK_NO_DATES")]), absencesToAddOf([])]).toEqual([[], null]);
});

test("a minimum-wage shortfall can be overridden only if it is the one error", () => {
  expect(overridableIssue([issue("BELOW_NMW")], false)).toBeDefined();
  const two = [issue("BELOW_NMW"), issue("HOURS_IMPOSSIBLE")];
  expect(overridableIssue(two, false)).toBeUndefined();
  const atFileRates: ImportIssue[] = [{ ...issue("BELOW_NMW_FILE_RATES"), level: "warning" }];
  expect(overridableIssue(atFileRates, false)).toBeUndefined();
  expect(overridableIssue(atFileRates, true)).toBeDefined();
});

test("the rate of overtime is a question only where the file's rate is paid", () => {
  const shown = (hasRecordRate: boolean, useFileRates: boolean) => {
    return shownIssues([issue("OVERTIME_RATE", { hasRecordRate })], {
      useFileRates,
      useHolidayRates: false,
    }).length;
  };
  expect([shown(true, false), shown(true, true), shown(false, false)]).toEqual([0, 1, 1]);
});

test("a 52-week rate is only worth a word where it is above the usual one", () => {
  const rate = (complete: boolean): ImportIssue => {
    return { ...issue("HOLIDAY_RATE", { rate: 16, weeksUsed: 1, complete }), level: "info" };
  };
  const isHigher = issue("HOLIDAY_RATE_CHECK", { rate: 16, used: 15 });
  const said = [[rate(false)], [rate(false), isHigher], [rate(true), isHigher]].map((issues) =>
    shownIssues(issues, { useFileRates: false, useHolidayRates: true }).map(({ code }) => code),
  );
  const paid = "HOLIDAY_RATE_PAID";
  expect(said).toEqual([[], ["HOLIDAY_RATE", paid], [paid]]);
});

const inSalary = [
  { kind: "normal", centi: 16_250, dropped: true },
  { kind: "bonus", amountPence: 9000, dropped: true },
] as PreviewEmployee["entries"];

test.each<[string, Partial<PreviewEmployee>, string[]]>([
  ["hours that the salary pays", { entries: inSalary, paidPence: 6000 }, ["HOURS_IN_SALARY"]],
  ["nothing but the salary, which is paid", { employeeId: "paid", entries: inSalary.slice(1) }, []],
  ["nothing but the salary, which isn't due", { entries: inSalary }, ["SALARY_NOT_ADDED"]],
  ["no hours yet for somebody paid by the hour", { hasSalary: undefined }, []],
])("a salary is explained: %s", (_case, employee, codes) => {
  const person = { employeeId: "ann", entries: [], hasSalary: true, paidPence: 0, ...employee };
  const issues = salaryIssues(person as unknown as PreviewEmployee, ["paid"]);
  expect(shownIssues(issues, { useFileRates: false, useHolidayRates: false })).toMatchObject(
    codes.map((code) => ({ code })),
  );
});

test("normal hours are missing only for people who have none from another import", () => {
  const issues = [issue("NORMAL_HOURS_MISSING", { hours: 130 }), issue("REMARK")];
  const said = ["ann", "tom"].map((employeeId) =>
    fileIssues({ employeeId, issues } as unknown as PreviewEmployee, new Set(["ann"])),
  );
  expect(said).toEqual([issues.slice(1), issues]);
});

test("what a column says of several people is read once, and what it says of one stays beside them", () => {
  const overtime = issue("COLUMN_NOT_IMPORTED", { header: "Overtime" });
  const note = issue("COLUMN_NOT_IMPORTED", { header: "Status", text: "Rejected" });
  const older = issue("HOURS_OLDER", { text: "September" });
  const people = [[overtime, note], [overtime, note, older], []];
  const employees = people.map((issues) => ({ issues }) as unknown as PreviewEmployee);
  expect(issuesOfColumns(employees)).toEqual([overtime]);
});

test("a row that is left out says why, and nothing about its pay", () => {
  const [outside, unmatched] = [issue("OUTSIDE_PERIOD"), issue("UNMATCHED")];
  const warnings = ["SHIFT_LONG", "NINO_INVALID"].map((code): ImportIssue => ({
    ...issue(code),
    level: "warning",
  }));
  const shown = issuesOfRow([outside, ...warnings, unmatched]).map(({ code }) => code);
  expect(shown).toEqual(["OUTSIDE_PERIOD", "NINO_INVALID", "UNMATCHED"]);
  const days = ["8-4 Mon", "8-4 Tue", "9-5 Wed"].map((day) => {
    const [text, column] = day.split(" ");
    return issue("HOURS_INVALID", { text, column });
  });
  expect(issuesOfRow(days).map(({ params }) => params)).toEqual([
    { text: "8-4", column: ["Mon", "Tue"] },
    { text: "9-5", column: "Wed" },
  ]);
});

test.each([
  [
    issue("RATE_DIFFERS", { file: [12, 13.5], record: 14 }),
    "The record's rate of £14.00 is paid, not the file's £12.00, £13.50",
  ],
  [
    issue("RATE_DIFFERS", { file: 16.5, record: 12.71, kind: "overtime" }),
    "Overtime: the record's rate of £12.71 is paid, not the file's £16.50",
  ],
  [issue("NMW_NOT_CHECKED", { reason: "UNDER_16" }), "The minimum wage wasn't checked: under 16"],
  [
    issue("HOURS_INVALID", { column: "Basic" }),
    "The hours don't fit the hours format or the decimal mark — column “Basic”",
  ],
  [issue("UNMATCHED", { hasNoId: true }), "The row has no payroll ID or NI number"],
  [
    issue("NOTES", { notes: ["“Annual review, 2027-02-01”"] }),
    "Note in the file: “Annual review, 01/02/2027”",
  ],
  [issue("SOMETHING_NEW"), "SOMETHING_NEW"],
])("the text of %j", (found, text) => {
  expect(issueText(texts.en, found)).toBe(text);
});

test("the rate that is paid is named first, also once the file's rates are chosen", () => {
  const found = [issue("RATE_DIFFERS", { file: 12.71, record: 13 })];
  const said = [false, true].map((useFileRates) =>
    shownIssues(found, { useFileRates, useHolidayRates: false }).map((one) =>
      issueText(texts.en, one),
    ),
  );
  expect(said).toEqual([
    ["The record's rate of £13.00 is paid, not the file's £12.71"],
    ["The file's rate of £12.71 is paid, not the record's £13.00"],
  ]);
});

test("the review doesn't send anybody to the file's columns", () => {
  const found = issue("COLUMN_NOT_IMPORTED", { header: "Extra" });
  expect(issueText(texts.en, found)).toContain("in the file's columns");
  expect(issueText(texts.en, found, "review")).toContain("enter them in the payment");
  const rise = issue("PAY_DIFFERS", { header: "New salary", isSalary: true, newSalary: 31_200 });
  expect(issueText(texts.en, rise)).toContain("tick “Pay the file's rates”");
  expect(issueText(texts.en, rise, "review")).toContain("type the pay in the pay run");
  const remark = issue("REMARK", { text: "on hold" });
  expect(issueText(texts.en, remark, "review")).toBe(issueText(texts.en, remark));
});
