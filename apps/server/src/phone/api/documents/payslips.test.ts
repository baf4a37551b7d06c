/*
 * Checks the payslip and P60 answers of the phone API against a running test server, called as a
 * signed-in employee. The first table calculates a payroll, stores and publishes it, and compares
 * the lines the phone gets with those read out of the printed HTML of the same payroll. The second
 * sets the day, publishes one visible and one withdrawn payslip, and compares the P60 list with
 * the expected states. The server is shared by the tests; each case makes its own company,
 * employee and link.
 */
import type { P60Item } from "@quorvex/contracts/api/mobile/employee";
import type { IssuedLine, PayslipDetail } from "@quorvex/contracts/api/mobile/payslips";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import { signedPounds } from "@quorvex/rules/payslip/payslipFormats";
import { paid, payBenefit, payEntry, payFacts } from "@quorvex/rules/test/payFacts";
import { Types } from "mongoose";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { startTestMobileApi, type TestMobileApi } from "../../../../test/mobileApi.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../../test/people.ts";
import { makeLink, switchAppsOn } from "../../../../test/phone.ts";
import { clock } from "../../../platform/clock.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { PayslipPublications } from "../../../records/phone/payslipPublications.ts";
import { summaryFromPayroll } from "../../services/publication/summary.ts";

let api: TestMobileApi;
beforeAll(async () => {
  api = await startTestMobileApi();
});
// Without this, the day set by a P60 case would stay in force for the cases after it.
afterEach(() => void vi.restoreAllMocks());
afterAll(() => api.stop());

const PAY_DAY = "2026-10-30";
/**
 * `num` over `den` is 60,000, a hundred times `pounds`, so both forms give the same earnings.
 * Change them together.
 */
const AWE = {
  num: 60_000,
  den: 1,
  pounds: 600,
  method: "monthly",
  eligible: true,
  relevantStart: null,
  relevantEnd: null,
  earningsPence: null,
} as const;
const leave = { status: true, startDate: "2026-10-19", totalWeeks: 2, awe: AWE } as const;

/**
 * 12 to 16 October 2026 runs from Monday to Friday. The two sick pay cases differ in `payMode`
 * alone.
 */
function sick(payMode: "company" | "deduct"): Partial<PayrollCreateRow> {
  const absences = [{ start: "2026-10-12", end: "2026-10-16", payMode, awe: AWE }];
  return { statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences } };
}

/** The lines of a printed payslip that have an amount, without the employer's contributions. */
function printedLines(html: string): string[] {
  // The app's payslip has no employer's contributions, so they are cut out first. The match is
  // lazy and stops at the first "Deductions" heading; a page without the section stays as it is.
  const own = html.replace(/>Employer contributions<.*?>Deductions</su, "");
  // A name cell, perhaps with a detail in a div, directly followed by an amount cell. The plus
  // sign stays outside the group and the minus inside: "Mileage" beside "+£45.00" becomes "Mileage
  // | £45.00".
  const row = /<td[^>]*>([^<]+)(?:<div[^>]*>([^<]+)<\/div>)?<\/td><td[^>]*>\+?(-?£[\d,.]+)</gu;
  return [...own.matchAll(row)].map(([, ...texts]) => texts.filter(Boolean).join(" | "));
}

/**
 * Must build the same text as `printedLines`, with an empty detail left out. Only the English
 * names are compared.
 */
const appLines = (lines: readonly IssuedLine[]) =>
  lines.map(({ name, detail, amount }) =>
    [name.en, detail, signedPounds(amount)].filter(Boolean).join(" | "),
  );

