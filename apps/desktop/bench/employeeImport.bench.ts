/** Reading a CSV file and planning its payroll IDs must grow in line with the number of rows. */
import { compared, type Report } from "@quorvex/server/bench/report";
import { autoMatchHeaders } from "../src/features/employeeImport/core/headers.ts";
import { buildImportRows } from "../src/features/employeeImport/core/importRows.ts";
import { knownIds, planIds } from "../src/features/employeeImport/payrollIds/idPlan.ts";
import { readCsv } from "../src/features/employeeImport/readFile.ts";
import type { T } from "../src/features/employeeImport/texts.ts";

const RUNS = 15;
/** The real texts load only in a Vite build. These rows have no problems, so none is needed. */
const NO_TEXTS = (() => "") as unknown as T;
const CHOICES = {
  isExisting: () => true,
  numbersMissing: true,
  included: new Map<number, boolean>(),
  today: "2026-10-26",
};

function fastestMs(count: number): number {
  const lines = Array.from(
    { length: count },
    (_, n) => `E${n},Ann,Price,AB${100_000 + n}A,12/04/1990,"£32,000",5%`,
  );
  const bytes = Buffer.from(
    ["Works No,Forename,Surname,NINO,DOB,fixedSalary,employeeRate", ...lines].join("\r\n"),
  );
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now();
    const table = readCsv(bytes);
    const matches = autoMatchHeaders(table.headers);
    planIds(
      buildImportRows({ ...table, matches, idColumn: matches.payrollId }),
      CHOICES,
      knownIds([]),
      NO_TEXTS,
    );
    return performance.now() - start;
  });
  return Math.min(...times);
}

export default function bench(report: Report): void {
  const [large, small] = [fastestMs(5000), fastestMs(500)];
  report("reading and planning 500 rows, and 5,000", ...compared(small, large, 12));
}
