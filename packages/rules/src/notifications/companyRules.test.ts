/*
 * Runs `companyRules` for one made-up company on chosen days and checks which reminders come back.
 * The `CASES` table groups its rows by rule family, and a row gives a day, the facts that differ
 * from the default company and the expected items as short strings. `itemsOn` lays those changes
 * over the defaults, and the table-driven tests then keep the items of the row's family and write
 * them in the same short form. Rows often sit in pairs on both sides of a boundary day, so a limit
 * that moves by one day fails a test. The last two tests cover sparse input and the full shape of
 * an item.
 */
import { describe, expect, test } from "vitest";
import type { CompanyFacts, GivenFacts, RunFacts, YearFacts } from "./companyFacts.ts";
import { companyRules } from "./companyRules.ts";
import type { CompanyFamily } from "./ruleItem.ts";

/**
 * What a case changes in the default company. `batches`, `paydays` and the other plain facts
 * replace their defaults whole, while `company` and `year` are merged field by field. An entry for
 * 2026 in `years` wins over both the default months and `year`.
 */
interface Changes extends Partial<Omit<CompanyFacts, "company" | "today">> {
  /**
   * Merged over `ACME`, so a case names just the fields that differ, such as `{ payeQuarterly:
   * true }`.
   */
  company?: Partial<CompanyFacts["company"]>;
  /** Of 2026-27. */
  year?: Partial<YearFacts>;
}

/**
 * A year with accepted runs in the months from `first` to `last`, both included. `firstMonth` is
 * left out, so `completeYear` derives it from the list: `paid(7, 7)` starts in month 7, and the
 * missing months 1 to 6 then raise nothing.
 */
function paid(first: number, last: number): Partial<YearFacts> {
  // The `+ 1` counts both ends: `paid(1, 6)` has length 6 and gives 1 to 6, and `paid(12, 12)`
  // gives the single month 12.
  const months = Array.from({ length: last - first + 1 }, (_, index) => first + index);
  // Both lists are set because they answer different questions: a run that exists and a run that
  // was accepted. A case that needs them to differ overrides `anyFpsMonths` alone through `year`.
  return { anyFpsMonths: months, acceptedFpsMonths: months };
}

/**
 * Neither ceased, annual, quarterly nor infrequent, so the special branches stay off until a case
 * turns one on. The id `C` appears in the keys, and the table test strips it again.
 */
const ACME: CompanyFacts["company"] = {
  _id: "C",
  name: "Acme",
  ceasedDate: null,
  annualPayMonth: null,
  payeQuarterly: false,
  infrequentPay: false,
};

/** By default a company whose runs of months 1 to 6 of 2026-27 were accepted. */
function itemsOn(today: string, { company, year, years, ...rest }: Changes = {}) {
  // The order of the spreads matters. `years` comes after the default 2026 entry, so `{ 2026: {}
  // }` wipes the paid months, which the never-paid and annual cases rely on. `paydays` is an empty
  // object and not left out, so `isLastOnly` becomes false here; the `freqLast` path has its own
  // test below.
  return companyRules({
    today,
    company: { ...ACME, ...company },
    years: { 2026: { ...paid(1, 6), ...year }, ...years },
    batches: [],
    paydays: {},
    ...rest,
  });
}

/**
 * One unsent run with the id `R`, which is the rest of the key in the `fps.late` lines. `more` is
 * spread last, so a case can replace the draft status: with `pending` the late reminder
 * disappears.
 */
const run = (payDate: string, more: Partial<RunFacts> = {}): Changes => ({
  batches: [{ _id: "R", payDate, status: "draft", ...more }],
});
/**
 * A closed-year correction whose pay date is long past, so the ordinary lateness rule would fire
 * if it applied. The reminder depends on the source run's acceptance instead: on 1 December, null
 * or the same day gives nothing, and 30 November gives `correctionNotSent`.
 */
const correction = (sourceAcceptedOn: string | null) =>
  run("2026-03-27", { correction: { taxYear: "25-26", sourceAcceptedOn } });
/**
 * With month 12 paid, the missing final submission is reported under `final.missing`. With
 * `paid(1, 11)` it becomes a reason of the month 12 EPS item instead, and `final.missing` stays
 * empty.
 */
const WHOLE_YEAR: Changes = { year: paid(1, 12) };
/**
 * The same year as `WHOLE_YEAR` plus benefits, so the `p11d` pair of cases differs in that flag
 * alone.
 */
const BENEFITS: Changes = { year: { ...paid(1, 12), hasBenefits: true } };
/**
 * Month 7 has an accepted run, so the levy is its one reason for an EPS. The levy went out up to
 * month 6, which is less than 7; a case that raises `levySentUpTo` to 8 expects nothing.
 */
