import type { ImportCell } from "@quorvex/contracts/hoursImport";
import { plainCells } from "@quorvex/rules/hoursImport/cells/mergedCells";
import { detectHeaderRow } from "@quorvex/rules/hoursImport/columns/suggestMapping";
import { unzipSync } from "fflate";
import { describe, expect, test } from "vitest";
import { mergedSheet, overwrite, withParts, workbook } from "../../../../test/workbooks.ts";
import type { TimesheetError } from "../refusals.ts";
import { excelCell } from "./readXlsx.ts";
import { readTable } from "./readTable.ts";

const MB = 1024 ** 2;
const limits = { maxBytes: 30 * MB, maxEntry: 128 * MB, maxUnpacked: 160 * MB };

function read(content: string | Buffer, name = "hours.csv", sheet: string | null = null) {
  return readTable(Buffer.from(content), { name, sheet }, limits);
}

/** The code and the details of the refusal. */
function refusal(content: string | Buffer, name?: string, sheet?: string) {
  try {
    read(content, name, sheet ?? null);
    return null;
  } catch (error) {
    const { code, params } = error as TimesheetError;
    return [code, params];
  }
}

const book = workbook({ Week: [["ID"], ["E1"]] });

test.each<[string, Buffer | string, string, object]>([
  ["old.xls", Buffer.from("d0cf11e0a1b11ae1", "hex"), "TIMESHEET_TYPE", { ext: "xls" }],
  ["locked.xlsx", Buffer.from("d0cf11e0a1b11ae1", "hex"), "TIMESHEET_ENCRYPTED", { ext: "xlsx" }],
  ["zip.csv", book, "TIMESHEET_TYPE", { ext: "csv" }],
  ["book.xlsm", book, "TIMESHEET_TYPE", { ext: "xlsm" }],
  ["text.xlsx", "a,b\n1,2", "TIMESHEET_TYPE", { ext: "xlsx" }],
  ["none", "a,b\n1,2", "TIMESHEET_TYPE", { ext: "" }],
  ["zero.csv", "a,b\n1,\0", "TIMESHEET_TYPE", { ext: "csv" }],
  ["a.csv", "", "TIMESHEET_EMPTY", {}],
  ["header.csv", "a,b\n\n , \n", "TIMESHEET_EMPTY", {}],
])("%s is refused", (name, content, code, params) => {
  expect(refusal(content, name)).toEqual([code, params]);
});

