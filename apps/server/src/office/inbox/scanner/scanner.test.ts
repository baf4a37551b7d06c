/*
 * Runs the inbox scans against a test database and a test Redis and checks which notices they
 * open, change and resolve. A test usually builds a company with staff and pay runs, sets the
 * pretended date through the settings, runs a scan or sweep, and reads the Notifications
 * collection back. The date is shared by the whole process and the scans work on what is stored,
 * so data must be saved and the date set before a scan starts. Expected dates follow UK tax
 * months, which run from the 6th to the 5th, with month 1 starting on 6 April.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { EpsContent } from "@quorvex/contracts/eps";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import mongoose, { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { makeEps } from "../../../../test/epss.ts";
import { eventually } from "../../../../test/eventually.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../../../../test/payRuns.ts";
import { makeCompany } from "../../../../test/people.ts";
import { countQueries } from "../../../../test/queryCount.ts";
import { startTestRedis, type TestRedis } from "../../../../test/redis.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { raise } from "../../../core/notifications/notify.ts";
import { closeLocks, tryRedis, withLock } from "../../../platform/redis/lock.ts";
import { Logs } from "../../../records/core/logs.ts";
import { Notifications } from "../../../records/core/notifications.ts";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { companyData } from "../../dashboard/companyData.ts";
import { pendingPayrolls } from "../../dashboard/pendingPayrolls.ts";
import { runHmrcSweep } from "./hmrcSweep.ts";
import { scanCompanies } from "./scanCompanies.ts";
import { scanEmployees } from "./scanEmployees.ts";
import { rescanCompanySoon, rescanChangedRuns, runHourly, stopRescans } from "./scanRuns.ts";

let redis: TestRedis;
let database: TestDatabase;
/**
 * Loads the whole settings anew with another date. It reads redis.url when called, so Redis must
 * be running by then. The date stays in force until the next call; clearing the database between
 * tests doesn't reset it.
 */
const setToday = (QUORVEX_TODAY: string) =>
  loadTestSettings({ REDIS_URL: redis.url, REALTIME_REDIS: "off", QUORVEX_TODAY });

// The order matters: setToday needs the URL of the started Redis, and the settings are loaded
// before the database starts.
beforeAll(async () => {
  redis = await startTestRedis();
  setToday("2026-10-26");
  database = await startTestDatabase();
});
beforeEach(async () => {
  // A rescan that an earlier test has left waiting would hold the lock, and the next one would wait a minute.
  await stopRescans();
  await database.clear();
});
// Waiting rescans are stopped first, as they would otherwise still want the locks and the database
// that are closed next.
afterAll(async () => {
  await stopRescans();
  closeLocks();
  await Promise.all([database.stop(), redis.stop()]);
});

/**
 * The usual starting point: one company with an agent and one employee. In pay, the run argument
 * is spread last, so a test that passes its own payrolls replaces the default employee instead of
 * adding to it.
 */
async function client() {
  const company = await makeCompany({ agentId: new Types.ObjectId() });
  const employee = await makeEmployee(company, { nicNumber: "AB123456C" });
  const pay = async (payDate: string, run: Partial<TestPayRun> = {}) =>
    (await makePayRun(company, { payDate, payrolls: [{ employee }], ...run })).run;
  return { company, employee, pay };
}

/**
 * Sorted, so that comparisons don't depend on the order in which items were stored. Two open items
 * with the same code give that code twice.
 */
async function openCodes({ _id }: CompanyRecord): Promise<string[]> {
  const items = await Notifications.find({ companyId: _id, resolvedAt: null }).lean();
  return items.map(({ code }) => code).toSorted();
}

/**
 * Goes through the same hourly entry point for all companies in the database and insists that none
 * failed. A test with deliberately broken data therefore has to call scanCompanies itself after
 * breaking it.
 */
async function scanOn(today: string, company: CompanyRecord): Promise<string[]> {
  setToday(today);
  expect(await runHourly()).toMatchObject({ failed: 0 });
  return openCodes(company);
}