const LEVY: Changes = { year: { ...paid(1, 7), levyLiable: true, levySentUpTo: 6 } };
/**
 * Unclaimed recovery in a month that was paid. After the 19th it turns into `epsMonthRecoveryLate`
 * at info level, whereas a missing or levy EPS turns critical.
 */
const RECOVERY: Changes = { year: { ...paid(1, 7), recoveryDue: { 7: true } } };
/**
 * The final submission is expected within 30 days of this date: 13 September is day 29 and gives a
 * warning, 14 September is day 30 and is critical.
 */
const CEASED: Changes = { company: { ceasedDate: "2026-08-15" } };
/**
 * The empty 2026 entry replaces the default months, so no year counts as paid and `companyRules`
 * takes its short branch, where `annualRunDue` is the one rule that runs.
 */
const NEVER_PAID: Changes = { years: { 2026: {} }, paydays: { M1: [] } };
/** Paid last year, once. */
const ANNUAL: Changes = {
  company: { annualPayMonth: 12 },
  years: { 2025: paid(12, 12), 2026: {} },
  paydays: { MA: ["2026-03-20"] },
};
/**
 * Like `ANNUAL` but without last year's run, so `wasPaidIn` is false for both years. The March
 * reminder must still come, which proves that the short branch of `companyRules` keeps
 * `annualRunDue`.
 */
const NEW_ANNUAL: Changes = { ...ANNUAL, years: { 2026: {} }, paydays: { MA: [] } };

/** An item is written as: the key's rest, code, severity and stage, reasons. */
type Case = [today: string, changes: Changes, expected: string[]];

