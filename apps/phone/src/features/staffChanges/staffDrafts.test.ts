import type { ClientRequestRow } from "@quorvex/contracts/serviceRequest";
import { validate } from "@quorvex/rules/phone/mobileRequestSchemas";
import { expect, test } from "vitest";
import { TRANSLATORS } from "../../i18n/translate";
import { changeSubtitle, sentChanges } from "./sentChanges";
import {
  amountOf,
  changePayload,
  EMPTY_CHANGE,
  EMPTY_STARTER,
  hasUnreadableHours,
  type StarterDraft,
  starterPayload,
  stepOfErrors,
} from "./staffDrafts";

const STARTER: StarterDraft = {
  ...EMPTY_STARTER,
  firstName: "Noah",
  lastName: "Clarke",
  dateOfBirth: "1998-07-15",
  gender: "male",
  line1: "4 Mill Lane",
  postcode: "LS1 4AP",
  startDate: "2026-11-02",
  firstPayDate: "2026-11-28",
  jobTitle: "Joiner",
  annual: "30000",
  payFrequency: "M1",
  starterDeclaration: "A",
};

function wrongFields(kind: string, payload: unknown): string[] {
  const checked = validate(kind, payload);
  return checked.ok ? [] : Object.keys(checked.fields);
}

test.each([
  ["30,000", 30_000],
  [" £ 30 000.50 ", 30_000.5],
  ["12.5", 12.5],
  ["0", 0],
  ["", null],
  ["£", null],
  ["12,5", null],
  ["0,125", null],
  ["30.000", null],
  ["3e4", null],
  ["-5", null],
])("the amount %j is %j", (text, amount) => {
  expect(amountOf(text)).toBe(amount);
});

test.each<[Partial<StarterDraft>, number]>([
  [{ invitesToApp: true, email: "noah@", postcode: "" }, 1],
  [{ postcode: "Leeds", annual: "" }, 2],
  [{ addressAbroad: true }, 2],
  [{ annual: "" }, 3],
  [{ payFrequency: null }, 3],
  [{ starterDeclaration: null }, 4],
  [{ hasP45: true }, 4],
  [{ hasStudentLoan: true }, 4],
])("a starter with %j is refused and returns to step %i", (change, step) => {
  const wrong = wrongFields("starter", starterPayload({ ...STARTER, ...change }));
  expect(wrong).not.toEqual([]);
  expect(stepOfErrors(wrong)).toBe(step);
});

test("answers that a later choice has hidden aren't sent", () => {
  const hidden = {
    nino: "HIDDEN",
    isNinoUnknown: true,
    email: "HIDDEN",
    postcode: "HIDDEN",
    hoursPerWeek: "37",
  };
  const payload = starterPayload(
    { ...STARTER, ...hidden, addressAbroad: true, foreignCountry: "France" },
    "HIDDEN",
  );
  expect(JSON.stringify(payload)).not.toMatch(/HIDDEN|hoursPerWeek/u);
  expect(wrongFields("starter", payload)).toEqual([]);
});

test("weekly hours that can't be read are refused, not dropped", () => {
  const refuses = (hoursPerWeek: string) =>
    hasUnreadableHours({ ...STARTER, payType: "hourly", hoursPerWeek });
  expect(["", "37.5", "37,5", "375"].map((text) => refuses(text))).toEqual([
    false,
    false,
    true,
    true,
  ]);
});

test("a change that is ticked but empty is refused, even beside a complete one", () => {
  const ticked = ["jobTitle", "pay", "payFrequency", "name"] as const;
  const payload = changePayload({
    ...EMPTY_CHANGE,
    ticked,
    jobTitle: "Foreman",
    effectiveDate: "2026-12-01",
  });
  expect(wrongFields("change", JSON.parse(JSON.stringify(payload)))).toEqual([
    "pay.annual",
    "payFrequency",
    "name",
  ]);
});

test("the sent list has each staff change once, newest first, and dates a resolved one by its UTC day", () => {
  const rows = [
    { id: "1", ref: "RQ-1", kind: "starter", status: "open", updatedAt: "2026-10-01T09:00:00Z" },
    { id: "2", ref: "RQ-2", kind: "question", status: "open", updatedAt: "2026-10-05T09:00:00Z" },
    { id: "3", ref: "RQ-3", kind: "leaver", status: "open", updatedAt: "2026-09-30T09:00:00Z" },
    { id: "3", ref: "RQ-3", kind: "leaver", status: "resolved", updatedAt: "2026-10-02T23:30:00Z" },
  ] as ClientRequestRow[];
  expect(sentChanges(rows).map((row) => changeSubtitle(row, TRANSLATORS.en))).toEqual([
    "Processed 2 Oct 2026",
    "RQ-1",
  ]);
});
