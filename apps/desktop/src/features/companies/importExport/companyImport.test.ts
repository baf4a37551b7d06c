import { expect, test } from "vitest";
import { parseCsvText } from "../../employeeImport/core/parseCsvText.ts";
import type { ImportTable } from "../../employeeImport/core/table.ts";
import { autoMatchCompanyHeaders, buildCompanyRows } from "./companyRows.ts";
import { companiesToExportTable, employeesFileName } from "./exports.ts";
import { NOT_SENT, runCompanyImport } from "./runCompanyImport.ts";

const rowsOf = (table: ImportTable) =>
  buildCompanyRows(table, autoMatchCompanyHeaders(table.headers));

test.each<[Record<string, string>, object]>([
  [{ payeReferenceFull: "123 / A246" }, { payeReference1: "123", payeReference2: "A246" }],
  [{ payeReferenceFull: "A246" }, { payeReference2: "A246" }],
  [{ payeReferenceFull: "123/A246", payeReference1: "456" }, { payeReference1: "456" }],
  [{ establishmentDate: "31/12/2020" }, { establishmentDate: "2020-12-31" }],
  [{ establishmentDate: "2020-02-30" }, { establishmentDate: "2020-02-30" }],
  [{ "Company Type": " LTD " }, { companyType: "private_limited" }],
  [{ companyType: "Şahıs işletmesi" }, { companyType: "solo_trader" }],
  [{ companyType: "PLC" }, { companyType: "PLC" }],
])("the cells %j give %j", (cells, payload) => {
  const [row] = rowsOf({ headers: Object.keys(cells), rows: [Object.values(cells)] });
  expect(row).toEqual({ index: 0, rowNumber: 2, name: "#2", payload });
});

test("an empty row is skipped but keeps its number, and a repeated header is read once", () => {
  const table = {
    headers: ["companyName", "notes", "companyName"],
    rows: [
      ["", "only a note", ""],
      ["Acme Ltd", "", "Other Ltd"],
    ],
  };
  expect(rowsOf(table)).toEqual([
    { index: 1, rowNumber: 3, name: "Acme Ltd", payload: { companyName: "Acme Ltd" } },
  ]);
});

test("the headings of companies are found below a title, whatever separates them", () => {
  const fieldsIn = (cells: readonly string[]) => Object.keys(autoMatchCompanyHeaders(cells)).length;
  const csv = "Clients, 2026, Leeds\n\ncompanyName;companyNo;companyType\nAcme Ltd;012;LTD";
  expect(rowsOf(parseCsvText(csv, fieldsIn))).toMatchObject([
    { rowNumber: 4, name: "Acme Ltd", payload: { companyNo: "012" } },
  ]);
});

test("an export imports again as it is, without a tax year that isn't one", () => {
  const company = {
    companyName: "Acme Ltd",
    companyType: "partnership",
    companyNo: "012",
  } as const;
  const stored = { ...company, taxYear: "unknown", establishmentDate: "2020-12-31T00:00:00.000Z" };
  expect(rowsOf(companiesToExportTable([stored]))[0]?.payload).toEqual({
    ...company,
    establishmentDate: "2020-12-31",
  });
});

test("the run goes on after a refusal, and sends nothing more after the request limit", async () => {
  const rows = rowsOf({ headers: ["companyName"], rows: [["A"], ["B"], ["C"], ["D"]] });
  const refusals = [{ statusCode: 400, code: "EMAIL_INVALID" }, null, { statusCode: 429 }];
  const progress: number[] = [];
  let requests = 0;
  const result = await runCompanyImport(
    rows,
    () => {
      const refusal = refusals[requests++];
      return refusal
        ? Promise.reject(Object.assign(new Error("refused"), refusal))
        : Promise.resolve({ data: { _id: "new" } });
    },
    (percent) => progress.push(percent),
  );
  expect([requests, result.created, progress]).toEqual([3, 1, [25, 50, 75, 100]]);
  expect(result.failed.map(({ name, code }) => [name, code])).toEqual([
    ["A", "EMAIL_INVALID"],
    ["C", NOT_SENT],
    ["D", NOT_SENT],
  ]);
});

test.each([
  ["Acme Ltd.", "Acme_Ltd._employees"],
  ["Ö Ü", "__employees"],
  ["", "company_employees"],
])("the employees of %j are exported as %s", (name, fileName) => {
  expect(employeesFileName(name)).toBe(fileName);
});
