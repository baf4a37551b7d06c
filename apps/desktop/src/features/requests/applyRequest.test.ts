import type { RequestedPay } from "@quorvex/contracts/requestPayloads";
import { addDays, ukToday } from "@quorvex/rules/calendar/days";
import { BadDraftError } from "@quorvex/rules/phone/employeeDraft";
import { expect, test } from "vitest";
import { STARTER } from "../../../test/requests.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { fittedTo, unmappedLines } from "../employees/applyContext.ts";
import { texts as employeeTexts } from "../employees/texts.ts";
import { buildChangeApply, buildLeaverApply, buildStarterApply } from "./applyRequest.ts";

const P45 = {
  starterDeclaration: undefined,
  p45FileId: "a".repeat(24),
  previousPay: 12_000,
  previousTax: 0,
  leavingDate: "2026-09-30",
  taxCode: "1100L",
};

test.each<[string, object, object, string[]]>([
  [
    "a week's hours become a month's",
    {},
    { hoursTotal: 162.5, studentLoan: "yes", studentLoanPlan: "01", starter: { declaration: "A" } },
    ["firstPayDate"],
  ],
  ["four-weekly", { payFrequency: "W4" }, { hoursTotal: 150 }, ["firstPayDate"]],
  [
    "a salary, without a loan",
    { pay: { type: "salary", annual: 28_000 }, studentLoan: undefined, notes: "Part time" },
    { salaryType: "fixed", fixedSalary: 28_000, studentLoan: "no" },
    ["firstPayDate", "notes"],
  ],
  [
    "a P45 with no tax paid",
    P45,
    { starter: { source: "p45", p45: { payToDate: "12000", taxToDate: "0", taxCode: "1100L" } } },
    ["firstPayDate"],
  ],
  [
    "a director's own job title is left to the clerk",
    { isDirector: true },
    { jobTitle: "Director" },
    ["firstPayDate", "jobTitle"],
  ],
])("a starter: %s", (_, changes, mapped, unmapped) => {
  expect(buildStarterApply({ ...STARTER, ...changes })).toMatchObject({ mapped, unmapped });
});

test("an invitation that the client has asked for is left to the clerk", () => {
  const payload = { ...STARTER, email: "kofi@home.example" };
  const context = { reqId: "1", kind: "starter", payload, ...buildStarterApply(payload) } as const;
  expect(unmappedLines(context, employeeTexts.en)).toContainEqual({
    label: "Invite to the phone app, from the profile after saving",
    value: "kofi@home.example",
  });
});

test("a starter without a first name can't be applied", () => {
  expect(() => buildStarterApply({ ...STARTER, firstName: "" })).toThrow(BadDraftError);
});

test("a leaver lists only the extras that say something", () => {
  const leaver = { lastWorkingDay: "2026-10-30", reason: "retired" } as const;
  expect(buildLeaverApply({ ...leaver, paymentAfterLeaving: false, finalPayNotes: "" })).toEqual({
    initial: { dateOfLeaving: "2026-10-30", reasonForLeaving: "RET" },
    unmapped: [],
  });
  expect(
    buildLeaverApply({ ...leaver, paymentAfterLeaving: true, finalPayNotes: "3 days" }).unmapped,
  ).toEqual(["paymentAfterLeaving", "finalPayNotes"]);
});

test("a change overrides only what it names, and lists its date and a salary", () => {
  const fields = {
    name: { first: "", last: "Bayliss" },
    address: STARTER.address,
    pay: { type: "salary", annual: 30_000 },
  } as const;
  expect(buildChangeApply({ fields, effectiveDate: "2027-01-01" })).toStrictEqual({
    overrides: {
      lastName: "Bayliss",
      fullAddress: "1 Mill Road\nLeeds",
      postcode: "LS6 2AB",
      city: "",
      addressAbroad: false,
    },
    unmapped: ["pay.annual", "pay.type", "effectiveDate"],
  });
});

const AFTER_TODAY = addDays(ukToday(), 1);

test.each<[string, "hourly" | undefined, RequestedPay & { hours?: number }, string[], object]>([
  [
    "a rise of a salary",
    undefined,
    { type: "salary", annual: 38_000 },
    ["Annual salary: £38,000.00", "Pay type: Fixed salary"],
    {},
  ],
  [
    "a salaried employee's new hourly rate, which the form has no field for",
    undefined,
    { type: "hourly", hourly: 21, hours: 37.5 },
    ["Hourly rate: £21.00", "Hours: 37.5", "Pay type: Hourly"],
    {},
  ],
  [
    "an hourly employee's new rate",
    "hourly",
    { type: "hourly", hourly: 21, hours: 150 },
    ["Pay type: Hourly"],
    { hourlyPrice: 21, hoursTotal: 150 },
  ],
])("what isn't filled in is listed: %s", (_, salaryType, pay, lines, overrides) => {
  const payload = { fields: { pay }, effectiveDate: AFTER_TODAY };
  const context = { reqId: "1", kind: "change", payload, ...buildChangeApply(payload) } as const;
  const fitted = fittedTo(context, { salaryType });
  expect(fitted.overrides).toEqual(overrides);
  expect(
    unmappedLines(fitted, employeeTexts.en).map(({ label, value }) => `${label}: ${value}`),
  ).toEqual([
    ...lines,
    `Effective date: ${formatDate(AFTER_TODAY)}. What you save here counts at once.`,
  ]);
});

test.for<[stored: string | undefined, asked: string, title: string | undefined]>([
  ["Director", "Managing director", undefined],
  ["Florist", "Managing director", "Managing director"],
  ["Florist", "Director", "Director"],
  [undefined, "Florist", "Florist"],
])("a change of the title %s to %s fills in %s", ([stored, asked, title]) => {
  const payload = { fields: { jobTitle: asked, name: { last: "Bayliss" } }, effectiveDate: "" };
  const context = { reqId: "1", kind: "change", payload, ...buildChangeApply(payload) } as const;
  const { overrides, unmapped } = fittedTo(context, { jobTitle: stored });
  expect(overrides).toMatchObject({ lastName: "Bayliss" });
  expect([overrides?.jobTitle, unmapped]).toEqual([title, title ? [] : ["jobTitle"]]);
});
