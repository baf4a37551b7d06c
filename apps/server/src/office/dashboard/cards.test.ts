/*
 * Checks the dashboard's helper functions with fixed inputs, without a server or a database. The
 * tables pair an input with the full expected result: HMRC dates and percentages as short values,
 * activity items as whole objects. `metaOf` is compared with `toEqual`, which ignores keys that
 * are undefined but fails on any extra value, so a detail that slips past the allow-list breaks a
 * test.
 */
import { expect, test } from "vitest";
import { metaOf } from "./activityMeta.ts";
import { hmrcDatesOn } from "./hmrcDates.ts";
import { initialsOf } from "./pendingPayrolls.ts";
import { percentsOf } from "./poll.ts";

// prettier-ignore
test.each([
  ["2026-11-06", {}, "eps 13, payePayment 14"],
  ["2026-11-06", { quarterly: true }, "eps 13"],
  ["2026-11-06", { payday: "2026-11-19" }, "fps 13, eps 13, payePayment 14"],
  ["2027-04-06", {}, "newTaxYear 0, eps 13, payePayment 16"],
  ["2026-06-06", {}, "eps 13, payePayment 16, p11d 30"],
  ["2026-06-07", {}, "eps 12, payePayment 15, p11d 29, class1a 45"],
])("HMRC dates on %s with %j: %s", (today, facts, expected) => {
  // One joined string checks order, days and absent dates together. From 6 November, 13 days lead
  // to the 19th and 14 to Friday the 20th, as the 22nd is a Sunday.
  const rows = hmrcDatesOn(today, facts).map(({ key, daysLeft }) => `${key} ${daysLeft}`);
  expect(rows.join(", ")).toBe(expected);
});

// prettier-ignore
test.each([
  [[0, 0], 0, [0, 0]],
  [[1, 1, 1], 3, [34, 33, 33]],
  [[1, 1, 4], 6, [17, 17, 66]],
  [[1, 2], 3, [33, 67]],
  [[1, 8], 8, [13, 100]],
])("%j of %i voters are %j percent", (counts, voters, expected) => {
  // Where the counts add up to the voters, the percentages add up to 100: plain rounding of 1, 1
  // and 4 out of 6 would give 17 + 17 + 67 = 101. With 9 choices by 8 voters each share stands
  // alone, so 12.5 becomes 13 beside 100.
  expect(percentsOf(counts, voters)).toEqual(expected);
});

test("a company's initials come from its letters and digits, in any script", () => {
  // A single word gives its first two letters, several words the first letter of the first two,
  // and a name without letters or digits a dash.
  const names = ["Acme", "acme payroll Ltd", "& Co", "?!", "çiçek şirketi"];
  expect(names.map(initialsOf)).toEqual(["AC", "AP", "CO", "—", "ÇŞ"]);
});

/**
 * One field more than an item shows. None of these names may show its value, so the expected rows
 * carry no `to`.
 */
const manyFields = Object.fromEntries(Array.from({ length: 9 }, (_, index) => [`f${index}`, 1]));
/**
 * The id is there to be left out: `toEqual` would fail if it came through.
 */
const target = { type: "team", name: "Ada", id: "secret" };

// prettier-ignore
const ROWS: [string, Parameters<typeof metaOf>[0], object][] = [
  [
    "values only of harmless fields",
    { category: "Employee", meta: { nicNumber: "AB123456C", payrollId: " 7 " }, diff: { changed: { fixedSalary: { from: 1, to: 2 }, status: { from: "active", to: { a: 1 } } }, removed: { taxCode: "K".repeat(200) } } },
    { changes: [{ field: "fixedSalary", kind: "changed" }, { field: "status", kind: "changed", from: "active" }, { field: "taxCode", kind: "removed", from: "K".repeat(80) }], employee: { payrollId: "7" } },
  ],
  ["at most eight changes", { category: "Company", diff: { added: manyFields } }, { changes: Object.keys(manyFields).slice(0, 8).map((field) => ({ field, kind: "added" })) }],
  ["no technical fields, which take no places either", { category: "Documents", diff: { changed: { updatedAt: { from: 1, to: 2 }, "editorMeta.cardType": { from: "a", to: "b" } }, added: manyFields } }, { changes: Object.keys(manyFields).slice(0, 8).map((field) => ({ field, kind: "added" })) }],
  ["nothing of a change of technical fields alone", { category: "Documents", diff: { changed: { updatedAt: { from: 1, to: 2 } } }, meta: { updatedFields: ["title"] } }, {}],
  ["field names without a diff", { category: "Company", meta: { updatedFields: ["a", 1] } }, { changes: [{ field: "a", kind: "changed" }] }],
  [
    "five share targets without their ids",
    { category: "Files", entity: { name: "a.pdf" }, meta: { size: "12", targets: [null, { type: "x", name: "Bo" }, target, target, target, target, target] } },
    { file: { name: "a.pdf", targets: { list: [{ kind: null, name: "Bo" }, ...Array.from({ length: 4 }, () => ({ kind: "team", name: "Ada" }))], more: 2 } } },
  ],
  ["a mail without its addresses", { category: "Emails", entity: { name: "Hello" }, meta: { to: ["a@example.com"], recipientCount: 1 } }, { email: { subject: "Hello", recipients: 1 } }],
  ["the totals of a deleted run", { category: "FPS", entity: { type: "FPS" }, meta: { employeeCount: 2, totalNetAmount: 10.126, totalEmployerPension: 3, taxMonth: 7 } }, { payroll: { employees: 2, net: 10.13 }, hmrc: { taxMonth: 7 } }],
  ["nothing of values of the wrong shape", { category: "Files", diff: [1], meta: "text" }, {}],
];

test.each(ROWS)("an activity item shows %s", (_name, row, expected) => {
  // No run is passed, so the payroll figures can come only from the row's meta.
  expect(metaOf(row)).toEqual(expected);
});