// The lists are compared with toEqual, so they are complete: a code that was open at one step and
// is missing at the next must have been resolved in between.
test("through a tax year each deadline comes on its day, gets worse, and goes when the work is done", async () => {
  const { company, pay } = await client();
  const on = (today: string) => scanOn(today, company);
  // 28 December lies in tax month 9, whose PAYE is payable by 22 January. The reminder starts ten
  // days before, on the 12th and not on the 11th. By the 25th it has gone, and the payday of 28
  // January is three days away.
  await pay("2026-12-28");
  expect(await on("2027-01-11")).toEqual([]);
  expect(await on("2027-01-12")).toEqual(["payePaymentDue"]);
  expect(await on("2027-01-25")).toEqual(["payrollRunDue"]);

  // Once the run exists, the question is no longer whether it was made but whether it was sent.
  // For a payday on 28 January the code changes before the day, on the day after it, and again on
  // 1 February, when HMRC's three days of easement are over.
  const january = await pay("2027-01-28", { submissionStatus: "ready" });
  expect(await on("2027-01-26")).toEqual(["fpsDueSoon"]);
  expect(await on("2027-01-29")).toEqual(["fpsLate"]);
  expect(await on("2027-02-01")).toEqual(["fpsLateEasement"]);
  // The third code in turn is expected with seq 3.
  expect(await Notifications.findOne({ code: "fpsLateEasement" })).toMatchObject({ seq: 3 });
  await january.set({ submissionStatus: "accepted" }).save();
  expect(await on("2027-02-02")).toEqual([]);

  // Nobody is paid in month 11. Only an EPS that HMRC has, or is being sent, settles it.
  expect(await on("2027-03-06")).toEqual(["epsMonthDue", "payrollRunDue"]);
  // Month 11 runs from 6 February to 5 March, so its EPS is asked for on 6 March and overdue on
  // the 20th, the day after the 19th. The rejected EPS made next must leave the notice open; the
  // one without a given status, made after that, settles it.
  const noPayment = { taxMonth: 11, content: { noPayment: { fromMonth: 11, toMonth: 11 } } };
  await makeEps(company, { ...noPayment, submissionStatus: "rejected" });
  expect(await on("2027-03-20")).toEqual(["epsMonthOverdue", "payrollRunDue"]);
  await makeEps(company, noPayment);

  // A draft for 28 March falls in month 12, the last of the tax year, which is why the prompt
  // about the final submission appears.
  const march = await pay("2027-03-28", { submissionStatus: "draft" });
  expect(await on("2027-03-21")).toEqual(["finalPrompt"]);
  await march.set({ submissionStatus: "accepted" }).save();
  // 6 April is the first day of the new tax year. The accepted March run doesn't yet say that it
  // was the final one, so finalMissing is among the tasks of the year's end.
  expect(await on("2027-04-06")).toEqual([
    "finalMissing",
    "newYearCodes",
    "p60Due",
    "rtiSettingsNewYear",
  ]);

  // From here the tasks are worked off: the March run gets its mark as final, the company its
  // settings for the year that begins in 2027, and April a run. Only p60Due is left on 29 April,
  // and it has gone on 1 June, after the P60 deadline of 31 May.
  await PayrollBatches.updateOne(
    { _id: march._id },
    { fpsJSON: { finalSubmission: { forYear: "yes" } } },
  );
  await company.set({ rtiSettings: { serByYear: { 2027: { eligible: false } } } }).save();
  await pay("2027-04-28");
  expect(await on("2027-04-29")).toEqual(["p60Due"]);
  await pay("2027-05-28");
  expect(await on("2027-06-01")).toEqual([]);
});

test("a forgotten payday of monthly staff beside a yearly director is told with its own reason", async () => {
  const { company, pay } = await client();
  await makeEmployee(company, { payrollType: "MA" });
  // Paid in August and September but not in October. On 6 November tax month 7 has just closed
  // without a run, so both the missed payday and the month's EPS are asked for. The one reason
  // listed must be noPaymentInfrequent.
  for (const payday of ["2026-08-28", "2026-09-28"]) await pay(payday);
  expect(await scanOn("2026-11-06", company)).toContain("payrollRunDue");
  const notice = await Notifications.findOne({ code: "epsMonthDue" }).lean();
  expect(notice?.params).toMatchObject({ taxMonth: 7, reasons: ["noPaymentInfrequent"] });
});

test("staff over State Pension age get the notice about their letter, people paid a pension don't", async () => {
  const { company, pay } = await client();
  const dateOfBirth = new Date("1955-03-02");
  const staff = await makeEmployee(company, { dateOfBirth });
  // Same birth date as the first, so pensionPayee is the only difference between the two. The
  // exact list of links below shows that this person gets no notice.
  await makeEmployee(company, { dateOfBirth, pensionPayee: true });
  await pay("2026-10-28");
  // This scan takes its date as an argument, so the test doesn't set the pretended date in the
  // settings.
  await scanEmployees({ today: "2026-11-20" });
  const notices = await Notifications.find({ code: "statePensionCheck" }).lean();
  expect(notices.map(({ link }) => link)).toEqual([`/employee/${staff.id}`]);
});

test("a second scan of unchanged data changes no item and sends no write for any company", async () => {
  const { company, pay } = await client();
  await makeEmployee(company);
  await pay("2026-09-28", { submissionStatus: "draft" });
  setToday("2026-11-20");
  const scanBoth = async () => [await scanCompanies(), await scanEmployees()];
  expect(await scanBoth()).toMatchObject([{ raised: 3 }, { raised: 1 }]);
  const before = await Notifications.find().lean();

  // The spies are set only after the first scan, so that they count the calls of the second one
  // alone. They still pass each call on to the database.
  const [updateOne, updateMany] = [
    vi.spyOn(Notifications, "updateOne"),
    vi.spyOn(Notifications, "updateMany"),
  ];
  const nothing = { companies: 1, raised: 0, resolved: 0, failed: 0 };
  expect(await scanBoth()).toEqual([nothing, nothing]);
  expect(updateOne).not.toHaveBeenCalled();
  // Each full scan ends with one update for the companies that it no longer covers.
  expect(updateMany).toHaveBeenCalledTimes(2);
  // Compares whole documents, so even a changed timestamp would be noticed.
  expect(await Notifications.find().lean()).toEqual(before);

  // An inactive company drops out of both scans. Its open items must then be resolved, three from
  // one scan and one from the other, the same numbers that were raised above.
  await company.set({ status: "inactive" }).save();
  expect(await scanBoth()).toMatchObject([{ resolved: 3 }, { resolved: 1 }]);
});