// prettier-ignore
const CASES: Record<CompanyFamily, Case[]> = {
  "eps.month": [
    ["2026-11-05", {}, []],
    ["2026-11-06", {}, ["2026-7 epsMonthDue info1 noPayment"]],
    ["2026-11-15", {}, ["2026-7 epsMonthDue info1 noPayment"]],
    ["2026-11-16", {}, ["2026-7 epsMonthDue warning2 noPayment"]],
    ["2026-11-19", {}, ["2026-7 epsMonthDue warning2 noPayment"]],
    ["2026-11-20", {}, ["2026-7 epsMonthOverdue critical3 noPayment"]],
    ["2026-11-06", { company: { infrequentPay: true } }, ["2026-7 epsMonthDue info1 noPaymentInfrequent"]],
    ["2026-11-20", { year: { epsCover: [7] } }, []],
    ["2026-11-20", { year: { anyFpsMonths: [1, 2, 3, 4, 5, 6, 7] } }, []],
    ["2026-11-20", { year: paid(7, 7) }, []],
    ["2026-11-20", { company: { annualPayMonth: 12 } }, []],
    ["2026-11-20", { company: { ceasedDate: "2026-09-30" } }, []],
    ["2026-11-20", LEVY, ["2026-7 epsMonthOverdue critical3 levy"]],
    ["2026-11-20", { year: { ...LEVY.year, levySentUpTo: 8 } }, []],
    ["2026-11-10", RECOVERY, ["2026-7 epsMonthDue info1 recovery"]],
    ["2026-11-20", RECOVERY, ["2026-7 epsMonthRecoveryLate info2 recovery"]],
    ["2026-11-10", { year: { ...LEVY.year, ...RECOVERY.year, ...paid(1, 6) } }, ["2026-7 epsMonthDue info1 noPayment,levy,recovery"]],
    ["2027-04-20", { year: paid(1, 11) }, ["2026-12 epsMonthOverdue critical3 noPayment,final"]],
    ["2027-07-05", { year: paid(1, 11), years: { 2027: paid(1, 3) } }, ["2026-12 epsMonthOverdue critical3 noPayment,final"]],
    ["2027-07-06", { year: paid(1, 11), years: { 2027: paid(1, 3) } }, []],
    ["2027-05-06", WHOLE_YEAR, ["2027-1 epsMonthDue info1 noPayment"]],
  ],
  "eps.inactivity": [
    ["2026-11-07", {}, []],
    ["2026-11-07", { year: paid(1, 5) }, ["2026-6 epsInactivityHint info1"]],
    ["2026-12-07", { year: paid(1, 5) }, ["2026-6 epsInactivityHint info1"]],
  ],
  "paye.pay": [
    ["2026-11-11", { year: paid(1, 7) }, []],
    ["2026-11-12", { year: paid(1, 7) }, ["2026-7 payePaymentDue info1"]],
    ["2026-11-17", { year: paid(1, 7) }, ["2026-7 payePaymentDue warning2"]],
    ["2026-11-23", { year: paid(1, 7) }, []],
    ["2026-11-12", {}, []],
    ["2027-04-22", WHOLE_YEAR, ["2026-12 payePaymentDue warning2"]],
    ["2026-11-12", { year: paid(1, 7), company: { payeQuarterly: true } }, []],
    ["2026-10-12", { year: paid(1, 4), company: { payeQuarterly: true } }, ["2026-6 payePaymentDueQuarter info1"]],
  ],
  "fps.late": [
    ["2026-11-24", run("2026-11-27"), []],
    ["2026-11-25", run("2026-11-27"), ["R fpsDueSoon info1"]],
    ["2026-11-27", run("2026-11-27"), ["R fpsDueSoon info1"]],
    ["2026-11-28", run("2026-11-27"), ["R fpsLate warning2"]],
    ["2026-11-30", run("2026-11-27"), ["R fpsLate warning2"]],
    ["2026-12-01", run("2026-11-27"), ["R fpsLateEasement critical3"]],
    ["2026-11-26", run("2026-11-30"), []],
    ["2026-11-27", run("2026-11-30"), ["R fpsDueSoon info1"]],
    ["2026-12-21", run("2026-12-28"), []],
    ["2026-12-22", run("2026-12-28"), ["R fpsDueSoon info1"]],
    ["2026-12-28", run("2026-12-28"), ["R fpsDueSoon info1"]],
    ["2026-12-01", run("2026-11-27", { status: "pending" }), []],
    ["2026-12-01", correction(null), []],
    ["2026-12-01", correction("2026-12-01"), []],
    ["2026-12-01", correction("2026-11-30"), ["R correctionNotSent warning1"]],
  ],
  "payroll.due": [
    ["2026-11-23", { paydays: { M1: ["2026-10-27"] } }, []],
    ["2026-11-24", { paydays: { M1: ["2026-10-27"] } }, ["M1:2026-11-27 payrollRunDue info1"]],
    ["2026-11-08", { paydays: { W1: ["2026-10-30"], M3: ["2026-08-07"] } }, ["W1:2026-11-06 payrollRunDue info1"]],
    ["2026-11-09", { paydays: { W1: ["2026-10-30"] } }, ["W1:2026-11-06 payrollRunDue warning2"]],
    ["2026-09-28", { paydays: { M1: ["2026-08-28"] } }, ["M1:2026-09-28 payrollRunDue info1"]],
    ["2026-10-07", { paydays: { M1: ["2026-08-28"] } }, ["M1:2026-09-30 payrollRunDue info1"]],
    ["2026-10-08", { paydays: { M1: ["2026-08-28"] } }, ["M1:2026-09-30 payrollRunDue warning2"]],
    ["2027-01-31", { paydays: { M1: ["2026-12-23"] } }, ["M1:2027-01-23 payrollRunDue info1"]],
    ["2027-02-01", { paydays: { M1: ["2026-12-23"] } }, ["M1:2027-01-23 payrollRunDue warning2"]],
    ["2027-02-20", { paydays: { M1: ["2026-12-23"] } }, ["M1:2027-01-23 payrollRunDue critical3", "M1:2027-02-23 payrollRunDue info1"]],
    ["2026-11-27", { paydays: { M1: ["2026-08-28"] } }, ["M1:2026-09-30 payrollRunDue critical3", "M1:2026-10-30 payrollRunDue critical3", "M1:2026-11-30 payrollRunDue info1"]],
    ["2026-11-30", { paydays: { M1: ["2026-08-28"] } }, []],
    ["2026-12-24", { paydays: { M1: ["2026-08-28"] } }, []],
    ["2026-10-27", { paydays: { M1: ["2026-08-28"] }, year: { epsCover: [6] } }, ["M1:2026-10-28 payrollRunDue info1"]],
    ["2026-10-24", { paydays: { M1: ["2026-08-28"] }, year: { epsCover: [6] } }, []],
    ["2026-07-28", { paydays: { M1: ["2026-05-29", "2026-06-30"] } }, ["M1:2026-07-31 payrollRunDue info1"]],
    ["2026-07-30", { paydays: { M1: ["2026-05-29", "2026-06-30"] } }, ["M1:2026-07-31 payrollRunDue info1"]],
    ["2026-07-31", { paydays: { M1: ["2026-05-29", "2026-06-30"] } }, ["M1:2026-07-31 payrollRunDue warning2"]],
    ["2026-11-06", { paydays: { W1: ["2026-10-23", "2026-10-30"] } }, ["W1:2026-11-06 payrollRunDue warning2"]],
    ["2026-11-09", { paydays: { W1: ["2026-10-23", "2026-10-30"] } }, ["W1:2026-11-06 payrollRunDue warning2"]],
    ["2026-11-10", { paydays: { W1: ["2026-10-23", "2026-10-30"] } }, ["W1:2026-11-06 payrollRunDue critical3", "W1:2026-11-13 payrollRunDue info1"]],
    ["2026-12-21", { paydays: { M1: ["2026-10-28", "2026-11-28"] } }, ["M1:2026-12-28 payrollRunDue info1"]],
    ["2026-12-24", { paydays: { M1: ["2026-10-28", "2026-11-28"] } }, ["M1:2026-12-28 payrollRunDue warning2"]],
    ["2026-08-27", { ...CEASED, paydays: { M1: ["2026-07-27"] } }, []],
    ["2026-10-29", NEVER_PAID, []],
    ["2027-03-05", ANNUAL, []],
    ["2027-03-06", ANNUAL, ["MA:2027-04-05 payrollRunDue info1"]],
    ["2027-04-01", ANNUAL, ["MA:2027-04-05 payrollRunDue info1"]],
    ["2027-04-02", ANNUAL, ["MA:2027-04-05 payrollRunDue warning2"]],
    ["2027-04-06", ANNUAL, []],
    ["2027-03-06", NEW_ANNUAL, ["MA:2027-04-05 payrollRunDue info1"]],
    ["2027-03-06", { ...ANNUAL, years: { 2026: { anyFpsMonths: [12] } } }, []],
    ["2027-03-06", { ...ANNUAL, years: { 2026: { epsCover: [12] } } }, []],
    // Everybody has left.
    ["2027-03-06", { ...ANNUAL, paydays: {} }, []],
    ["2027-03-06", { ...ANNUAL, company: { annualPayMonth: 12, ceasedDate: "2027-02-28" } }, []],
  ],
  "final.prompt": [
    ["2027-03-10", run("2027-03-26"), ["2026 finalPrompt info1"]],
    ["2027-03-10", { ...run("2027-03-26"), year: { finalSent: true } }, []],
    ["2027-03-10", run("2027-04-25"), []],
    ["2026-12-01", correction(null), []],
  ],
  "final.missing": [
    ["2026-09-13", CEASED, ["2026 finalMissingCeased warning2"]],
    ["2026-09-14", CEASED, ["2026 finalMissingCeased critical3"]],
    ["2026-09-14", { ...CEASED, year: { finalSent: true } }, []],
    ["2027-04-19", WHOLE_YEAR, ["2026 finalMissing warning2"]],
    ["2027-04-20", WHOLE_YEAR, ["2026 finalMissingLate critical3"]],
    ["2027-04-20", { year: paid(1, 11) }, []],
    ["2028-04-06", { ...WHOLE_YEAR, years: { 2027: { ...paid(1, 12), finalSent: true } } }, []],
  ],
  "newyear.codes": [
    ["2027-04-06", {}, ["2027 newYearCodes info1"]],
    ["2027-04-07", { years: { 2027: paid(1, 1) } }, []],
    ["2027-04-07", CEASED, []],
    ["2027-07-06", {}, []],
  ],
  "ea.claim": [
    ["2027-04-07", {}, []],
    ["2027-04-07", { year: { eaClaimed: true } }, ["2027 eaClaimReminder info1"]],
    ["2027-04-07", { year: { eaClaimed: true }, years: { 2027: { eaClaimed: true } } }, []],
  ],
  "settings.newyear": [
    ["2027-04-07", {}, ["2027 rtiSettingsNewYear info1"]],
    ["2027-04-07", { years: { 2027: { serSet: true } } }, []],
    ["2027-04-07", { years: { 2026: {} } }, []],
  ],
  p60: [
    ["2027-04-06", {}, ["2026 p60Due info1"]],
    ["2027-05-25", {}, ["2026 p60Due warning2"]],
    ["2027-06-01", {}, []],
    ["2027-04-07", CEASED, []],
  ],
  p11d: [
    ["2027-06-02", BENEFITS, ["2026 p11dDue info1"]],
    ["2027-06-02", WHOLE_YEAR, []],
  ],
  class1a: [
    ["2027-07-15", BENEFITS, ["2026 class1aDue warning2"]],
    ["2027-07-23", BENEFITS, []],
  ],
  "year.week53": [
    ["2027-04-07", { paydays: { W1: ["2027-03-30"] } }, ["2027:W1 extraWeekPayday info1"]],
    ["2027-04-07", { paydays: { W1: ["2027-04-02"], M1: ["2027-03-30"] } }, []],
    ["2027-05-06", { paydays: { W1: ["2027-05-04"] } }, []],
    // Paid on a Thursday before Good Friday, they are still paid on Fridays.
    ["2028-04-08", { years: { 2027: paid(1, 12) }, paydays: { W1: ["2028-03-31", "2028-04-07"] } }, []],
  ],
};