describe("a text file", () => {
  test.each<[string, Buffer]>([
    ["utf-8", Buffer.from("Name,Pay\nZoë,£5")],
    ["utf-8-bom", Buffer.from("\uFEFFName,Pay\nZoë,£5")],
    ["utf-16le", Buffer.from("\uFEFFName,Pay\nZoë,£5", "utf16le")],
    ["utf-16be", Buffer.from("\uFEFFName,Pay\nZoë,£5", "utf16le").swap16()],
    ["windows-1252", Buffer.from("Name,Pay\nZoë,£5", "latin1")],
  ])("in %s", (encoding, bytes) => {
    const { rows, ...table } = read(bytes);
    expect(table).toEqual({ format: "csv", encoding, delimiter: "," });
    expect(rows[1]).toEqual(["Zoë", "£5"]);
  });

  test("from Windows keeps its apostrophes, dashes and euros", () => {
    const bytes = Buffer.from("Name,Pay\nO\x92Brien \x96 Zo\xeb,\x805", "latin1");
    expect(read(bytes).rows[1]).toEqual(["O’Brien – Zoë", "€5"]);
  });

  test("has the delimiter that most lines agree on, outside their quotes", () => {
    const semicolons = 'ID;Name;Hours\nE1;"Baker, Joan";7,5\nE2;"Low, Sam";8,5';
    expect(read(semicolons)).toMatchObject({ delimiter: ";" });
    expect(read("ID\tName\t\nE1\t\tx", "a.tsv").rows[1]).toEqual(["E1", null, "x"]);
    expect(read("Timesheets\nID;Hours\nE1;8").delimiter).toBe(",");
  });

  test("keeps every row in its place, mixed line ends and formulas too", () => {
    const text = 'ID,Note\r\n\nE1,"two\nlines"\r=HYPERLINK("x"), 5" nail \n\n\n';
    expect(read(text).rows).toEqual([
      ["ID", "Note"],
      [null],
      ["E1", "two\nlines"],
      ['=HYPERLINK("x")', '5" nail'],
    ]);
  });

  test("may have 150,000 rows, whatever their cells hold, and not one more", () => {
    const row = 'E1,"a\nb"\n';
    expect(read(`a,b\n${row.repeat(150_000)}`).rows).toHaveLength(150_001);
    expect(refusal(`a,b\n${row.repeat(150_001)}`)).toEqual([
      "TIMESHEET_LIMIT",
      { what: "rows", max: 150_000 },
    ]);
  });

  test.each<[string, string, string, object]>([
    [
      "101 cells",
      `a\n${",".repeat(100)}`,
      "TIMESHEET_LIMIT",
      { what: "columns", max: 100, row: 2 },
    ],
    [
      "a long cell",
      `a,b\n1,${"x".repeat(1_001)}`,
      "TIMESHEET_LIMIT",
      { what: "cell", max: 1_000, row: 2, column: 2 },
    ],
    [
      "one endless line",
      "x".repeat(20_000_000),
      "TIMESHEET_PARSE",
      { line: 1, reason: "CSV_MAX_RECORD_SIZE" },
    ],
    [
      "a quote that never ends",
      `a,b\n1,"${"x\n".repeat(60_000)}`,
      "TIMESHEET_PARSE",
      { line: 50_002, reason: "CSV_MAX_RECORD_SIZE" },
    ],
  ])("is refused for %s", (_name, text, code, params) => {
    expect(refusal(text)).toEqual([code, params]);
  });
});

describe("a JSON file", () => {
  test("has a column for each key, in the order of their first use", () => {
    const text = '{"rows":[{"id":1,"__proto__":"x"},{"hours":7.5,"id":"","ok":true}]}';
    expect(read(text, "a.json").rows).toEqual([
      ["id", "hours", "ok"],
      [1, null, null],
      [null, 7.5, true],
    ]);
  });

  test.each<[string, object]>([
    ["[1,", { reason: "JSON" }],
    ['{"a":1}', { reason: "JSON_SHAPE" }],
    ['[{"a":1},null]', { reason: "JSON_ROW", row: 2 }],
    ['[{"a":1},{"a":[]}]', { reason: "JSON_NESTED", row: 2 }],
    ['[[[[["five"]]]]]', { reason: "JSON_DEPTH" }],
    ["[".repeat(20_000_000), { reason: "JSON_DEPTH" }],
  ])("%.20s is refused", (text, params) => {
    expect(refusal(text, "a.json")).toEqual(["TIMESHEET_PARSE", params]);
  });
});