test("the scans of a day search the payrolls for statutory pay once, and again after an acceptance", async () => {
  setToday("2026-10-12");
  const { company, employee, pay } = await client();
  await pay("2026-09-28");
  const payrollReads = async () => (await countQueries(scanCompanies))["payrolls"];
  // The first scan reads the payrolls twice, the second once: the search for statutory pay is kept
  // for the day, while the other read is repeated.
  expect([await payrollReads(), await payrollReads()]).toEqual([2, 1]);

  // 2 October lies in tax month 6, which has closed by the pretended 12 October. Storing the run
  // raises nothing by itself. After rescanCompanySoon the kept search mustn't be used any more, or
  // this SMP would stay unnoticed for the rest of the day.
  await pay("2026-10-02", { payrolls: [{ employee, payment: { smpYTD: 1_000 } }] });
  expect(await openCodes(company)).not.toContain("epsMonthDue");
  rescanCompanySoon(company._id);
  await scanCompanies();
  expect(await openCodes(company)).toContain("epsMonthDue");
});

test("statutory pay of month 12 is chased after the year has ended, until a reported EPS claims it", async () => {
  const { company, employee, pay } = await client();
  await pay("2027-03-28", { payrolls: [{ employee, payment: { smpYTD: 1_000 } }] });
  // The recoverable part of 1,000 SMP at 92% is 920. The tests below try claims on both sides of
  // that figure.
  const claim = (smp: number) => ({
    taxMonth: 12,
    content: { recoverable: { recovered: { smp }, compensation: {}, included: [] } },
  });
  // Neither EPS settles the claim: the first has the full 920 but is only a draft, the second is
  // reported but a penny short.
  await makeEps(company, { ...claim(920), submissionStatus: "draft" });
  await makeEps(company, claim(919.99));
  // 10 April lies in the next tax year, yet the item must still name month 12. The missing final
  // submission is listed as a second reason beside the recovery.
  expect(await scanOn("2027-04-10", company)).toContain("epsMonthDue");
  const item = await Notifications.findOne({ code: "epsMonthDue" }).lean();
  expect(item?.params).toMatchObject({ taxMonth: 12, reasons: ["recovery", "final"] });

  await makeEps(company, claim(920));
  expect(await scanOn("2027-04-10", company)).not.toContain("epsMonthDue");
});

describe("the reminder to pay HMRC is left out only when nothing is due", () => {
  const claims = (smp: number) => ({
    taxMonth: 7,
    content: { recoverable: { recovered: { smp }, compensation: {}, included: [] } },
  });
  // The figures are totals for the tax year to date, not for the single run. With just one run in
  // a test the two are the same.
  const tax = (totalTax: number, smpYTD = 0) => ({ figuresToDate: { totalTax, smpYTD } });

  // In the third row 900 of tax less 920 reclaimed leaves nothing to pay. The fourth has the same
  // figures without the EPS, so HMRC doesn't know of the claim and the 900 stays due. In the last
  // two rows the run of October belongs to the quarter that ends on 5 January.
  test.each([
    ["tax is due", tax(100), "monthly", 0, "payePaymentDue"],
    ["nobody earns enough", tax(0), "monthly", 0, undefined],
    ["statutory pay covers the tax", tax(900, 1_000), "monthly", 920, undefined],
    ["its EPS is still to be sent", tax(900, 1_000), "monthly", 0, "payePaymentDue"],
    ["a quarter has had no tax", tax(0), "quarterly", 0, undefined],
    ["an earlier month of the quarter has", tax(100), "quarterly", 0, "payePaymentDueQuarter"],
  ] as const)("%s", async (_name, figures, hmrcPaymentFrequency, smp, code) => {
    const { company, employee, pay } = await client();
    await company.set({ rtiSettings: { hmrcPaymentFrequency } }).save();
    await pay("2026-10-28", { totalGrossAmount: 1_000, payrolls: [{ employee, ...figures }] });
    if (smp > 0) await makeEps(company, claims(smp));
    // Both dates are ten days before the 22nd, the day when the monthly or the quarterly payment
    // has to be made.
    const today = hmrcPaymentFrequency === "quarterly" ? "2027-01-12" : "2026-11-12";
    const codes = await scanOn(today, company);
    // Matches the monthly and the quarterly code alike. An expected undefined therefore means that
    // neither of them is open.
    expect(codes.find((one) => one.startsWith("payePaymentDue"))).toBe(code);
  });

  test("a month that was paid before the change to quarters has left a credit", async () => {
    const { company, employee, pay } = await client();
    const rtiSettings = {
      hmrcPaymentFrequency: "quarterly",
      frequencyChanges: ["2026-10-06"],
    } as const;
    await company.set({ rtiSettings }).save();
    // Totals to date, which fall in September. 500 was due for July, September takes 400 back, and
    // October adds 200. The quarter from October thus starts with a credit of 400 against 200 of
    // tax, and nothing is due.
    const taxToDate = { "2026-07-28": 500, "2026-09-28": 100, "2026-10-28": 300 };
    for (const [payDate, totalTax] of Object.entries(taxToDate)) {
      await pay(payDate, { totalGrossAmount: 1_000, payrolls: [{ employee, ...tax(totalTax) }] });
    }
    // All three runs are already stored here, but the date is in August, before the change of
    // frequency, so July's 500 is asked for by the monthly code.
    expect(await scanOn("2026-08-12", company)).toContain("payePaymentDue");
    expect(await scanOn("2027-01-12", company)).not.toContain("payePaymentDueQuarter");
  });

  test("CIS deductions cover the tax, once it is known what the previous software set off", async () => {
    const { company, employee, pay } = await client();
    // The part of the deductions that was used elsewhere reduces what is left against the tax of
    // 100. With null it is unknown, so the reminder stays. With 0 all of the 5,250 is left, which
    // is enough. With 5,200 only 50 is left, so the reminder comes back.
    const movedHere = async (cisSetOff: number | null) => {
      const epsBroughtForward = { 2026: { payBill: 1_000, cisSetOff } };
      await company.set({ rtiSettings: { epsBroughtForward } }).save();
      return scanOn("2026-11-12", company);
    };
    await pay("2026-10-28", { totalGrossAmount: 1_000, payrolls: [{ employee, ...tax(100) }] });
    await makeEps(company, { taxMonth: 7, content: { cisSuffered: 5_250 } });
    expect(await movedHere(null)).toContain("payePaymentDue");
    expect(await movedHere(0)).not.toContain("payePaymentDue");
    expect(await movedHere(5_200)).toContain("payePaymentDue");
  });
});

