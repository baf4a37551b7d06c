import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { expect, test } from "vitest";
import { texts } from "../texts.ts";
import { wholeRunNotes } from "./wholeRun.ts";

type Run = Parameters<typeof wholeRunNotes>[0];

const ORDINARY = { row: { pal: null, supplementary: false } };
const AFTER_LEAVING = { row: { pal: { type: "regular" as const }, supplementary: false } };
const notesOn = (
  paymentDate: string,
  today: string,
  change: Partial<Run["data"]> = {},
  worked = [ORDINARY] as Run["worked"],
) =>
  wholeRunNotes(
    { paymentDate, today, worked, data: { rates: config, company: {}, ...change } },
    texts.en,
  );

const { "27-28": year } = config;
const ONE_CHANGED = {
  rates: { "27-28": { ...year, provisional: year?.provisional?.slice(1) } } as never,
};
const NONE_LEFT = { rates: { "27-28": { ...year, provisional: [] } } as never };

const PROVISIONAL =
  "The figures for 2027-28 are provisional. If they change, make this pay run again.";
const LAST_YEARS =
  "Some figures for 2027-28 are still last year's. Contact support before you send this pay run.";
const ONCE_A_YEAR =
  "By the EPS settings, everybody here is paid once a year, in tax month 12. If that has changed, change or remove “Annual scheme's pay month” there: the reminders of paydays follow it.";

test.each<[string, string, string, Partial<Run["data"]>, string[]]>([
  ["before the tax year", "2027-04-30", "2027-04-05", {}, [PROVISIONAL]],
  ["from its first day on", "2027-04-30", "2027-04-06", {}, [LAST_YEARS]],
  ["once one of them was changed", "2027-04-30", "2027-04-06", ONE_CHANGED, []],
  ["without any", "2027-04-30", "2027-04-05", NONE_LEFT, []],
  ["in an ordinary month", "2026-11-30", "2026-11-26", {}, []],
])("the figures of a tax year %s", (_case, payday, today, change, expected) => {
  expect(notesOn(payday, today, change)).toEqual(expected);
});

test.each<[string, string, Run["worked"], string[]]>([
  ["another tax month", "2026-11-30", [ORDINARY], [ONCE_A_YEAR]],
  ["the scheme's month", "2027-03-12", [ORDINARY], []],
  ["an extra payment", "2026-11-30", [{ row: { pal: null, supplementary: true } }], []],
  ["a payment after leaving", "2026-11-30", [AFTER_LEAVING], []],
])("a company that pays once a year: %s", (_case, payday, worked, expected) => {
  const company = { rtiSettings: { annualScheme: { payMonth: 12 } } };
  expect(notesOn(payday, payday, { company }, worked)).toEqual(expected);
});