describe("a workbook", () => {
  test("with headings in two rows keeps them in the second", () => {
    const rota = [
      ["Payroll ID", "Name", "Hours"],
      [null, null, "Mon", "Tue"],
      [1001, "Joan", 8, 7.5],
    ];
    const sheet = mergedSheet(rota, ["A1:A2", "B1:B2", "C1:D1"]);
    const { rows } = read(workbook({ Rota: sheet }), "a.xlsx");
    expect(rows).toEqual([[], ["Payroll ID", "Name", "Hours Mon", "Hours Tue"], rota[2]]);
    expect(detectHeaderRow(rows.map(plainCells))).toBe(2);
  });

  test("gives the named sheet, or the first", () => {
    const two = workbook({ One: [["a"], [1]], Two: [["b"], ["="], [null, true]] });
    expect(read(two, "a.xlsx")).toEqual({
      format: "xlsx",
      sheet: "One",
      sheets: ["One", "Two"],
      rows: [["a"], [1]],
    });
    const hours = [
      ["Payroll ID", "Hours"],
      ["E1", 8],
    ];
    const staff = {
      Week1: hours,
      Notes: [["Ask Joan"]],
      Week2: [["Week 2"], ...hours],
      Week3: [hours[0]!],
    };
    expect(read(workbook(staff), "a.xlsx")).toMatchObject({ otherSheets: ["Week2"] });
    const bar = [
      ["Staff no", "Name", "Total"],
      ["E1", "Joan", 8],
    ];
    const phones = [
      ["Staff no", "Name", "Phone"],
      ["E1", "Joan", 7],
    ];
    const alike = { Boathouse: bar, Bar: bar, Contacts: phones };
    expect(read(workbook(alike), "a.xlsx")).toMatchObject({ otherSheets: ["Bar"] });
    expect(read(two, "a.xlsx", "Two").rows).toEqual([["b"], ["="], [null, true]]);
    expect(refusal(two, "a.xlsx", "two")).toEqual([
      "TIMESHEET_PARSE",
      { reason: "SHEET", sheet: "two" },
    ]);
  });

  test("gives a hidden sheet only if it is named", () => {
    const week = (hours: number) => [
      ["Payroll ID", "Hours"],
      ["E1", hours],
    ];
    const sheets = { "Last week": week(40), Now: week(38), Old: week(1), Bar: week(5) };
    const staff = workbook(sheets, ["Last week", "Old"]);
    const { rows, ...found } = read(staff, "a.xlsx");
    expect(found).toMatchObject({ sheet: "Now", sheets: ["Now", "Bar"], otherSheets: ["Bar"] });
    expect([rows[1], read(staff, "a.xlsx", "Old").rows[1]]).toEqual([
      ["E1", 38],
      ["E1", 1],
    ]);
  });

  test("passes over first sheets without rows", () => {
    const hours = [
      ["Payroll ID", "Hours"],
      ["E1", 8],
    ];
    const staff = workbook({ Sheet1: [], Title: [["Hours of October"]], October: hours });
    expect(read(staff, "a.xlsx")).toMatchObject({ sheet: "October", rows: hours });
    expect(refusal(staff, "a.xlsx", "Sheet1")).toEqual(["TIMESHEET_EMPTY", {}]);
    expect(refusal(workbook({ A: [], B: [] }), "a.xlsx")).toEqual(["TIMESHEET_EMPTY", {}]);
  });

  test("marks the rows that the spreadsheet hides, also on a later sheet", () => {
    const hours = [["Payroll ID", "Hours"], ["E1", 8], ["E2"], ["E3", 7]];
    const week = mergedSheet(hours, []);
    week["!rows"] = [{}, {}, { hidden: true }, { hpt: 30 }];
    const staff = workbook({ "Last week": hours, Now: week }, ["Last week"]);
    const mark = { isHidden: true };
    expect(read(staff, "a.xlsx").rows).toEqual([hours[0], hours[1], ["E2", mark], hours[3]]);
    expect(read(staff, "a.xlsx", "Last week").rows).toEqual(hours);
  });

  test("of two columns with one heading, the hidden one is named so", () => {
    const week = mergedSheet(
      [
        ["Payroll ID", "Hours", "Hours", "Old"],
        ["E1", 99, 40, 1],
      ],
      [],
    );
    week["!cols"] = [{}, { hidden: true }, {}, { hidden: true }];
    expect(read(workbook({ Now: week }), "a.xlsx").rows).toEqual([
      ["Payroll ID", "Hours (hidden)", "Hours", "Old"],
      ["E1", 99, 40, 1],
    ]);
  });

  test("marks crossed-out rows and notes on cells, also on a later sheet", () => {
    const hours = [
      ["Payroll ID", "Hours"],
      ["E1", 8],
      ["E2", 7],
    ];
    const week = mergedSheet(hours, []);
    const [, first, second] = week["!data"] ?? [];
    Object.assign(first?.[1] ?? {}, { c: [{ a: "Sue", t: "only pay 4" }] });
    Object.assign(second?.[0] ?? {}, { z: "@" });
    const staff = workbook({ "Last week": hours, Now: week }, ["Last week"]);
    // The library can't write fonts, so the style of text cells gets one afterwards.
    const styles = Buffer.from(unzipSync(staff)["xl/styles.xml"] ?? [])
      .toString()
      .replace("</fonts>", "<font><strike/></font></fonts>")
      .replace('numFmtId="49" fontId="0"', 'numFmtId="49" fontId="1"');
    const marked = withParts(staff, { "xl/styles.xml": Buffer.from(styles) });
    expect(read(marked, "a.xlsx").rows).toEqual([
      hours[0],
      ["E1", 8, { notes: ["only pay 4"] }],
      ["E2", 7, { isCrossedOut: true }],
    ]);
    expect(read(marked, "a.xlsx", "Last week").rows).toEqual(hours);
  });

  test("has sheet names of at most 31 characters, and each sheet is found by its own", () => {
    const hours = (count: number) => [
      ["Payroll ID", "Hours"],
      ["E1", count],
    ];
    const two = workbook({ First: hours(1), Second: hours(2) });
    const long = "Hours of the Manchester office in ";
    const names = Buffer.from(unzipSync(two)["xl/workbook.xml"] ?? [])
      .toString()
      .replace('"First"', `"${long}May"`)
      .replace('"Second"', `"${long}${"-".repeat(150_000)}"`);
    const named = withParts(two, { "xl/workbook.xml": Buffer.from(names) });
    const sheets = ["Hours of the Manchester office ", "Hours of the Manchester off (2)"];
    const found = read(named, "a.xlsx");
    expect(found).toMatchObject({ sheet: sheets[0], sheets, otherSheets: [sheets[1]] });
    expect([found, read(named, "a.xlsx", sheets[1])].map(({ rows }) => rows[1])).toEqual([
      ["E1", 1],
      ["E1", 2],
    ]);
  });

  test("keeps what a formula gave, and never the formula", () => {
    const sheet = workbook({
      S: { "!ref": "A1:B2", A1: { t: "s", v: "h" }, A2: { t: "n", v: 8, f: "4+4" } },
    });
    expect(read(sheet, "a.xlsx").rows[1]).toEqual([8]);
  });

  test("flags a formula without a result, but no other empty cell", () => {
    const cells = [
      "<c><f>4+4</f></c>",
      '<c s="0"><f>4+4</f><v></v></c>',
      '<c t="n"><f t="shared" si="0"/><v/></c>',
      '<c t="str"><f>""</f><v></v></c>',
      '<c s="0"/>',
      "<c><f>4+4</f><v>8</v></c>",
    ];
    const xml = `<worksheet><sheetData><row><c><v>1</v></c></row><row>${cells.join("")}</row></sheetData></worksheet>`;
    const sheet = withParts(book, { "xl/worksheets/sheet1.xml": Buffer.from(xml) });
    const unsolved = "#UNSOLVED";
    expect(read(sheet, "a.xlsx").rows[1]).toEqual([unsolved, unsolved, unsolved, null, null, 8]);
  });

  test.each<[string, number, string, ImportCell]>([
    ["a day", 46_118, "dd/mm/yyyy", "2026-04-06"],
    ["a day with a time", 46_118.395_833_333, "dd/mm/yyyy hh:mm", "2026-04-06 09:30"],
    ["a time that is stored a hair too small", 0.395_833_333_3, "hh:mm", "09:30"],
    ["a week's hours", 1.5625, "[h]:mm", "37:30"],
    ["a whole day of hours", 1, "[h]:mm", "24:00"],
    ["a time that can't be", -0.5, "[h]:mm", "#ERROR"],
    ["a number", 37.5, "0.00", 37.5],
    ["a red number", 37.5, "[Red]#,##0.00_);General", 37.5],
    ["a multiplier", 1.5, "0%", 1.5],
    ["pounds", 400, '_-[$£-809]* #,##0.00_-;-[$£-809]* "nil"', "£400"],
    ["pounds that come from a sum", 1e-14, '"£"#,##0', "£0"],
    ["days", 2, '0" days"', "2 days"],
    ["minutes", 450, '0" mins"', 450],
    ["a payroll ID", 101, '0" (PT)"', 101],
  ])("reads %s", (_name, v, z, cell) => {
    expect(excelCell({ t: "n", v, z })).toBe(cell);
  });

  test("doesn't read an error cell as a number, and supports the 1904 date system", () => {
    expect(excelCell({ t: "e", v: 42 })).toBe("#ERROR");
    expect(excelCell({ t: "n", v: 44_656, z: "yyyy-mm-dd" }, true)).toBe("2026-04-06");
  });
});