describe("a rest ends when people are paid in a later tax month", () => {
  /** What the bell asks for, without the tasks of the year's end, and the dashboard's next payday. */
  async function askedOn(today: string, company: CompanyRecord) {
    await scanOn(today, company);
    // Limits the answer to the codes about paydays, EPSs and the end of a scheme, so that other
    // notices on the same date don't disturb the exact lists in this group.
    const codes = ["payrollRunDue", "epsMonthDue", "epsMonthOverdue", "finalMissingCeased"];
    const items = await Notifications.find({
      companyId: company._id,
      resolvedAt: null,
      code: { $in: codes },
    });
    // The dashboard is asked for the same company and date as the bell, to show that both take the
    // same view of when the rest ended.
    const { items: next } = await pendingPayrolls(
      companyData({ companyFilter: { _id: company._id } }, today),
      5,
      today,
    );
    // An item becomes its code and its payday, or else its tax month. If it has neither, join
    // writes an empty text for undefined and trim removes the space left behind, as with
    // finalMissingCeased.
    const asked = items.map(({ code, params }) =>
      [code, params["payDate"] ?? params["taxMonth"]].join(" ").trim(),
    );
    return [...asked.toSorted(), ...next.map(({ dueDate }) => `next ${dueDate}`)];
  }

  // Four monthly paydays and then a declared rest from 6 November to 5 May, which is exactly six
  // tax months: 8 to 12 and month 1 of the next year.
  async function resting() {
    const made = await client();
    for (const month of ["07", "08", "09", "10"]) await made.pay(`2026-${month}-30`);
    const inactivity = { from: "2026-11-06", to: "2027-05-05" };
    await makeEps(made.company, { taxMonth: 7, resolved: { inactivity } });
    return made;
  }

  test("declared for six months, and paid again in December", async () => {
    const { company, employee, pay } = await resting();
    expect(await askedOn("2027-02-06", company)).toEqual([]);
    // A payroll with no salary and only a bonus mustn't end the rest. The run and its payrolls are
    // removed again afterwards, so that the ordinary run for the same payday is judged alone.
    const bonus = { employee, salary: 0, additions: { bonus: 500 } };
    const { run } = await makePayRun(company, { payDate: "2026-12-31", payrolls: [bonus] });
    expect(await askedOn("2027-02-06", company)).toEqual([]);
    await Payrolls.deleteMany({ batchId: run._id });
    await run.deleteOne();

    // Ordinary pay on 31 December, in month 9, ends the rest. The next payday is 29 January, the
    // last Friday of a month that ends on a Sunday. The dashboard names it on the 20th already,
    // while the bell asks for it only by the 28th.
    await pay("2026-12-31");
    expect(await askedOn("2027-01-20", company)).toEqual(["next 2027-01-29"]);
    expect(await askedOn("2027-01-28", company)).toEqual([
      "payrollRunDue 2027-01-29",
      "next 2027-01-29",
    ]);
    // Month 10 closed on 5 February without a run, so its EPS is asked for as well, although the
    // first declaration reaches until May.
    expect(await askedOn("2027-02-06", company)).toEqual([
      "epsMonthDue 10",
      "payrollRunDue 2027-01-29",
      "next 2027-01-29",
    ]);
    // A second rest begins afresh.
    const inactivity = { from: "2027-01-06", to: "2027-05-05" };
    await makeEps(company, { taxMonth: 9, resolved: { inactivity } });
    expect(await askedOn("2027-02-06", company)).toEqual([]);
    // Takes away the second rest but lets the only employee leave on the last payday. With nobody
    // left to pay, the lists must stay empty without any declaration.
    await employee.set({ leavingDetails: { status: true, dateOfLeaving: "2026-12-31" } }).save();
    await mongoose.connection.collection("epssubmissions").deleteOne({ taxMonth: 9 });
    expect(await askedOn("2027-02-06", company)).toEqual([]);
  });

  test("casual staff have no paydays, but their company's EPSs are asked for again", async () => {
    const { company, employee } = await resting();
    // Both the employee and the payroll carry the irregular frequency. No payday can be worked out
    // from it, so there is no payrollRunDue and no next date, but month 10 without pay still needs
    // an EPS.
    await employee.set({ payrollType: "IR" }).save();
    const casual = { employee, salary: 300, payment: { payFreq: "IR" as const } };
    await makePayRun(company, { payDate: "2026-12-31", payrolls: [casual] });
    expect(await askedOn("2027-02-06", company)).toEqual(["epsMonthDue 10"]);
  });

  test("the scheme ceased, and people are paid again from January on", async () => {
    const { company, pay } = await client();
    await pay("2026-09-30");
    await pay("2026-10-30");
    // The scheme ended on 15 October, so until an EPS says so, that is the only thing asked for.
    // No payday is expected.
    await company.set({ schemeCeased: { status: true, date: new Date("2026-10-15") } }).save();
    const final = { forYear: false, schemeCeased: true, dateCeased: "2026-10-15" };
    expect(await askedOn("2027-01-20", company)).toEqual(["finalMissingCeased"]);
    await makeEps(company, { taxMonth: 7, content: { final } });
    expect(await askedOn("2027-01-20", company)).toEqual([]);
    // Pay after the end of the scheme starts the paydays again. The next one is 26 February, as
    // the 28th is a Sunday. Once month 11 has closed without a run, both the run and the EPS are
    // asked for.
    await pay("2027-01-29");
    expect(await askedOn("2027-02-06", company)).toEqual(["next 2027-02-26"]);
    expect(await askedOn("2027-03-06", company)).toEqual([
      "epsMonthDue 11",
      "payrollRunDue 2027-02-26",
      "next 2027-02-26",
    ]);
    // Even without the EPS that reported the end of the scheme, finalMissingCeased mustn't come
    // back, because people are being paid again.
    await mongoose.connection.collection("epssubmissions").deleteMany({});
    expect(await askedOn("2027-02-06", company)).toEqual(["next 2027-02-26"]);
  });
});

