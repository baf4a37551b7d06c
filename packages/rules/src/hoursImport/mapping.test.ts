import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { describe, expect, test } from "vitest";
import { namedMultiplier } from "./namedKind.ts";
import { checkMapping } from "./checkMapping.ts";
import { headerFingerprint } from "./headers.ts";
import { detectHeaderRow, suggest } from "./suggestMapping.ts";

function targetsOf(headers: string[]): string[] {
  return suggest(headers).mapping.columns.map(({ source, target }) => `${source}: ${target}`);
}

test("files of one layout share a fingerprint, whatever the order, case and punctuation", () => {
  const fingerprint = headerFingerprint(["Payroll ID", "Total Hours", ""]);
  expect(fingerprint).toBe("payroll id\ntotal hours");
  expect(headerFingerprint(["TOTAL HOURS", "payroll_id"])).toBe(fingerprint);
  expect(headerFingerprint(["totalHours", "PayrollId"])).toBe(fingerprint);
  expect(headerFingerprint(["total hours", "payrollid"])).not.toBe(fingerprint);
  // Locale-independent: "I" always becomes "i", and non-ASCII letters act as word separators.
  expect(headerFingerprint(["ID", "İş günü"])).toBe("g n\nid");
});

test("the header row is the one with most known names, below a title too", () => {
  const header = ["Payroll ID", "Date", "Hours"];
  expect(detectHeaderRow([["Timesheets – week 30"], [], header, ["E1", "26/10/2026", 8]])).toBe(3);
  expect(detectHeaderRow([["Date"], ["Hours"], ["x"]])).toBe(1);
  // Without any known name, a title alone in its row still isn't the header.
  const unknown = ["Emp", "Std hrs"];
  expect(detectHeaderRow([["Timesheets", null], [], unknown, ["E1", 8]])).toBe(3);
  expect(detectHeaderRow([unknown, ["E1", 8]])).toBe(1);
  const rota = ["Who", "Mon", "Tue", "Wed", "Hrs"];
  expect(detectHeaderRow([["Week commencing", "2026-11-02"], rota, ["E1", 8, 8, 8, 24]])).toBe(2);
  expect(detectHeaderRow([...Array.from({ length: 10 }, () => ["x"]), header])).toBe(1);
});

describe("an unknown file is guessed from its headers", () => {
  test.each([
    [
      ["Employee", "Works No", "Shift Date", "Clock In", "Clock Out", "Unpaid Break"],
      ["displayName", "payrollId", "date", "start", "end", "breakMinutes"],
      "shift",
    ],
    [["First name", "Surname", "Full name"], ["displayName", "displayName"], "summary"],
    [["Payroll ID", "Payroll ID", "Code"], ["payrollId", "payCode"], "lines"],
    [["Code", "Date"], ["payCode", "date"], "shift"],
    [["W/C", "Week ending (Sunday)", "Weekend"], ["periodStart", "periodEnd"], "summary"],
    [["Start date", "Day", "Date"], ["date"], "shift"],
    [["Start date", "End date", "Day"], ["periodStart", "periodEnd", "date"], "shift"],
    [["Week commencing", "Pay period end date"], ["periodStart", "periodEnd"], "summary"],
    [["Date", "Hours", "Total hours", "Amount", "Value"], ["date", "hours", "amount"], "shift"],
  ])("%j", (headers, targets, layout) => {
    const { template, mapping } = suggest(headers);
    expect(template).toBeNull();
    expect(mapping.columns.map(({ target }) => target)).toEqual(targets);
    expect(mapping.layout).toBe(layout);
  });
});

test.each([
  ["O/T @ 1½", 1.5],
  ["O/T x 1 1/2", 1.5],
  ["T+½", 1.5],
  ["Overtime 1.5x", 1.5],
  ["Time and a third", "4/3"],
  ["OT x 2", 2],
  ["Nights @ 15.50", undefined],
  ["Of which nights (+25%)", 1.25],
  ["Late shift 33% extra", 1.33],
  ["Overtime @ 150%", 1.5],
  ["Nights 25%", undefined],
])("the heading %j multiplies by %s", (heading, multiplier) => {
  expect(namedMultiplier(heading)).toBe(multiplier);
});

