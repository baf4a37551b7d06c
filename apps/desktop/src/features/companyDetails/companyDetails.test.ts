import { expect, test } from "vitest";
import { renderActivityTitle } from "./activity/activityTitle.ts";
import { fieldPatch } from "./fields/fieldPatch.ts";
import { fileTypeOf } from "./fileTypeOf.ts";
import { needsEpsInTime } from "./recoveredPay.ts";

test.each([
  ["payeReference", " 123 / A246 ", { payeReference1: "123", payeReference2: "A246" }],
  ["payeReference", "123A246", { payeReference1: "123A246", payeReference2: "" }],
  ["payeReference", "1/2/3", { payeReference1: "1", payeReference2: "2" }],
  ["taxId", "GB1", { taxNumber: "GB1" }],
  ["companyCity", " York ", { companyCity: " York " }],
] as const)("the tile %s saves %j as %j", (field, text, patch) => {
  expect(fieldPatch(field, text)).toEqual(patch);
});

test.each([
  ["2026-08-10", ["2026-07-22", "2026-08-21", "2026-09-22"], [0, 1, 2]],
  ["2026-08-23", ["2026-07-22", "2026-08-21", "2026-09-22"], [1, 2]],
  // A quarter is one payment.
  ["2026-08-10", ["2026-07-22", "2026-07-22", "2026-10-22"], [1, 2]],
  ["2027-04-15", ["2026-07-22", "2026-08-21", "2026-09-22"], []],
])("on %s, of the payments due on %j the EPS matters to %j", (today, dueDates, expected) => {
  const months = dueDates.map((dueDate) => ({ dueDate, breakdown: { statutoryRecovered: 100 } }));
  // A month without recovered pay is never named.
  months.push({ dueDate: dueDates[2] ?? "", breakdown: { statutoryRecovered: 0 } });
  const named = months.filter((row) => needsEpsInTime(row, months, today));
  expect(named.map((row) => months.indexOf(row))).toEqual(expected);
});

test.each([
  [{ extension: ".PDF" }, "pdf"],
  [{ mime: "application/vnd.openxmlformats-officedocument.wordprocessingml.document" }, "word"],
  [{ mime: "text/csv", extension: "csv" }, "excel"],
  [{ mime: "Image/PNG" }, "image"],
  [{ mime: "application/x-7z-compressed" }, "archive"],
  [{ mime: "text/plain", extension: "txt" }, "other"],
])("the document %j is of kind %s", (file, kind) => {
  expect(fileTypeOf(file)).toBe(kind);
});

test.each([
  [{ title: "Stored title" }, "Stored title"],
  [{ action: "visit.booked", title: "Stored title" }, "Stored title"],
  [{ action: "visit.booked" }, "Visit booked"],
  [
    { action: "employee.updated", entity: { name: "Ann" }, meta: { name: {} } },
    "Details of Ann changed",
  ],
  [
    { action: "employee.updated", entity: { name: "Ann" }, meta: { name: "Bo" } },
    "Details of Bo changed",
  ],
  [{ action: "employee.updated" }, "Details of changed"],
])("the activity %j is titled %s", (log, title) => {
  expect(renderActivityTitle(log, "en")).toBe(title);
});