test("a period of inactivity covers months of the next tax year", async () => {
  const { company, pay } = await client();
  await pay("2027-03-28");
  expect(await scanOn("2027-05-06", company)).toContain("epsMonthDue");
  // The EPS belongs to month 12 of the old year, but its period covers months 1 and 2 of the new
  // one. The scan has to go by the dates of the period, not by the tax year of the EPS.
  await makeEps(company, {
    taxMonth: 12,
    resolved: { inactivity: { from: "2027-04-06", to: "2027-06-05" } },
  });
  expect(await scanOn("2027-06-06", company)).not.toContain("epsMonthDue");
});

test("a closed-year correction is chased only after its source run was accepted", async () => {
  const { company, pay } = await client();
  const source = await pay("2026-10-28", { submissionStatus: "pending" });
  // The correction is paid on 28 March 2026, in the tax year 25-26, while its source run belongs
  // to the following year. As long as the source is pending, a ready correction raises nothing.
  const closedYearCorrection = {
    sourceBatchId: source.batchId,
    sourcePayrollIds: [],
    taxYear: "25-26",
  };
  await pay("2026-03-28", { submissionStatus: "ready", closedYearCorrection });
  expect(await scanOn("2026-10-30", company)).toEqual([]);
  // The dotted key changes only respondedAt and leaves the other fields of hmrc alone. The answer
  // came on 30 October, and the correction is chased from the next day on.
  await source
    .set({ submissionStatus: "accepted", "hmrc.respondedAt": new Date("2026-10-30T10:00Z") })
    .save();
  expect(await scanOn("2026-10-31", company)).toEqual(["correctionNotSent"]);
});

test("after a transfer the old agent's items are resolved and the new agent gets its own", async () => {
  const { company, pay } = await client();
  await pay("2026-10-20", { submissionStatus: "draft" });
  await raise({
    companyId: company._id,
    code: "fpsRejected",
    channel: "hmrc.fps.rejected",
    dedupeKey: "x",
  });
  await scanOn("2026-10-26", company);
  // The second scan runs on the same date with the same runs, so the agent is all that has
  // changed. The array below must match in length too: the fpsRejected item raised by hand is
  // resolved and isn't opened again for the new agent.
  await company.set({ agentId: new Types.ObjectId() }).save();
  await scanOn("2026-10-26", company);
  expect(await Notifications.find({ resolvedAt: null }).lean()).toMatchObject([
    { agentId: company.agentId, code: "fpsLateEasement" },
  ]);
});

test("a company whose data breaks the rules keeps its items, and the others are scanned", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const broken = await client();
  const run = await broken.pay("2026-10-20", { submissionStatus: "draft" });
  await scanOn("2026-10-26", broken.company);
  // The text can be stored but isn't a date, so the next scan of this company fails. It has an
  // open item from the scan before.
  await run.set({ payDate: "soon" }).save();
  const sound = await client();
  await sound.pay("2026-10-20", { submissionStatus: "draft" });
  // Called directly, because scanOn expects no failures. The one item raised belongs to the sound
  // company. Nothing is resolved, so a failed scan isn't mistaken for one that found no problems.
  expect(await scanCompanies()).toEqual({ companies: 2, raised: 1, resolved: 0, failed: 1 });
  expect(await openCodes(broken.company)).toEqual(["fpsLateEasement"]);
});

