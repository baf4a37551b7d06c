import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import { computeLiability } from "@quorvex/rules/rti/hmrcLiability";
import { expect, test } from "vitest";
import { renderActivityTitle } from "./activity/activityTitle.ts";
import { isAllowanceUsedUp } from "./allowanceLeft.ts";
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
  ["2026-08-10", ["2026-07-22", "2026-08-21", "2026-09-22"], "late", [0, 1, 2]],
  ["2026-08-23", ["2026-07-22", "2026-08-21", "2026-09-22"], "late", [1, 2]],
  // A quarter is one payment.
  ["2026-08-10", ["2026-07-22", "2026-07-22", "2026-10-22"], "late", [1, 2]],
  ["2027-04-15", ["2026-07-22", "2026-08-21", "2026-09-22"], "late", []],
  ["2027-04-15", ["2026-07-22", "2026-08-21", "2026-09-22"], "no", [0, 1, 2]],
  ["2026-08-10", ["2026-07-22", "2026-08-21", "2026-09-22"], "inTime", []],
] as const)(
  "on %s, of the payments due on %j whose EPS is there: %s, it matters to %j",
  (today, dueDates, recoveryReported, expected) => {
    const row = { recoveryReported, breakdown: { statutoryRecovered: 100 } };
    const months = dueDates.map((dueDate) => ({ ...row, dueDate }));
    // A month without recovered pay is never named.
    months.push({ ...row, dueDate: dueDates[2], breakdown: { statutoryRecovered: 0 } });
    const named = months.filter((month) => needsEpsInTime(month, months, today));
    expect(named.map((month) => months.indexOf(month))).toEqual(expected);
  },
);

/** Five people on £30,000, whom other software has paid until a month. */
function liabilityAfter(
  monthsElsewhere: number,
  months: readonly number[],
  people = 5,
  allowanceClaimed = false,
) {
  const toDate = (month: number) => ({
    month,
    tax: 290.4 * month * people,
    eeNI: 116.16 * month * people,
    erNI: 312.45 * month * people,
  });
  return computeLiability({
    taxYear: 2026,
    employmentAllowance: { claimed: true },
    months: months.map(toDate),
    ...(monthsElsewhere > 0 && { before: { ...toDate(monthsElsewhere), allowanceClaimed } }),
  });
}

test("the end of an allowance that other software also used is named until its month is due", () => {
  const october = liabilityAfter(6, [7]);
  // Of the allowance of £10,500, £1,126.50 are left for £1,562.25 of employer NI.
  expect(october.months).toMatchObject([{ amount: 2_468.55, dueDate: "2026-11-20" }]);
  expect(isAllowanceUsedUp(october, "2026-11-20")).toBe(true);
  expect(isAllowanceUsedUp(october, "2026-11-21")).toBe(false);
  const inNovember = (view: HmrcLiability) => isAllowanceUsedUp(view, "2026-11-10");
  expect(inNovember(liabilityAfter(5, [6]))).toBe(false);
  // Nothing was left for the first month here, so the claim has changed no sum.
  expect(inNovember(liabilityAfter(6, [7], 10))).toBe(true);
  expect(inNovember(liabilityAfter(6, [7], 10, true))).toBe(false);
  expect(inNovember(liabilityAfter(6, [7], 5, true))).toBe(true);
  expect(inNovember(liabilityAfter(5, [6, 7], 10))).toBe(false);
  expect(inNovember(liabilityAfter(6, [7, 8, 9, 10, 11, 12], 2))).toBe(false);
  expect(inNovember(liabilityAfter(0, [1, 2, 3, 4, 5, 6, 7]))).toBe(false);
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
