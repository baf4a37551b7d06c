import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { expect, test } from "vitest";
import { withColumn } from "./mappingEdits.ts";

const mapping: ColumnMapping = {
  template: null,
  layout: "summary",
  format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
  columns: [],
  payCodes: [],
  defaultKind: "normal",
};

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