test("the employee scan reads payrolls, leave and P45s, once a day", async () => {
  const { company, employee, pay } = await client();
  const leaver = (dateOfLeaving: string) =>
    makeEmployee(company, {
      status: "inactive",
      leavingDetails: { status: true, dateOfLeaving: new Date(dateOfLeaving) },
    });
  // Two of these sit on either side of a limit: on 1 December the leaver of 3 August left 120 days
  // ago, the one of 2 August 121, and only the first is still reported. The third left recently
  // but has a P45.
  const [recent, longAgo, withP45] = [
    await leaver("2026-08-03"),
    await leaver("2026-08-02"),
    await leaver("2026-11-01"),
  ];
  // Written with the driver's own collection, past the Mongoose model, so two fields are enough.
  await P45Documents.collection.insertOne({ employee: withP45._id, company: company._id });
  await pay("2026-07-28", {
    payrolls: [recent, longAgo, withP45, employee].map((one) => ({ employee: one })),
  });
  // The employee was last paid on 28 July. The rejected run of October and the draft of November
  // don't count as pay, which is why notPaidRecently below still gives the date in July.
  await employee.set({ taxCode: "0T" }).save();
  await pay("2026-10-28", { submissionStatus: "rejected" });
  await pay("2026-11-28", { submissionStatus: "draft" });
  // 39 weeks are 273 days. Counted from 9 March, the last of them is 6 December, the date expected
  // in the statutoryEnding item.
  const statutoryMaternityPay = { status: true, startDate: new Date("2026-03-09"), totalWeeks: 39 };
  await makeEmployee(company, { nicNumber: "AB123457C", statutoryMaternityPay });
  const employeeItems = () =>
    Notifications.find({ channel: /^employee/u })
      .sort("code")
      .lean();

  await scanOn("2026-12-01", company);
  expect(await employeeItems()).toMatchObject([
    { code: "leaverNoP45", link: `/employee/${recent.id}` },
    { code: "notPaidRecently", params: { date: "2026-07-28" } },
    { code: "statutoryEnding", params: { date: "2026-12-06" } },
  ]);
  // One more run would now bring up emergencyCode, but the employee scan has already run on 1
  // December. The hourly run of the same day leaves it out, and the notice appears the day after.
  await pay("2026-11-29", { submissionStatus: "draft" });
  expect(await scanOn("2026-12-01", company)).not.toContain("emergencyCode");
  expect(await scanOn("2026-12-02", company)).toContain("emergencyCode");
});

test("a starter's 0T without papers is named after the first payday", async () => {
  const { company, employee, pay } = await client();
  // Without papers from an earlier job, 0T is named after a single payday. The code is corrected
  // afterwards, and the scan is run for the next day because staff are scanned once a day.
  const starterType = { source: "none", letter: "C" } as const;
  await employee.set({ taxCode: "0T", basisNonCumulative: true, starterType }).save();
  await pay("2026-11-27");
  expect(await scanOn("2026-11-28", company)).toContain("emergencyCode");
  await employee.set({ taxCode: "1257L", basisNonCumulative: false }).save();
  expect(await scanOn("2026-11-29", company)).not.toContain("emergencyCode");
});

test("the paydays of monthly and weekly staff of one company are named, each on its day", async () => {
  const { company, pay } = await client();
  const weekly = await makeEmployee(company, { payrollType: "W1" });
  const other = await makeEmployee(company, { payrollType: "W1" });
  await pay("2026-11-27");
  await pay("2026-12-28");
  const payrolls = [weekly, other].map((employee) => ({
    employee,
    payment: { payFreq: "W1" as const },
  }));
  // Weekly pay normally falls on a Friday. The runs of 24 and 31 December are a day early, before
  // the bank holidays of 25 December and 1 January, and mustn't move the paydays that follow: 22
  // January was missed and 29 January is the next.
  for (const day of ["2026-12-18", "2026-12-24", "2026-12-31", "2027-01-08", "2027-01-15"])
    await pay(day, { payrolls });
  await scanOn("2027-01-26", company);
  const due = await Notifications.find({ code: "payrollRunDue" }).sort("dueDate").lean();
  // Two people are paid weekly, but each payday gives one item, not one for each person.
  expect(due.map(({ params }) => params)).toMatchObject([
    { freq: "W1", payDate: "2027-01-22" },
    { freq: "M1", payDate: "2027-01-28" },
    { freq: "W1", payDate: "2027-01-29" },
  ]);
});

// Weekly pay was last run on 27 November, and somebody new starts on 14 December. The question is
// whether the paydays of 4 and 11 December were missed. They weren't only in the first row, where
// the leaver is inactive; an active leaver still waits for the last pay, even if the leaving date
// is before 27 November.
test.each<[string, Partial<Employee>, string[]]>([
  ["the last one had been paid for the last time", { status: "inactive" }, ["2026-12-18"]],
  ["the last one still waits for it", {}, ["2026-12-04", "2026-12-11", "2026-12-18"]],
  [
    "the last one left before the payday of the last days",
    { leavingDetails: { status: true, dateOfLeaving: new Date("2026-12-02") } },
    ["2026-12-04", "2026-12-11", "2026-12-18"],
  ],
  [
    "the last days are paid a week later",
    { leavingDetails: { status: true, dateOfLeaving: new Date("2026-11-25") } },
    ["2026-12-04", "2026-12-11", "2026-12-18"],
  ],
  ["somebody works on", { leavingDetails: {} }, ["2026-12-04", "2026-12-11", "2026-12-18"]],
])("paydays on which nobody was employed are not missed: %s", async (_case, before, paydays) => {
  const { company, pay } = await client();
  for (const day of ["2026-09-30", "2026-10-30", "2026-11-30"]) await pay(day);
  // The row's fields come last and replace the defaults, so an empty leavingDetails means that
  // this person isn't leaving at all.
  const leaver = await makeEmployee(company, {
    payrollType: "W1",
    dateStarted: new Date("2026-05-04"),
    leavingDetails: { status: true, dateOfLeaving: new Date("2026-12-04") },
    ...before,
  });
  const payrolls = [{ employee: leaver, payment: { payFreq: "W1" as const } }];
  for (const day of ["2026-11-13", "2026-11-20", "2026-11-27"]) await pay(day, { payrolls });
  await makeEmployee(company, { payrollType: "W1", dateStarted: new Date("2026-12-14") });
  await scanOn("2026-12-17", company);
  const due = await Notifications.find({ code: "payrollRunDue" }).sort("dueDate").lean();
  expect(due.map(({ params }) => params?.["payDate"])).toEqual(paydays);
  const { items } = await pendingPayrolls(companyData({ companyFilter: { _id: company._id } }), 5);
  // The dashboard puts the paydays into one entry, the first as dueDate and the others as alsoDue.
  // Joined again, they must be the same days as in the bell.
  expect(items.map(({ dueDate, alsoDue = [] }) => [dueDate, ...alsoDue])).toEqual([paydays]);
});

