import type {
  ColumnMapping,
  FileCells,
  ImportCell,
  ImportedRow,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { describe, expect, test } from "vitest";
import { UNSOLVED } from "../cells/cellValues.ts";
import { checkMapping } from "../columns/checkMapping.ts";
import { guessMapping } from "../words/guessMapping.ts";
import { normalizeRows } from "./normalizeRows.ts";

type Column = Omit<MappedColumn, "source"> | MappedColumn["target"];

/** Reads one row through columns whose names say only that they may be paid. */
function read(
  columns: readonly Column[],
  cells: FileCells,
  changes: Partial<ColumnMapping> = {},
): ImportedRow {
  const headers = columns.map((_, index) => `extras ${index}`);
  const mapping: ColumnMapping = {
    template: null,
    layout: "summary",
    format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
    columns: columns.map((column, index) => ({
      source: `extras ${index}`,
      ...(typeof column === "string" ? { target: column } : column),
    })),
    payCodes: [],
    defaultKind: "normal",
    ...changes,
  };
  const [row] = normalizeRows({ headers, rows: [cells], firstRowNo: 2 }, mapping);
  if (!row) throw new Error("the row was taken for an empty one");
  return row;
}

const issuesOf = ({ issues }: ImportedRow) => issues.map(({ code }) => code);
/** Kind, hours or amount, rate and multiplier. */
const entriesOf = ({ entries }: ImportedRow) =>
  entries.map(({ kind, centi, minutes, amountPence, ratePence, multiplier }) =>
    [kind, centi ?? minutes ?? amountPence, ratePence, multiplier].filter((one) => one !== null),
  );

test("a row keeps its employee identifiers and its row number", () => {
  const columns = ["payrollId", "nino", "displayName", "displayName", "hours"] as const;
  const row = read(columns, [1001, "ab 12 34 56", "Joan", "Baker", 7.5]);
  expect(row).toMatchObject({
    rowNo: 2,
    payrollId: "1001",
    nino: "AB123456",
    displayName: "Joan Baker",
    issues: [],
  });
  const damaged = read(columns, ["1.23E+05", "none", null, null, null]);
  expect(damaged.issues).toMatchObject([
    { code: "ID_INVALID", level: "error" },
    { code: "NINO_INVALID", level: "warning" },
  ]);
});

test("a bonus that is merged over several people is nobody's until the clerk shares it out", () => {
  const bonus = { target: "amount", kind: "bonus" } as const;
  const rows = ["E1", "E2", "E3"].map((id) =>
    read(["payrollId", "hours", bonus], [id, 8, { merged: 300 }]),
  );
  expect(rows.map(issuesOf)).toEqual([["MERGED_CELLS"], ["MERGED_CELLS"], ["MERGED_CELLS"]]);
  expect(rows.flatMap(entriesOf).filter(([kind]) => kind === "bonus")).toEqual([]);
});

describe("a shift", () => {
  const columns = ["payrollId", "date", "start", "end", "breakMinutes", "hours"] as const;
  const shift = (...cells: ImportCell[]) =>
    read(columns, ["E1", "26/10/2026", ...cells], { layout: "shift" });

  test("uses its hours column, or else its start and end times", () => {
    expect(entriesOf(shift("09:00", "17:30", 30))).toEqual([["normal", 480]]);
    expect(entriesOf(shift("09:00", "17:30", "0:30"))).toEqual([["normal", 480]]);
    expect(entriesOf(shift("0700", "1600", "0100"))).toEqual([["normal", 480]]);
    expect(entriesOf(shift("22:00", "06:00", null))).toEqual([["normal", 480]]);
    expect(entriesOf(shift("26/10/2026 09:00", "26/10/2026 17:00"))).toEqual([["normal", 480]]);
    // As spreadsheets write midnight.
    expect(entriesOf(shift("2026-10-26 16:00", "2026-10-27"))).toEqual([["normal", 480]]);
    expect(entriesOf(shift("26/10/2026 09:00", "27/10/2026 10:00"))).toEqual([["normal", 1_500]]);
    expect(entriesOf(shift("09:00", "17:30", 30, 7.25))).toEqual([["normal", 725]]);
    expect(shift("09:00", "17:30", 30, UNSOLVED)).toMatchObject({
      entries: [{ minutes: 480 }],
      issues: [],
    });
    expect(shift(null, null, null, null)).toMatchObject({ entries: [], issues: [] });
  });

  test.each([
    // The clocks went back at 2:00 on 25 October, and forward at 1:00 on 29 March.
    ["24/10/2026", "22:00", "06:00", 540, ["CLOCKS_CHANGED"]],
    ["25/10/2026", "00:30", "08:30", 540, ["CLOCKS_CHANGED"]],
    ["25/10/2026", "22:00", "06:00", 480, []],
    ["18/10/2026", "22:00", "06:00", 480, []],
    ["28/03/2026", "22:00", "06:00", 420, ["CLOCKS_CHANGED"]],
    ["24/10/2026", "24/10/2026 22:00", "25/10/2026 06:00", 540, ["CLOCKS_CHANGED"]],
    ["26/10/2026", "9:00", "5pm", 480, []],
    ["26/10/2026", "9:00 am", "5:00 pm", 480, []],
    ["26/10/2026", "12:00", "2am", 840, []],
    ["26/10/2026", "12:00", "00:00", 720, []],
    ["26/10/2026", "17:00", "09:00", 960, ["SHIFT_LONG"]],
    ["26/10/2026", "9:00", "5:00", undefined, ["TIME_HALF_UNCLEAR"]],
    ["26/10/2026", "11:30", "1:00", undefined, ["TIME_HALF_UNCLEAR"]],
  ])("on %s from %s to %s lasts %s minutes", (date, start, end, minutes, issues) => {
    const row = read(columns, ["E1", date, start, end], { layout: "shift" });
    expect([row.entries[0]?.minutes, issuesOf(row)]).toEqual([minutes, issues]);
  });

  test.each<[string, ImportCell[], number | undefined, string[]]>([
    ["In,Out,In,Out", ["09:00", "12:30", "13:00", "17:00"], 450, []],
    ["In,Out,In,Out", [null, null, "13:00", "17:00"], 240, []],
    ["Start 1,End 1,Start 2,End 2,Break", ["9.00", "12.30", "13.00", "17.00", 15], 435, []],
    ["AM in,AM out,PM in,PM out", ["09:00", "12:30", "13:00", null], 210, ["TIME_MISSING"]],
    ["In,Out,Break,In,Out,Break", ["06:00", "12:00", 10, "13:00", "17:00", 20], 570, []],
    ["Start,End,Unpaid break (hrs)", ["09:00", "17:30", 0.5], 480, []],
    // Planned times, and the real ones.
    ["In,Out,In,Out", ["09:00", "17:00", "09:05", "17:00"], undefined, ["SHIFTS_AT_ONCE"]],
    [
      "Start,End,Clock in,Clock out",
      ["09:00", "17:00", "09:05", "17:00"],
      480,
      ["COLUMN_NOT_IMPORTED", "COLUMN_NOT_IMPORTED"],
    ],
  ])("can be one of several in a row: %s, %j", (names, cells, minutes, codes) => {
    const headers = ["Payroll ID", "Date", ...names.split(",")];
    const mapping = guessMapping(headers);
    expect(checkMapping(mapping, headers)).toEqual([]);
    const rows = [["E1", "26/10/2026", ...cells]];
    const [row] = normalizeRows({ headers, rows, firstRowNo: 2 }, mapping);
    const total = row?.entries.reduce((sum, entry) => sum + (entry.minutes ?? 0), 0);
    expect([total || undefined, row && issuesOf(row)]).toEqual([minutes, codes]);
  });

  test("is asked about if an amount and the clock both pay it", () => {
    const bonus = { target: "amount", kind: "bonus" } as const;
    const sleepIn = (hours: ImportCell, pounds: ImportCell) =>
      read([...columns, bonus], ["E1", "26/10/2026", "22:00", "07:00", null, hours, pounds], {
        layout: "shift",
      });
    expect(issuesOf(sleepIn(null, 65))).toEqual(["HOURS_FROM_CLOCK"]);
    expect([sleepIn(9, 65), sleepIn(0, 65), sleepIn(null, null)].map(issuesOf)).toEqual([
      [],
      [],
      [],
    ]);
    expect(entriesOf(sleepIn(0, 65))).toEqual([["bonus", 6500]]);
  });

  test("isn't paid if its hours are impossible", () => {
    expect(issuesOf(shift("09:00", null, null))).toEqual(["TIME_MISSING"]);
    expect(issuesOf(shift(null, null, null, UNSOLVED))).toEqual(["HOURS_INVALID"]);
    expect(shift("09:00", "soon", null).issues).toMatchObject([
      { code: "TIME_INVALID", params: { text: "soon" } },
    ]);
    expect(issuesOf(shift("26/10/2026 09:00", "26/10/2026 99:99"))).toEqual(["TIME_INVALID"]);
    expect(issuesOf(shift("26/10/2026", "27/10/2026"))).toEqual(["TIME_INVALID", "TIME_INVALID"]);
    expect(issuesOf(shift("09:00", "09:15", 30))).toEqual(["HOURS_IMPOSSIBLE"]);
    expect(issuesOf(shift("09:00", "09:00"))).toEqual(["HOURS_IMPOSSIBLE"]);
    expect(shift("00:00", "00:00")).toMatchObject({ entries: [], issues: [] });
    expect(issuesOf(shift(null, null, null, 8_785))).toEqual(["HOURS_IMPOSSIBLE"]);
    expect(issuesOf(shift("09:00", "17:00", -30))).toEqual(["NEGATIVE_HOURS"]);
    expect(issuesOf(shift("09:00", "17:00", 0.5))).toEqual(["BREAK_IN_HOURS"]);
    expect(issuesOf(shift("09:00", "17:00", 1))).toEqual(["BREAK_IN_HOURS"]);
    const undated = read(columns, ["E1", null, null, null, null, 8], { layout: "shift" });
    expect(issuesOf(undated)).toEqual(["DATE_MISSING"]);
  });
});

describe("a pay line", () => {
  const columns = ["payrollId", "payCode", "hours", "rate", "multiplier", "amount"] as const;
  const line = (...cells: ImportCell[]) =>
    read(columns, ["E1", ...cells], {
      layout: "lines",
      payCodes: [
        { source: "BASIC", kind: "normal" },
        { source: "OT", kind: "overtime", multiplier: 1.5 },
        { source: "Nights +25%", kind: "normal" },
        { source: "Tips", kind: "bonus" },
        { source: "Mileage", kind: "ignore" },
      ],
    });

  test.each<[string, ImportCell[], unknown[]]>([
    ["hours at a rate", ["basic", 8, "£12.71"], ["normal", 800, 1271]],
    ["a rate with its unit", ["basic", 8, "12.71 p/h"], ["normal", 800, 1271]],
    ["dashes for nothing", ["basic", 8, "-", "–", "-"], ["normal", 800]],
    ["a code with a multiplier", [" ot ", 2, null], ["overtime", 200, 1.5]],
    [
      "the row's own multiplier before the code's",
      ["OT", 2, 12, "4/3x"],
      ["overtime", 200, 1200, "4/3"],
    ],
    ["a multiplier behind its sign", ["OT", 2, null, "x1.5"], ["overtime", 200, "1.5"]],
    ["normal hours that are paid twice", ["BASIC", 2, null, "2"], ["overtime", 200, "2"]],
    ["a rate of 0, which is none", ["BASIC", 2, 0], ["normal", 200]],
    ["the price beside priced hours", ["BASIC", 2, 10, null, 20], ["normal", 200, 1000]],
    ["an amount", ["Tips", null, null, null, 12.345], ["bonus", 1235]],
    ["hours without a code", [null, 3], ["normal", 300]],
  ])("%s", (_name, cells, entry) => {
    expect(entriesOf(line(...cells))).toEqual([entry]);
  });

  test.each<[string, ImportCell[], string[]]>([
    ["a code without a meaning", ["Sunday", 8], ["PAY_CODE_UNKNOWN"]],
    ["a code with more than the usual rate", ["Nights +25%", 8], ["KIND_UNCLEAR"]],
    ["the same code beside its rate", ["Nights +25%", 8, 18.75], []],
    ["a code that is left out, whatever it holds", ["Mileage", "x", "y", "z", -3], []],
    ["hours as a bonus", ["Tips", 8], ["AMOUNT_MISSING"]],
    ["money as hours", ["BASIC", null, null, null, 500], ["HOURS_MISSING"]],
    ["a multiplier below 1", ["OT", 8, null, 0.5], ["MULTIPLIER_INVALID"]],
    ["a rate that is no number", ["BASIC", 8, "twelve"], ["VALUE_INVALID"]],
  ])("%s", (_name, cells, codes) => {
    expect(issuesOf(line(...cells))).toEqual(codes);
  });
});

describe("a wide file", () => {
  const columns: Column[] = [
    "payrollId",
    { target: "hours", kind: "normal", slot: "std" },
    { target: "rate", slot: "std" },
    { target: "payCode", slot: "p1" },
    { target: "hours", kind: "overtime", multiplier: 1.5, slot: "p1" },
    { target: "rate", slot: "p1" },
    { target: "flag", flag: "taxable", slot: "p1" },
    { target: "flag", flag: "nmw", slot: "p1" },
  ];
  const wide = (...cells: ImportCell[]) =>
    read(columns, ["E1", 37.5, 12.71, ...cells], { slotRateFallback: { slot: "std" } });

  test("has several payments, and the standard rate where one has none", () => {
    const { entries } = wide("Sunday", 4, null, "Yes", "No");
    expect(entries).toMatchObject([
      { kind: "normal", centi: 3750, ratePence: 1271, code: null },
      { kind: "overtime", centi: 400, ratePence: 1271, code: "Sunday", nmwExcluded: true },
    ]);
    expect(entriesOf(wide("Sunday", 4, 15))[1]).toEqual(["overtime", 400, 1500, 1.5]);
  });

  test("refuses non-taxable payments, and ignores an empty payment", () => {
    expect(issuesOf(wide("Expenses", 4, null, "No"))).toEqual(["PAYMENT_NOT_TAXED"]);
    expect(issuesOf(wide(null, 0, null, "No"))).toEqual([]);
  });
});

const twoColumns: ColumnMapping = {
  template: null,
  layout: "summary",
  format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
  columns: [
    { source: "Hours", target: "hours", kind: "normal" },
    { source: "Hours", target: "hours", kind: "holiday" },
  ],
  payCodes: [],
  defaultKind: "normal",
};

test("a text row with more cells than headers isn't paid; in a sheet, these are remarks", () => {
  const table = { headers: ["Hours", "Hours"], rows: [["7", "5", "4"]], firstRowNo: 2 };
  const codesIn = (format: "csv" | "xlsx") =>
    normalizeRows({ ...table, format }, twoColumns).map(issuesOf);
  expect(codesIn("csv")).toEqual([["ROW_TOO_LONG"]]);
  expect(codesIn("xlsx")).toEqual([["COLUMN_NOT_IMPORTED"]]);
});

test("a row keeps what the spreadsheet shows beside its values", () => {
  const marks = { isCrossedOut: true, notes: ["only pay 4"] } as const;
  const row = read(["payrollId", "hours"], ["E1", 8, { ...marks, notes: [...marks.notes] }]);
  const issues = [{ code: "REMARK", params: { text: "only pay 4" } }];
  expect(row).toMatchObject({ entries: [{ centi: 800 }], isCrossedOut: true, issues });
});

test("totals and signatures have no record, unless a person stands in their row", () => {
  const headers = ["Payroll ID", "Name", "Hours", "Task"];
  const totals = [
    ["Total hours:", null, 40],
    [null, "Grand total", 40],
    ["12 Total", null, 40],
    ["12", "Joan", 40, "Subtotal"],
    ["Signed", "M Jones", "30/10/2026"],
    ["Number of staff", null, 2],
  ];
  const people = [
    ["Approved", "Joan", 40],
    ["12", "Total", 40],
    [null, "Joan", 40],
    [null, null, 40, "Bar"],
    [null, null, 40],
  ];
  const table = { headers, rows: [...totals, ...people], firstRowNo: 2 };
  const rows = normalizeRows(table, guessMapping(headers));
  expect(rows.map(({ rowNo }) => rowNo)).toEqual([8, 9, 10, 11, 12]);
  expect(rows.filter((row) => row.hasOnlyNumbers)).toEqual(rows.slice(-1));
});

test("headings that stand again above the next group have no record", () => {
  const headers = ["Shop", "Hours worked", "Holiday", "Bonus"];
  const columns = ["displayName", "hours", "ignore", "ignore"] as const;
  const mapping = {
    ...guessMapping(headers),
    columns: columns.map((target, index) => ({ source: headers[index] ?? "", target })),
  };
  const rowsRead = (...rows: ImportCell[][]) =>
    normalizeRows({ headers, rows, firstRowNo: 2 }, mapping).length;
  expect(rowsRead(headers, ["CAFÉ", "Hours Worked", "Holiday", "BONUS"])).toBe(0);
  expect(rowsRead(["Café", "Hours worked"])).toBe(0);
  // A remark, and another table.
  expect(rowsRead(["Ann Lowe", null, "Holiday"])).toBe(1);
  expect(rowsRead(["Café", "Bonus", "Holiday", "Hours worked"])).toBe(1);
  expect(rowsRead(["Shop", "Mileage", "Holiday", "Bonus"])).toBe(1);
});

test("where each column says what it is, a pay code only describes the row", () => {
  const columns = ["payCode", "hours", { target: "hours", kind: "holiday" }] as const;
  const payCodes = [{ source: "OT", kind: "overtime" }] as const;
  const rows = ["OT", "Bar"].map((code) =>
    read(columns, [code, 38, 8], { payCodes: [...payCodes] }),
  );
  const expected = [
    ["normal", 3800],
    ["holiday", 800],
  ];
  expect(rows.map(entriesOf)).toEqual([expected, expected]);
});

test("two columns with one header are two columns", () => {
  const table = {
    headers: ["Hours", "Hours"],
    rows: [
      [8, 4],
      [null, " "],
    ],
    firstRowNo: 2,
  };
  const rows = normalizeRows(table, twoColumns);
  expect(rows.map(entriesOf)).toEqual([
    [
      ["normal", 800],
      ["holiday", 400],
    ],
  ]);
});

test.each([
  ["4", "Off sick Tuesday to Friday", { start: "2026-10-20", end: "2026-10-23" }],
  ["3", "Off Weds - Fri with flu", { start: "2026-10-21", end: "2026-10-23" }],
  ["1", "Off sick Tuesday 20th", { start: "2026-10-20", end: "2026-10-20" }],
  // Two days, and a holiday.
  ["2", "Off sick Tuesday and Friday", undefined],
  ["3", "Holiday Wed to Fri", undefined],
  ["2", "Worked Mon and Tue only", undefined],
  ["2", "Off sick Thu-Fri. Pay £50 bonus", undefined],
])(
  "%s sick days in a week and the note “%s” are the days of the absence",
  (days, note, expected) => {
    const headers = ["Payroll ID", "Hours", "Sick days", "Notes"];
    const period = { start: "2026-10-19", end: "2026-10-25" };
    const rows = [["E1", 8, Number(days), note]];
    const [row] = normalizeRows({ headers, rows, firstRowNo: 2, period }, guessMapping(headers));
    expect(row?.sickness).toEqual(expected);
  },
);