// `CASES` is a record over `CompanyFamily`, so a new family without cases fails the type check.
describe.each(Object.entries(CASES))("%s", (family, cases) => {
  test.each(cases)("on %s with %j", (today, changes, expected) => {
    // A day can bring items of several families. The filter keeps a row about its own family, so a
    // change to another rule doesn't break it.
    const items = itemsOn(today, changes).filter((item) => item.family === family);
    // Turns an item into the table's notation: the key `eps.month:C:2026-7` becomes `2026-7`, and
    // severity and stage are joined, as in `warning2`. Several reasons come out separated by
    // commas; without reasons, `trim` removes the space left at the end.
    const lines = items.map(({ key, code, severity, stage, params }) =>
      `${key.replace(`${family}:C:`, "")} ${code} ${severity}${stage} ${String(params["reasons"] ?? "")}`.trim(),
    );
    // Compares the order too, so overdue paydays must come oldest first. An empty list means that
    // the family stays silent.
    expect(lines).toEqual(expected);
  });
});

// Calls `companyRules` directly, because `itemsOn` would fill in the very fields that are to be
// left out.
test("whatever a caller leaves out counts as empty, and months can be a set", () => {
  const company = { _id: "C", name: "Acme" };
  const codesOn = (today: string, facts: Partial<GivenFacts>) =>
    companyRules({ today, company, ...facts }).map(({ code, key }) => `${code} ${key}`);
  // The same set serves as both lists. `completeYear` copies it into arrays, and later lookups
  // with `includes` work on those.
  const months = new Set([1, 2, 3, 4, 5, 6]);
  const years = { 2026: { anyFpsMonths: months, acceptedFpsMonths: months } };
  const october = ["epsMonthDue eps.month:C:2026-7"];
  // Without `years` the company was never paid, so even the missing EPS of month 7 isn't reported.
  expect(codesOn("2026-11-07", {})).toEqual([]);
  // On 7 November tax month 7 is over, and the runs stop at month 6. Comparing the whole list
  // shows that nothing else is due that day.
  expect(codesOn("2026-11-07", { years })).toEqual(october);
  expect(
    codesOn("2026-11-07", { years: { 2026: { ...years[2026], epsCover: new Set([7]) } } }),
  ).toEqual([]);
  // `hadAcceptedFps` alone, without a list of months, is enough to count last year as paid.
  // Otherwise month 1 of the new year would raise no item. Other items may come on this day, hence
  // `toContain`.
  expect(
    codesOn("2026-05-07", { years: { 2025: { hadAcceptedFps: true, finalSent: true } } }),
  ).toContain("epsMonthDue eps.month:C:2026-1");
  // Of the last payday alone, the next one follows for two weeks.
  const freqLast = { W1: "2026-10-30", M1: null, M3: "2026-08-07" };
  // The payday after 30 October, one week on.
  const weekly = "payrollRunDue payroll.due:C:W1:2026-11-06";
  // `completeFacts` turns `freqLast` into `paydays`: a day becomes a list of one, and null becomes
  // an empty list. Neither the null monthly entry nor the quarterly one adds an item.
  expect(codesOn("2026-11-04", { years, freqLast })).toEqual([weekly]);
  // 20 November is 14 days after the payday of 6 November and still shows it; 21 November is day
  // 15 and drops it.
  expect(codesOn("2026-11-20", { years, freqLast })).toContain(weekly);
  expect(codesOn("2026-11-21", { years, freqLast })).not.toContain(weekly);
});

// Checks the fields that the short notation of the table leaves out.
test("an item names its company, its due day and the screen where the work is done", () => {
  // 22 November 2026 is a Sunday; the inbox doesn't move the date.
  const year = { ...paid(1, 7), levyLiable: true, levySentUpTo: 6 };
  const month = { company: "Acme", taxYear: "26-27", taxMonth: 7 };
  // `toMatchObject` needs exactly two items but ignores fields that aren't named, such as the
  // reasons. The EPS item comes first because `findingsOf` lists its rule first.
  expect(itemsOn("2026-11-12", { year })).toMatchObject([
    { channel: "deadline.eps", link: "/eps/C", dueDate: "2026-11-19", params: month },
    { channel: "deadline.paye", dueDate: "2026-11-22", params: { ...month, due: "2026-11-22" } },
  ]);
});