// Amounts within a case have to agree. For the hourly one, 30 × 12 = 360 and 2 × 12 × 1.5 = 36,
// which is also its `overtimePay`.
test.each<[name: string, facts: Partial<PayrollCreateRow>, entry?: Partial<PayRunEntry>]>([
  ["maternity pay", { statutoryMaternityPay: { ...leave, totalWeeks: 39 } }],
  ["neonatal care pay", { statutoryNeonatalCarePay: leave }],
  [
    "benefits, in kind and in cash",
    { benefits: [payBenefit(), payBenefit({ _id: "cash", paidToEmployee: true })] },
  ],
  ["sick pay inside full pay", sick("company")],
  ["deducted sick days", sick("deduct")],
  [
    "adjustments",
    {},
    {
      adjustments: {
        nonTaxOrNIC: [{ label: "Mileage", amount: 45 }],
        fromNetPay: [{ label: "Season ticket", amount: 80 }],
        payrollGiving: 10,
      },
    },
  ],
  [
    "hours at several rates",
    { salaryType: "hourly" },
    {
      salaryDetails: { salaryType: "hourly", workingHours: 30, hourlyPrice: 12 },
      additionalFields: { overtimePay: 36 },
      hourLines: [
        { kind: "normal", code: "Night", hours: 30, rate: 12, amount: 360 },
        { kind: "overtime", hours: 2, rate: 12, multiplier: 1.5, amount: 36 },
      ],
    },
  ],
  ["no pay at all", {}, { salaryDetails: { salaryType: "fixed", fixedSalary: 0 } }],
  ["pay that isn't liable to National Insurance", { niLiable: false }],
])("the app's payslip has the lines of the printed one: %s", async (_name, facts, entry) => {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  await switchAppsOn(company);
  const employee = await makeEmployee(company);
  const { payroll: calculated } = paid(payFacts(facts), payEntry(PAY_DAY, 2_300, entry));
  await makePayRun(company, { payDate: PAY_DAY, payrolls: [{ ...calculated, employee }] });
  // Read back from the database, so that the summary, the app's answer and the printed page all
  // start from the stored payroll.
  const payroll = await Payrolls.findOne({ employee: employee._id }).orFail().lean();
  // The summary must come from this payroll: the detail has `issued` only while the two agree. A
  // publication without `publishedAt` wouldn't be visible.
  const publication = await PayslipPublications.create({
    payrollId: payroll._id,
    batchId: payroll._id,
    companyId: company._id,
    employeeId: employee._id,
    publishedAt: new Date(),
    version: 1,
    ...summaryFromPayroll(payroll),
  });
  const { account, phone } = await api.signedIn();
  const link = await makeLink({
    accountId: account._id,
    companyId: company._id,
    employeeId: employee._id,
    kind: "employee",
  });
  const { issued } = await phone.data<PayslipDetail>(
    `GET /employments/${String(link._id)}/payslips/${String(publication._id)}`,
  );
  const { payments, deductions, adjustments, yearToDate } = issued ?? {};
  // The comparison is by order too, so the sections are joined in the order in which the page
  // prints them.
  const shown = [payments, deductions, adjustments, yearToDate].flatMap((lines = []) =>
    appLines(lines),
  );
  expect(shown).toEqual(printedLines(generatePayslipHtmlString({ payroll })));
});

const LEAVER = { state: "not_eligible", reasonCode: "P60_LEAVER" };
const notYet = (dueBy: string) => ({
  state: "not_ended",
  reasonCode: "P60_YEAR_NOT_ENDED",
  dueBy,
});

// The keys of `p60s` are written newest year first, as the list must be. A tax year ends on 5
// April: somebody who left on 10 April 2027 was there to the end of 2026-27, whose P60 is still
// due, but counts as a leaver for 2027-28.
test.each<{ today: string; left?: string; p60s: Record<string, object> }>([
  { today: "2027-04-05", p60s: { "2026-27": notYet("2027-05-31") } },
  { today: "2027-04-05", left: "2027-04-04", p60s: { "2026-27": LEAVER } },
  // The year that has just ended stays until its P60 has been made. Only its last day counts.
  {
    today: "2027-04-12",
    p60s: { "2027-28": notYet("2028-05-31"), "2026-27": notYet("2027-05-31") },
  },
  {
    today: "2027-04-12",
    left: "2027-04-10",
    p60s: { "2027-28": LEAVER, "2026-27": notYet("2027-05-31") },
  },
  // The P45 covers only the year in which somebody left.
  {
    today: "2027-04-12",
    left: "2027-03-31",
    p60s: {
      "2027-28": { state: "not_eligible", reasonCode: "P60_NO_PAY" },
      "2026-27": LEAVER,
    },
  },
])("P60s on $today of somebody who left on $left", async ({ today, left, p60s }) => {
  vi.spyOn(clock, "today").mockReturnValue(today);
  const company = await makeCompany({ agentId: (await makeUser())._id });
  await switchAppsOn(company);
  const leavingDetails = left ? { status: true, dateOfLeaving: new Date(left) } : {};
  const { _id: employeeId } = await makeEmployee(company, { leavingDetails });
  const { account, phone } = await api.signedIn();
  // Shared by the link and the payslips, so that the link leads to exactly these payslips.
  const of = { accountId: account._id, companyId: company._id, employeeId } as const;
  const link = await makeLink({ ...of, kind: "employee" });
  const payslip = (taxYear: string, withdrawnAt?: Date) => ({
    ...of,
    payrollId: new Types.ObjectId(),
    batchId: company._id,
    publishedAt: new Date(),
    withdrawnAt,
    period: { taxYear },
  });
  // The withdrawn one must not count. On 5 April 2027 the year before the current one is 25-26,
  // which would be listed if it had a visible payslip.
  await PayslipPublications.create(payslip("26-27"), payslip("25-26", new Date()));
  const { items } = await phone.data<{ items: P60Item[] }>(
    `GET /employments/${String(link._id)}/p60`,
  );
  // Keys such as "2026-27" aren't integers, so `Object.entries` keeps their written order and the
  // check covers the sorting as well.
  expect(items).toEqual(Object.entries(p60s).map(([taxYear, p60]) => ({ taxYear, ...p60 })));
});
