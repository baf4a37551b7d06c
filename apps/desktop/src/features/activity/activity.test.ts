/*
 * Checks the words in which the activity feature tells of a log: its headline, who did it, what
 * changed, and the figures on a card. The helpers are called directly with small made-up logs and
 * one language's texts, so nothing is drawn and no server is needed. Most cases are tables, where
 * a new rule is one more row.
 */
import { ACTIONS } from "@quorvex/contracts/auditActions";
import { expect, test } from "vitest";
import { auditTitles } from "./auditTitles.ts";
import { cardContent } from "./cardContent.ts";
import { changeText, diffFields, fieldLabel } from "./fields.ts";
import { actorOf, headlineOf } from "./logTitle.ts";
import { texts } from "./texts.ts";

test("every audit action has a title", () => {
  // Compares the list of actions without a title to an empty one, so a failure names the actions
  // that still need one.
  expect(Object.values(ACTIONS).filter((action) => !auditTitles[action])).toEqual([]);
});

// The name stands either inside the title or beside it, never in both. An ending such as
// "kill-progress" is enough to find a title for a longer action. "Email template created: {name}"
// loses its end and gives the name separately. "visit.booked" has no title in the table, so its
// headline is made from the action itself.
test.each([
  ["employee.smp.kill-progress", { title: "Statutory payment of Ann ended", name: "" }],
  ["email.template.created", { title: "Email template created", name: "Ann" }],
  ["benefit.created", { title: "Benefit added", name: "Medical insurance — Ann" }],
  ["employee.updated", { title: "Details of Ann changed", name: "" }],
  ["visit.booked", { title: "Visit booked", name: "Ann" }],
])("the headline of %s names its subject once", (action, headline) => {
  // A benefit's name begins with the stored word for its kind, which has to come out as "Medical
  // insurance" in the headline.
  const entity = action.startsWith("benefit.")
    ? { type: "Benefit", name: "medical_insurance — Ann" }
    : { name: "Ann" };
  expect(headlineOf({ action, entity }, texts.en)).toEqual(headline);
});

// Opening or downloading through a protected link counts as the visitor's act, even though these
// logs carry the name of a colleague. Only the making of the link is credited to that name.
test("a visit of a protected link is the visitor's, and making one its maker's", () => {
  const actorName = "Ann Clerk";
  expect(actorOf({ action: "payslip.public-link.viewed", actorName }, texts.en)).toBe("Visitor");
  expect(actorOf({ action: "p45.public-link.downloaded", actorName }, texts.tr)).toBe("Ziyaretçi");
  expect(actorOf({ action: "p45.public-link.generated", actorName }, texts.en)).toBe(actorName);
});

// The field decides how a value is read: M1 is "Monthly" as a payroll type, while a tax code is
// shown as it is. A missing value is a dash.
test.each([
  ["taxCode", "1257L", "BR", "1257L → BR"],
  ["payrollType", "M1", "W1", "Monthly → Weekly"],
  ["workplacePension", "opt-in", "opt-out", "Member → Not a member"],
  ["companyType", undefined, "solo_trader", "— → Sole trader"],
  ["status", true, false, "Active → Inactive"],
])("a change of %s is told in words", (field, from, to, text) => {
  expect(changeText(field, from, to, texts.en)).toBe(text);
});

// The first entry of each row is the name of its test. An empty text, null, an empty list and a
// missing field all count as the same, and so do 1 and "1". The time of the last update is never
// told. A nested record becomes one row for each value that changed, and `false` against a missing
// mark gives no row. A list is told only by its length, so 1 item becomes 2 items whatever they
// hold.
test.each([
  [
    "values count as changed if they differ as text",
    { a: null, b: 1, c: [], d: "x", updatedAt: "1" },
    { a: "", b: "1", d: "y", updatedAt: "2" },
    ["D: x → y"],
  ],
  [
    "a nested record is told by its values",
    { holidayYearStart: null, schemeCeased: { status: false, date: null, reason: null } },
    {
      holidayYearStart: { month: 4, day: 6 },
      schemeCeased: { status: true, date: "2026-10-05", reason: "closure" },
    },
    [
      "Scheme ceased: No → Yes",
      "Scheme ceased on: — → 2026-10-05",
      "Reason: — → Business closed",
      "Holiday year: month: — → 4",
      "Holiday year: day: — → 6",
    ],
  ],
  [
    "a missing mark is no change",
    { leavingDetails: { status: false, dateOfLeaving: null, paymentAfterLeaving: false } },
    { leavingDetails: { status: true, dateOfLeaving: "2026-10-05", reasonForLeaving: "RES" } },
    ["Leaver: No → Yes", "Leaving date: — → 2026-10-05", "Reason: — → Resignation"],
  ],
  [
    "a list is told by its length",
    { list: [{ a: 1 }] },
    { list: [1, 2] },
    ["List: 1 item → 2 items"],
  ],
])("%s", (_, before, after, told) => {
  // Joins the label and the change as a reader sees them, so one comparison covers which rows
  // there are, their order and their words.
  const rows = diffFields(before, after).map(
    ({ key, from, to }) => `${fieldLabel(key, texts.en)}: ${changeText(key, from, to, texts.en)}`,
  );
  expect(rows).toEqual(told);
});

// The two kinds of zero differ: no employees is still told, as "0 employees", but a net total of 0
// is left out and only the gross figure remains.
test("a new pay run's card shows its figures, and leaves out a total of zero", () => {
  const meta = { payPeriod: "7/2026", employeeCount: 0, grossTotal: 1200, netTotal: 0 };
  expect(cardContent({ action: "payroll.batch.created", meta }, texts.en)).toMatchObject({
    chips: ["7/2026", "0 employees"],
    facts: [{ label: "Gross", value: "£1,200.00" }],
  });
});