test("a director who is paid irregularly has no payday, nor has an annual scheme outside its month", async () => {
  const { company, employee, pay } = await client();
  await pay("2026-09-28");
  await employee.set({ jobTitle: "Director", irregularPayment: true }).save();
  expect(await scanOn("2026-10-27", company)).toEqual([]);
  // Nor is the director's payday that of somebody new.
  const casual = await makeEmployee(company, { payrollType: "W1", irregularPayment: true });
  expect(await scanOn("2026-10-27", company)).toEqual([]);
  await pay("2026-10-23", { payrolls: [{ employee: casual, payment: { payFreq: "W1" } }] });
  expect(await scanOn("2026-10-27", company)).toEqual(["payrollRunDue"]);

  // Month 12 begins on 6 March. Until then an annual scheme isn't asked for a run, although the
  // weekly payday just named is still unpaid.
  await company.set({ rtiSettings: { annualScheme: { payMonth: 12 } } }).save();
  expect(await scanOn("2026-10-27", company)).toEqual([]);
  expect(await scanOn("2027-03-06", company)).toContain("payrollRunDue");
});

test("a run that was just made and not sent, or discarded, is told before the next hourly scan", async () => {
  const { company, pay } = await client();
  expect(await scanOn("2026-09-20", company)).toEqual([]);
  await pay("2026-09-28");
  expect(await scanOn("2026-10-28", company)).toEqual(["payrollRunDue"]);
  // rescanChangedRuns has to find the new run by itself, without a full scan, and replace the
  // missing-run notice with the one about sending it.
  const run = await pay("2026-10-28", { submissionStatus: "ready" });
  await rescanChangedRuns();
  expect(await openCodes(company)).toEqual(["fpsDueSoon"]);

  // A discarded run leaves no document to be found as changed. The log entry, which names the
  // company and the action, is the trace that remains, so the real action name has to be used
  // here.
  await Payrolls.deleteMany({ multiPayrollId: run.batchId });
  await run.deleteOne();
  await Logs.create({
    actorId: new Types.ObjectId(),
    actorType: "agent",
    companyId: company._id,
    category: "Payroll",
    action: "payroll.batch.discarded",
  });
  await rescanChangedRuns();
  expect(await openCodes(company)).toEqual(["payrollRunDue"]);
});

test("many acceptances at once are all rescanned, and other companies are left alone", async () => {
  const [other, ...accepted] = await Promise.all(Array.from({ length: 12 }, client));
  for (const one of [other, ...accepted])
    await one?.pay("2026-10-20", { submissionStatus: "ready" });
  setToday("2026-10-26");
  await scanCompanies();
  // All twelve runs are accepted, the first company's too, but only the other eleven are queued.
  // That the first company's item stays open proves that the rescans didn't touch companies nobody
  // asked for.
  await PayrollBatches.updateMany({}, { submissionStatus: "accepted" });
  for (const { company } of accepted) rescanCompanySoon(company._id);
  // The rescans go on in the background after rescanCompanySoon has returned, so the check is
  // repeated until it holds.
  await eventually(async () => {
    expect(await Notifications.distinct("companyId", { resolvedAt: null })).toEqual([
      other?.company._id,
    ]);
  });
});

test("a lock keeps out this process and others, and is released only by its holder", async () => {
  const key = "notif:lock:job";
  const run = () => withLock("job", 60_000, async () => "ran");
  // The inner call finds the lock held by this very process and is told "running". The outer call
  // returns that result, and the lock is free again for the next line.
  expect(await withLock("job", 60_000, run)).toEqual({ skipped: "running" });
  expect(await run()).toBe("ran");
  // Overwrites the key while the lock is held. On release the holder finds a value that isn't its
  // own and must leave it. A plain SET also drops the expiry, so the next call surely finds the
  // key and reports "locked".
  await withLock("job", 60_000, () =>
    tryRedis((connection) => connection.set(key, "another process")),
  );
  expect(await run()).toEqual({ skipped: "locked" });
});

