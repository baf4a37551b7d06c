import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { expect, test } from "vitest";
import { withColumn, withShortNames } from "./mappingEdits.ts";

const mapping: ColumnMapping = {
  template: null,
  layout: "summary",
  format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
  columns: [],
  payCodes: [],
  defaultKind: "normal",
};

test("short names of columns are known, unless another column has their meaning", () => {
  const headers = ["Staff no", "Emp name", "Total hrs", "Basic hrs", "O/T", "Hrs worked"];
  const found = withShortNames(mapping, headers).columns;
  expect(found).toMatchObject([
    { source: "Staff no", target: "payrollId" },
    { source: "Emp name", target: "displayName" },
    { source: "Total hrs", target: "hours", kind: "normal" },
  ]);
  const known = { ...mapping, columns: found.slice(1) };
  expect(withShortNames(known, ["Clock no", "Hrs"])).toBe(known);
});

test.each([
  ["Total hrs", "hours", "normal"],
  ["O/T", "hours", "overtime"],
  ["Overtime hours", "hours", "overtime"],
  ["Hols", "hours", "holiday"],
  ["Sick hrs", "hours", "sick"],
  ["Commission", "amount", "commission"],
  ["Holiday bonus", "amount", "bonus"],
] as const)("the column %j, chosen as %s, has the kind %s", (source, target, kind) => {
  expect(withColumn(mapping, source, { target }).columns).toEqual([{ source, target, kind }]);
});
