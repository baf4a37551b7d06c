import * as xlsx from "@e965/xlsx";
import { describe, expect, test, vi } from "vitest";
import { ApiError } from "../../../shared/api/failure.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { importJob, knownIds, planIds, withAutomaticIds } from "../payrollIds/idPlan.ts";
import { readCsv } from "../readFile.ts";
import { texts } from "../texts.ts";
import { _coerce } from "./coerce.ts";
import { tableToCsv } from "./csvWriter.ts";
import { employeesToExportTable } from "./exportTable.ts";
import { autoMatchHeaders } from "./headers.ts";
import { buildImportRows } from "./importRows.ts";
import { parseCsvText } from "./parseCsvText.ts";
import { resultsToCsv } from "./results.ts";
import { runBulkImport } from "./runBulkImport.ts";
import { readWorkbook } from "./sheetTable.ts";
import type { ImportTable } from "./table.ts";

function rowsOf(table: ImportTable) {
  const matches = autoMatchHeaders(table.headers);
  return buildImportRows({ ...table, matches, idColumn: matches.payrollId });
}

describe("reading", () => {
  test.each([
    ['\uFEFFa,b\r\n"1,5","say ""hi""\nthere"\r\n\r\n', ["a", "b"], [["1,5", 'say "hi"\nthere']]],
    ["a;b;c\n1;2,5;3", ["a", "b", "c"], [["1", "2,5", "3"]]],
    ['"x,y,z"\t\r001', ["x,y,z", "#2"], [["001"]]],
    ['a,b\n"",x"1,2"y,""""\n"open,\nend', ["a", "b"], [["", "x1,2y", '"'], ["open,\nend"]]],
    ["", [], []],
  ])("CSV %j", (text, headers, rows) => {
    expect(parseCsvText(text)).toMatchObject({ headers, rows });
  });

  test("a CSV in the Windows code page keeps its letters", () => {
    expect(readCsv(Buffer.from("a,b\nSi\u00E2n,O\u0092Brien", "latin1")).rows).toEqual([
      ["Siân", "O’Brien"],
    ]);
  });

  test("a header serves one field", () => {
    const headers = ["SİCİL NO", "Clock #", "NI Number", "Surname", "Surname", "__proto__"];
    expect(autoMatchHeaders(headers)).toEqual({
      payrollId: "SİCİL NO",
      nicNumber: "NI Number",
      lastName: "Surname",
    });
  });

  test.each([
    ["number", "£32,000.50", 32_000.5],
    ["number", "12,50", "12,50"],
    ["percent", "4,5 %", 4.5],
    ["percent", "0", 0],
    ["percent", "abc", "abc"],
    ["percent", " ", undefined],
    ["boolean", "maybe", false],
    ["slPlan", "Plan 2", "02"],
    ["reliefMethod", "Company_setting", ""],
    ["date", "12/04/1990", "1990-04-12"],
  ] as const)("a %s cell %j gives %j", (type, cell, value) => {
    expect(_coerce(type, cell)).toBe(value);
  });

  test.each([
    [false, 32_975],
    [true, 31_513],
  ])(
    "a workbook gives exact rates, shown IDs and days (1904 dates: %s)",
    async (date1904, serial) => {
      const cell = (v: number, z: string) => ({ t: "n", v, z });
      const book = xlsx.utils.book_new();
      const cells = [
        cell(1, "000"),
        cell(0.045, "0%"),
        cell(0.07, "0%"),
        cell(serial, "dd/mm/yyyy"),
      ];
      xlsx.utils.book_append_sheet(
        book,
        xlsx.utils.aoa_to_sheet([["Staff ID", "employeeRate", "employerRate", "DOB"], [], cells]),
      );
      book.Workbook = { WBProps: { date1904 } };
      const rows = rowsOf(await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer));
      expect(rows).toMatchObject([{ fileId: "001", numericCell: true }]);
      expect(rows[0]?.payload).toEqual({
        employeeRate: 4.5,
        employerRate: 7,
        dateOfBirth: "1990-04-12",
      });
    },
  );

  test("an export reads back as the same values", () => {
    const values = {
      firstName: "Siân",
      fullAddress: "1 Mill Lane,\nOtley",
      phone: "+44 113 496 0000",
      fixedSalary: 32_000.5,
      pgLoan: false,
      employeeRate: 0,
      pensionReliefMethod: "net_pay",
    } as const;
    const table = employeesToExportTable([
      { ...values, payrollId: "007", dateStarted: "2021-06-01T00:00:00.000Z" },
    ]);
    const [row] = rowsOf(parseCsvText(tableToCsv(table)));
    expect([row?.fileId, row?.payload]).toEqual(["007", { ...values, dateStarted: "2021-06-01" }]);
  });
});