// A problem is settled when its run is gone or has moved past the state that the kind describes. A
// pending run settles "uncertain" only without a last error. The last row shows that a key with an
// unknown kind is left alone even if the run is deleted.
test.each([
  ["rejected", "rejected", null, 0],
  ["rejected", "ready", null, 1],
  ["uncertain", "submitting", null, 0],
  ["uncertain", "pending", "timeout", 0],
  ["uncertain", "pending", null, 1],
  ["changed", "draft", null, 0],
  ["changed", "ready", null, 1],
  ["sendError", "ready", null, 0],
  ["sendError", "deleted", null, 1],
  ["otherKind", "accepted", null, 1],
  ["not-a-kind", "deleted", null, 0],
])(
  "the sweep of a %s problem whose run is %s (error %s) resolves %i",
  async (kind, status, lastError, resolved) => {
    const _id = new Types.ObjectId();
    if (status !== "deleted") {
      await mongoose.connection
        .collection("payrollbatches")
        .insertOne({ _id, submissionStatus: status, hmrc: { lastError } });
    }
    // The run and the kind of problem stand only in this key. The code is fpsRejected in each row,
    // so the sweep can't tell the kinds apart by it.
    const dedupeKey = `fps.problem:${_id.toHexString()}:${kind}:1`;
    await raise({
      agentId: new Types.ObjectId(),
      dedupeKey,
      code: "fpsRejected",
      channel: "hmrc.fps",
    });
    expect(await runHmrcSweep()).toBe(resolved);
  },
);

test("the sweep resolves the rejection of a run once another one has replaced it", async () => {
  const { pay } = await client();
  const run = await pay("2026-10-30", { submissionStatus: "rejected" });
  const dedupeKey = `fps.problem:${run.id}:rejected:1`;
  await raise({
    agentId: new Types.ObjectId(),
    dedupeKey,
    code: "fpsRejected",
    channel: "hmrc.fps",
  });
  expect(await runHmrcSweep()).toBe(0);
  // A second run for the same payday, not rejected, replaces the first, whose own status stays
  // "rejected".
  await pay("2026-10-30");
  expect(await runHmrcSweep()).toBe(1);
});

test("the sweep resolves the rejection of an EPS once a later one has reported every part of it", async () => {
  const { company } = await client();
  const eps = (day: string, submissionStatus: SubmissionStatus, content: Partial<EpsContent>) =>
    makeEps(company, { submissionStatus, content, hmrc: { submittedAt: new Date(day) } });
  const recoverable = { included: ["smp" as const], recovered: { smp: 92 }, compensation: {} };
  // Three parts have to be reported again. A CIS figure of 0 counts as one of them, as the EPS
  // below that lacks just this part doesn't settle the rejection.
  const claim: Partial<EpsContent> = { recoverable, empAllce: "yes", cisSuffered: 0 };
  const rejected = await eps("2026-10-10", "rejected", claim);
  const dedupeKey = `eps.problem:${rejected.id}:rejected:1`;
  await raise({ companyId: company._id, dedupeKey, code: "epsRejected", channel: "hmrc.eps" });
  // None of these four is enough: the first was submitted before the rejected one, the next two
  // each lack a part, and the last is complete but still pending. The two incomplete ones aren't
  // added together either.
  await eps("2026-10-09", "accepted", claim);
  await eps("2026-10-11", "accepted", { empAllce: "yes", cisSuffered: 0 });
  await eps("2026-10-11", "accepted", { recoverable, empAllce: "yes" });
  await eps("2026-10-12", "pending", claim);
  expect(await runHmrcSweep()).toBe(0);
  // The CIS figure differs from the rejected one. What counts is that each part was reported
  // later, not that the amounts are equal.
  await eps("2026-10-13", "accepted", { ...claim, cisSuffered: 5 });
  expect(await runHmrcSweep()).toBe(1);
});

test("a leaver's own FPS isn't a late pay run", async () => {
  const { company, pay } = await client();
  await pay("2026-12-31");
  const leaverRun = { batchId: "leaver_1_2_a", submissionStatus: "ready" } as const;
  // The run is created on 6 January for a payday that has already passed. Judged as an ordinary
  // run it would be late at once; instead it is chased as a correction from the day after it was
  // made.
  await pay("2026-12-31", { ...leaverRun, createdAt: new Date("2027-01-06T12:00Z") });
  expect(await scanOn("2027-01-06", company)).toEqual([]);
  expect(await scanOn("2027-01-07", company)).toEqual(["correctionNotSent"]);
});

test("a dismissed rejection comes back once on payday, if HMRC still doesn't have the run", async () => {
  const { company, pay } = await client();
  const run = await pay("2026-10-30", { submissionStatus: "rejected" });
  const dedupeKey = `fps.problem:${run.id}:rejected:1`;
  const problem = {
    code: "fpsRejected",
    channel: "hmrc.fps.rejected",
    severity: "critical",
  } as const;
  await raise({ companyId: company._id, dedupeKey, ...problem, stage: 3 });
  const dismiss = async (day: string) => {
    const dismissedBy = [{ userId: new Types.ObjectId(), at: new Date(`${day}T17:00Z`) }];
    await Notifications.updateOne({ dedupeKey }, { dismissedBy });
  };
  // Sweeps on the given day and reads the item back. As it looks only for an unresolved one and
  // fails otherwise, a sweep that closed the problem, or changed its code or severity, would be
  // noticed too.
  const isDismissed = async (today: string) => {
    setToday(today);
    await runHmrcSweep();
    const item = await Notifications.findOne({ dedupeKey, resolvedAt: null }).orFail().lean();
    expect(item).toMatchObject(problem);
    return item.dismissedBy.length > 0;
  };
  await dismiss("2026-10-28");
  expect(await isDismissed("2026-10-29")).toBe(true);
  // 30 October is the payday: the sweep empties dismissedBy and the item shows again. A dismissal
  // later on that day holds on the 31st, so the item doesn't return each day.
  expect(await isDismissed("2026-10-30")).toBe(false);
  await dismiss("2026-10-30");
  expect(await isDismissed("2026-10-31")).toBe(true);
});
