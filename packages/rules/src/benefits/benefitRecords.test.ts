/*
 * Checks the two gates a benefit record passes: the validation of its answers, with the refusal
 * text built from an error, and the normalisation on saving. Both tables start from one valid
 * record and merge a small change over it, so a failing row points to the changed field. The
 * category lookups behind the defaults are checked between the two.
 */
import { expect, test } from "vitest";
import {
  getCategoryDefaults,
  getDefaultPaymentFrequency,
  requiresEndDate,
} from "./benefitCategories.ts";
import { type BenefitAnswers, benefitRecordErrors } from "./benefitRecordErrors.ts";
import { type BenefitToSave, benefitSaveRule } from "./benefitSaveRule.ts";
import { benefitRecordRefusal } from "./recordRefusals.ts";

/**
 * The start carries a time of day. The row whose end is "2026-04-06" still passes, so the two
 * dates must be compared by day: as plain text, the shorter end would sort before the start.
 */
const record: BenefitAnswers = {
  category: "gym_membership",
  amount: "12.50",
  paymentFrequency: "monthly",
  recurrenceType: "ongoing",
  effectiveDate: "2026-04-06T00:00:00Z",
};

// Rows give code, field, reason and change. 999,999.99 is the highest accepted amount, and a blank
// amount is not a number rather than missing. A one-time record may carry an end before its start.
test.each<[string | null, string, string, BenefitAnswers | null]>([
  [null, "", "", {}],
  [null, "", "", { amount: 999_999.99, endDate: "2026-04-06" }],
  [null, "", "", { paymentFrequency: "one-time", endDate: "2020-01-01" }],
  ["BENEFIT_FIELD_INVALID", "amount", "missing", null],
  ["BENEFIT_FIELD_INVALID", "paymentFrequency", "unknown", { paymentFrequency: "daily" }],
  ["BENEFIT_FIELD_INVALID", "amount", "notNumber", { amount: "abc" }],
  ["BENEFIT_FIELD_INVALID", "amount", "notNumber", { amount: " " }],
  ["BENEFIT_FIELD_INVALID", "amount", "range", { amount: -5 }],
  ["BENEFIT_FIELD_INVALID", "amount", "range", { amount: 1_000_000 }],
  [
    "BENEFIT_RECURRENCE_MISMATCH",
    "recurrenceType",
    "oneTimeFrequency",
    { recurrenceType: "one_time" },
  ],
  ["BENEFIT_DATES_INVALID", "effectiveDate", "missing", { effectiveDate: null }],
  ["BENEFIT_DATES_INVALID", "effectiveDate", "format", { effectiveDate: "01/04/2026" }],
  ["BENEFIT_DATES_INVALID", "effectiveDate", "format", { effectiveDate: "2026-13-40" }],
  ["BENEFIT_DATES_INVALID", "endDate", "format", { endDate: "31-12-2026" }],
  ["BENEFIT_DATES_INVALID", "endDate", "beforeStart", { endDate: "2026-04-05" }],
  ["BENEFIT_DATES_INVALID", "endDate", "missing", { recurrenceType: "fixed_term" }],
])("a benefit record: %s %s %s", (code, field, reason, change) => {
  const error = code === null ? null : { code, field, reason };
  // A null change skips the merge and passes null itself as the record, while `{}` is truthy and
  // yields the unchanged valid record.
  expect(benefitRecordErrors(change && { ...record, ...change })).toEqual(error);
});

test("a refusal names the field and the reason in both languages", () => {
  const error = { code: "BENEFIT_FIELD_INVALID", field: "amount", reason: "range" } as const;
  expect(benefitRecordRefusal(error)).toMatchObject({
    tr: "Yan hak: tutar geçersiz (0–999999.99 dışında).",
    en: "Benefit: amount is not valid (outside 0–999999.99).",
  });
});

test("unknown categories get cautious defaults", () => {
  expect(getCategoryDefaults("vouchers")).toMatchObject({ paymentFrequency: "annual" });
  expect(getCategoryDefaults("bonuses")).toBeNull();
  // Plain objects inherit a property called "constructor", so a bare lookup by that name would
  // find a function instead of nothing.
  expect(getCategoryDefaults("constructor")).toBeNull();
  expect(getDefaultPaymentFrequency("bonuses")).toBe("monthly");
  expect(requiresEndDate("bonuses")).toBe(true);
});

const toSave: BenefitToSave = {
  category: "gym_membership",
  paymentFrequency: "monthly",
  recurrenceType: "ongoing",
  effectiveDate: "2026-04-06",
  endDate: null,
};
// Defaults are applied before the recurrence is settled. In the last row the gym default clears
// the end first, so the record stays ongoing; with the end still there, settling would turn it
// into fixed-term.
test.each<[string, Partial<BenefitToSave>, boolean, object]>([
  [
    "a single amount is a one-off",
    { paymentFrequency: "one-time", recurrenceType: "fixed_term", endDate: "2026-05-01" },
    false,
    { recurrenceType: "one_time", endDate: null },
  ],
  [
    "what goes on with an end is fixed-term",
    { endDate: "2026-05-01" },
    false,
    { recurrenceType: "fixed_term", endDate: "2026-05-01" },
  ],
  [
    "the tax year is that of the start",
    { effectiveDate: new Date("2026-04-05"), taxYear: 2030 },
    false,
    { taxYear: 2025 },
  ],
  [
    "a new record takes the defaults of its category",
    { category: "club_membership", recurrenceType: "fixed_term" },
    true,
    { recurrenceType: "ongoing", paymentFrequency: "annual", taxYear: 2026 },
  ],
  [
    "a new ongoing record has no end",
    { recurrenceType: "fixed_term", endDate: "2026-05-01" },
    true,
    { recurrenceType: "ongoing", endDate: null },
  ],
])("%s", (_name, change, takesDefaults, value) => {
  expect(benefitSaveRule({ ...toSave, ...change }, { takesDefaults })).toMatchObject({
    ok: true,
    value,
  });
});

test("a fixed-term record needs an end that isn't before its start", () => {
  const save = (endDate: string | null) =>
    benefitSaveRule({ ...toSave, recurrenceType: "fixed_term", endDate }, { takesDefaults: false });
  // Equal days pass because the rule refuses an end only when it is earlier than the start.
  expect(save("2026-04-06").ok).toBe(true);
  expect(save("2026-04-05")).toMatchObject({ message: "End date must be after effective date" });
  expect(save(null)).toMatchObject({ message: "Fixed term benefits require an end date" });
});