test("the payroll-ID plan finds each problem and numbers the new rows in order", () => {
  const rows = rowsOf(
    parseCsvText(
      "payId,ad,ni,starterType\nHD-1,a\nhd01,b\nŞ1,c\n9,d\n,e,AB1\n,f\n,g\n,h\nX,i,,A\n1.2E+05,j",
    ),
  );
  const owner = { name: "Tom", status: "inactive", left: true, payrollId: "009" } as const;
  const known = knownIds([
    {
      ids: [{ id: "9", ok: false, reason: "taken", owner }],
      existingNi: { AB1: { name: "e", payrollId: "77" } },
    },
  ]);
  const choices = {
    isExisting: (index: number) => [7, 8].includes(index),
    edits: new Map(),
    numbersMissing: true,
  };
  const plan = withAutomaticIds(planIds(rows, choices, known, texts.en), ["N1", "N2"]);
  expect(plan.map(({ finalId, issues }) => issues[0] ?? finalId)).toEqual([
    "same ID twice in the file",
    "same ID twice in the file",
    "HMRC does not accept: Ş",
    "used by: Tom (left)",
    "77",
    "N1",
    "N2",
    "ID required (as in the previous software)",
    "X",
    "1.2E+05",
  ]);
  expect(plan[9]?.warnings).toHaveLength(1);
  const { prepared, skippedRows } = importJob(plan, undefined, false);
  expect(skippedRows).toEqual([{ key: 4, name: "e", payrollId: "77" }]);
  expect(prepared[7]?.payload).toEqual({
    firstName: "i",
    starter: { source: "existing", declaration: "", p45: {} },
    payrollIdMode: "manual",
    payrollId: "X",
  });
});

test("the plan warns of a repeated NI number and a missing ID, and ignores rows that aren't sent", () => {
  const rows = rowsOf(parseCsvText("payId,ni\n1,AB1\n1,AB2\n2,ab 3\n,AB3"));
  const known = knownIds([{ ids: [], existingNi: { AB1: { name: "Ann", payrollId: "9" } } }]);
  const choices = { isExisting: () => false, edits: new Map(), numbersMissing: false };
  const ninoTwice = texts.en("idStep.warnings.ninoTwice");
  const plan = planIds(rows, choices, known, texts.en);
  expect(plan.map(({ issues, warnings }) => [...issues, ...warnings])).toEqual([
    [],
    [],
    [ninoTwice],
    [texts.en("idStep.warnings.noId"), ninoTwice],
  ]);
});

test.each([
  [{ statusCode: 0, code: "TIMEOUT", message: "" }, 50, 20],
  [{ statusCode: 403, message: "Yasak / Forbidden" }, 0, 70],
])("the second of three chunks fails with %j", async (failure, unknown, failed) => {
  const send = vi
    .spyOn(employeesAPI, "bulkImport")
    .mockImplementationOnce(({ rows }) =>
      Promise.resolve({
        success: true,
        data: { results: rows.map(({ key }) => ({ key, status: "created", payrollId: "1" })) },
      }),
    )
    .mockRejectedValue(new ApiError(failure));
  const prepared = Array.from({ length: 120 }, (_, key) => ({
    key,
    payload: { payrollIdMode: key === 0 ? "auto" : "manual" } as const,
  }));
  const result = await runBulkImport({
    companyId: "c",
    prepared,
    names: new Map(),
    saveAsCompanySetting: true,
  });
  expect([result.success, result.unknown, result.failed.length]).toEqual([50, unknown, failed]);
  // The automatic row comes first in the file, but is sent last.
  expect(result.rows[0]?.status).toBe("failed");
  expect(send.mock.calls.map(([body]) => body.saveAsCompanySetting)).toEqual([true, false]);
});

test("the result file guards formulas and says when another ID was given", () => {
  const row = {
    key: 0,
    name: '=A1,"x"',
    status: "created",
    payrollId: "D16",
    changed: true,
    previewed: "D15",
  } as const;
  expect(resultsToCsv([row], "en")).toBe(
    '\uFEFF#,Name,Status,Payroll ID,Message\r\n1,"\'=A1,""x""",created,D16,"previewed D15 was taken; got D16"',
  );
});