test("BrightPay's payments are read by number, and their hours by the multiplier in the header", () => {
  const headers = [
    "Employee surname",
    "Employee works number",
    "Number of hours at an hourly rate set up within the Employer utility",
    "Payment 1 - Description",
    "Payment 1 - Number of hours at 1.0 x rate",
    "Payment 10 - Number of hours at 1.333 x rate",
    "Payment 2 - Number of hours at time and a half",
    "Payment 11 - Number of hours",
    "Payment 1 - Rate per hour (if different from standard rate)",
  ];
  const { template, beta, mapping } = suggest(headers, 2);
  expect({ template, beta, row: mapping.format.headerRow }).toEqual({
    template: "brightpay",
    beta: true,
    row: 2,
  });
  expect(checkMapping(mapping, headers)).toEqual([]);
  const hours = mapping.columns.filter(({ target }) => target === "hours");
  expect(hours.map(({ slot, kind, multiplier }) => [slot, kind, multiplier])).toEqual([
    ["std", "normal", undefined],
    ["p1", "normal", 1],
    ["p10", "overtime", 1.333],
    ["p2", "overtime", 1.5],
  ]);
  expect(targetsOf(headers)).toContain(
    "Payment 1 - Rate per hour (if different from standard rate): rate",
  );
});

describe("a mapping is checked against the file", () => {
  const headers = ["ID", "NI", "Date", "Hours", "Start", "End", "Pay code"];
  const mapping = {
    template: null,
    layout: "summary",
    format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
    columns: [
      { source: "ID", target: "payrollId" },
      { source: "Hours", target: "hours", kind: "overtime", multiplier: "3/2" },
    ],
    payCodes: [{ source: "OT", kind: "overtime", multiplier: null }],
    defaultKind: "normal",
  } satisfies ColumnMapping;
  const [id, hours] = mapping.columns;
  const withHours = (changes: object) => ({ columns: [id, { ...hours, ...changes }] });

  test.each<[string, object, string[]]>([
    ["it fits", {}, []],
    ["slot of two characters", withHours({ slot: "p1" }), []],
    ["another case", withHours({ source: "hours" }), ["MAPPING_SOURCE"]],
    ["too high a multiplier", withHours({ multiplier: 6 }), ["MAPPING_MULTIPLIER"]],
    ["a multiplier of nothing", withHours({ multiplier: null }), ["MAPPING_MULTIPLIER"]],
    ["a slot in capitals", withHours({ slot: "P1" }), ["MAPPING_SLOT"]],
    ["no list of columns", { columns: "all" }, ["MAPPING_COLUMNS"]],
    ["nobody and nothing", { columns: [] }, ["MAPPING_NO_KEY", "MAPPING_NO_HOURS"]],
    [
      "a start without an end",
      { columns: [id, { source: "Start", target: "start" }] },
      ["MAPPING_NO_HOURS"],
    ],
    ["a shift without a day", { layout: "shift" }, ["MAPPING_NO_DATE"]],
    [
      "slots outside a summary",
      { layout: "lines", ...withHours({ slot: "p1" }) },
      ["MAPPING_LAYOUT"],
    ],
    [
      "two columns for one ID",
      { columns: [id, { source: "NI", target: "payrollId" }, hours] },
      ["MAPPING_DUPLICATE_TARGET"],
    ],
    [
      "a cleared multiplier",
      { payCodes: [{ source: "OT", kind: "overtime", multiplier: "" }] },
      ["MAPPING_MULTIPLIER"],
    ],
    [
      "two starts with one end",
      {
        columns: [
          ...mapping.columns,
          { source: "Start", target: "start" },
          { source: "Date", target: "start" },
          { source: "End", target: "end" },
        ],
      },
      ["MAPPING_DUPLICATE_TARGET"],
    ],
    ["a format of nothing", { format: null }, ["MAPPING_DATE_FORMAT", "MAPPING_HOURS_FORMAT"]],
  ])("%s", (_name, changes, problems) => {
    expect(checkMapping({ ...mapping, ...changes }, headers)).toEqual(problems);
  });

  test("a mapping that isn't an object is invalid", () => {
    expect(checkMapping([mapping], headers)).toEqual(["MAPPING_INVALID"]);
  });
});