describe("a hostile workbook is refused:", () => {
  const SHEET = "xl/worksheets/sheet1.xml";
  const bomb = withParts(book, { [SHEET]: Buffer.alloc(129 * MB, " ") });
  /** Overwrites the part's uncompressed size, 22 bytes before its name in the last directory entry. */
  function claiming(size: number): Buffer {
    const changed = Buffer.from(bomb);
    changed.writeUInt32LE(size, changed.lastIndexOf(SHEET) - 22);
    return changed;
  }
  const many = Object.fromEntries(
    Array.from({ length: 201 }, (_, index) => [`xl/p${index}.xml`, Buffer.from("x")]),
  );
  const notes = '<comment ref="A1"><text><t>x</t></text></comment>'.repeat(20_001);
  const types = (text: string) => ({ "[Content_Types].xml": Buffer.from(text) });

  test.each<[string, () => Buffer, string, object]>([
    ["a bomb", () => bomb, "TIMESHEET_LIMIT", { what: "unpacked", max: 128 * MB }],
    [
      "a bomb that says it is small",
      () => claiming(100),
      "TIMESHEET_LIMIT",
      { what: "unpacked", max: 160 * MB },
    ],
    [
      "too many parts",
      () => withParts(book, many),
      "TIMESHEET_LIMIT",
      { what: "zipEntries", max: 200 },
    ],
    [
      "too many notes on cells",
      () => withParts(book, { "xl/comments1.xml": Buffer.from(notes) }),
      "TIMESHEET_LIMIT",
      { what: "notes", max: 20_000 },
    ],
    [
      "macros",
      () => withParts(book, { "xl/vbaProject.bin": Buffer.from("x") }),
      "TIMESHEET_TYPE",
      { ext: "xlsm" },
    ],
    [
      "a workbook with macros by its type",
      () => withParts(book, types("application/vnd.ms-excel.sheet.macroEnabled.main+xml")),
      "TIMESHEET_TYPE",
      { ext: "xlsm" },
    ],
    [
      "another kind of document",
      () => withParts(book, types("application/vnd.wordprocessingml.document.main+xml")),
      "TIMESHEET_TYPE",
      { ext: "xlsx" },
    ],
    [
      "a part that isn't where the directory says",
      () => overwrite(book, SHEET, "xl/worksheets/sheet2.xml", "last"),
      "TIMESHEET_PARSE",
      { reason: "ZIP_MISMATCH" },
    ],
    [
      "a sheet that refers to texts that aren't there",
      () => withParts(book, { "xl/sharedStrings.xml": Buffer.from("<sst/>") }),
      "TIMESHEET_PARSE",
      { reason: "XLSX" },
    ],
    ["half a file", () => book.subarray(0, 900), "TIMESHEET_PARSE", { reason: "ZIP" }],
    [
      "a part of garbage",
      () => overwrite(book, SHEET, `${SHEET}${"x".repeat(40)}`, "first"),
      "TIMESHEET_PARSE",
      { reason: "ZIP" },
    ],
  ])("%s", (_name, content, code, params) => {
    expect(refusal(content(), "a.xlsx")).toEqual([code, params]);
  });
});
