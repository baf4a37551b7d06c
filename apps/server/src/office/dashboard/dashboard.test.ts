/*
 * Calls the dashboard's routes on a test API whose day is fixed at Tuesday 10 November 2026, and
 * checks what a signed-in caller reads back. Helpers first put companies, staff, pay runs, logs,
 * news or polls in place, then `get` fetches a card and unwraps its data. The tests share one API
 * and one database, which is emptied before each of them, so each makes its own users. Expected
 * paydays are worked out from the fixed day, while log, news and poll times use the real clock.
 */
import type {
  ActivityPage,
  DashboardParts,
  DashboardSummary,
  NewsItemDetail,
} from "@quorvex/contracts/api/dashboard";
import type { Employee } from "@quorvex/contracts/employee";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEps } from "../../../test/epss.ts";
import { makeEmployee, makePayRun, type TestPayroll } from "../../../test/payRuns.ts";
import { makeCompany, signedIn } from "../../../test/people.ts";
import { addPlatformContent } from "../../../test/platformContent.ts";
import { countQueries } from "../../../test/queryCount.ts";
import { type Log, Logs } from "../../records/core/logs.ts";
import { DashboardNews, type NewsItem } from "../../records/office/dashboardNews.ts";
import { type DashboardPoll, DashboardPolls } from "../../records/office/dashboardPolls.ts";
import { DashboardPollVotes } from "../../records/office/dashboardPollVotes.ts";
import type { Company, CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";

let api: TestApi;
beforeAll(async () => {
  // The day lies in tax month 8, which runs from 6 November to 5 December. Many due dates below
  // depend on that month and on the weekday.
  api = await startTestApi({ QUORVEX_TODAY: "2026-11-10" });
});
// The arrow function returns the promise, so a test waits until the database is empty.
beforeEach(() => api.database.clear());
afterAll(() => api.stop());

/**
 * The status isn't checked. A refused call has no `data`, so it gives undefined, which the news
 * test uses to prove that an item can't be opened.
 */
async function get<Data>(token: string, path: string): Promise<Data> {
  return ((await api.call("GET", `/dashboard${path}`, { token })).body as { data: Data }).data;
}

/**
 * Makes a company with its staff and, if `paidOn` is given, one pay run that pays them all. The
 * default status is one with which nothing is left to send.
 */
async function client(
  fields: Partial<Company> & Pick<Company, "agentId">,
  staff: Partial<Employee>[],
  paidOn?: string,
  submissionStatus: SubmissionStatus = "accepted",
) {
  const company = await makeCompany(fields);
  const payrolls = [];
  for (const person of staff) {
    const employee = await makeEmployee(company, person);
    // The payment carries the employee's own frequency, because paydays are worked out for each
    // frequency by itself.
    payrolls.push({ employee, payment: { payFreq: employee.payrollType } });
  }
  if (paidOn) await makePayRun(company, { payDate: paidOn, submissionStatus, payrolls });
  return company;
}

/**
 * Still active, but marked as leaving. Such staff count as employees but give no payday: as weekly
 * staff they would otherwise add weekly due dates to a monthly company.
 */
const LEAVER = { payrollType: "W1", leavingDetails: { status: true } } as const;

test("pending pay runs are those without a run in their period, most urgent first, within the caller's scope", async () => {
  const { token, user, company } = await signedIn("agent");
  const agentId = user._id;
  // The clerk's last name returns below as the person responsible for "Usual". Being paid
  // irregularly, the clerk gives the agent's own company no pending item.
  const { _id: employeeId } = await makeEmployee(company, { lastName: "Clerk", payrollType: "IR" });
  const member = await signedIn("team", { agentId, employeeId });
  await client({ agentId, companyName: "Never Paid" }, [{}]);
  await client(
    { agentId, companyName: "Usual", teamID: member.user._id },
    [{}, LEAVER, LEAVER],
    "2026-10-25",
  );
  await client({ agentId, companyName: "Late" }, [{}], "2026-10-07");
  await client({ agentId, companyName: "Weekly" }, [{ payrollType: "W1" }], "2026-11-06");
  await client({ agentId, companyName: "Drafted" }, [{}], "2026-12-05", "draft");
  await client({ agentId, companyName: "Only leavers" }, [LEAVER]);
  await client({ agentId, companyName: "Inactive", status: "inactive" }, [{}]);

  const summary = await get<DashboardSummary>(token, "/summary");
  // Six active clients, the agent's own company and the one that comes with the team member's
  // sign-in make eight.
  expect(summary.companyStatus).toEqual({ active: 8, inactive: 1 });
  // `toMatchObject` also compares the length of an array, so the drafted, leavers-only and
  // inactive companies are proven absent. A month after 7 October is 7 November, a week after the
  // 6th is the 13th, and the company without a payday gets the tax month's last day, 5 December.
  expect(summary.pendingPayrolls.items).toMatchObject([
    {
      companyName: "Late",
      dueDate: "2026-11-07",
      lateFrom: "2026-11-15",
      responsible: { title: "agent" },
      teamMembers: [],
    },
    { companyName: "Weekly", dueDate: "2026-11-13" },
    {
      companyName: "Usual",
      dueDate: "2026-11-25",
      employeeCount: 3,
      responsible: { name: "Joan Clerk", title: "team" },
    },
    {
      companyName: "Never Paid",
      companyCode: "NP",
      dueDate: "2026-12-05",
      isPaydayUnknown: true,
    },
  ]);
  expect(summary.pendingPayrolls.unsent).toMatchObject({
    items: [{ companyName: "Drafted", payDate: "2026-12-05", status: "draft" }],
    more: 0,
  });
  // The earliest due date still ahead is the weekly company's. The late one's 7 November has
  // passed and isn't offered as a deadline.
  expect(summary.hmrcDates.items[0]).toEqual({
    key: "fps",
    title: "FPS",
    date: "2026-11-13",
    daysLeft: 3,
  });
  // A limit below one is raised to one, not refused.
  expect(await get(token, "/pending-payrolls?limit=-5")).toMatchObject({
    items: [{ companyName: "Late" }],
  });
  // The member sees the company whose `teamID` is theirs, but none of the agent's other pending
  // ones.
  expect(await get(member.token, "/pending-payrolls")).toMatchObject({
    items: [{ companyName: "Usual" }],
  });
  expect(await get(member.token, "")).toMatchObject({
    companyStatus: { active: 2 },
    recentCompanies: [{ companyName: "Usual" }, {}],
  });
  // This route adds the count of pending companies, which the summary's exact comparison above
  // shows to be missing there.
  const stats = await api.call("PUT", "/dashboard/stats", { token, body: {} });
  expect(stats.body).toMatchObject({
    data: { companyStatus: { active: 8, inactive: 1, pending: 0 } },
  });
});

test("a missed payday stays, until an EPS says that nobody was paid, and a month's end stays the month's end", async () => {
  const { token, user } = await signedIn("agent");
  // Two employees a company, so that a later run can pay one of them and leave out the other.
  const paidOn = async (companyName: string, paydays: string) => {
    const company = await makeCompany({ agentId: user._id, companyName });
    const staff = [await makeEmployee(company), await makeEmployee(company)];
    const payrolls = staff.map((employee) => ({ employee }));
    for (const payDate of paydays.split(" ")) await makePayRun(company, { payDate, payrolls });
    return { company, payrolls };
  };
  const monthsEnd = await paidOn("Month's end", "2026-08-28 2026-09-30 2026-10-30");
  const { company, payrolls } = monthsEnd;
  // Two runs just after the month's end, the second for half the staff. They must not move the
  // usual payday, so 30 November is expected and not a day early in December.
  await makePayRun(company, { payDate: "2026-11-02", payrolls });
  await makePayRun(company, { payDate: "2026-11-03", payrolls: payrolls.slice(1) });
  // The 28th is the habit, so 28 October was missed and stays due.
  await paidOn("Forgotten", "2026-07-28 2026-08-28 2026-09-28");
  // 31 August 2026 is a bank holiday Monday, which makes Friday the 28th the last working day. The
  // next payday is therefore 30 September and not the 28th.
  await paidOn("Paid once, on the last working day", "2026-08-28");
  // The last payday lies too far back to go on from, so the tax month's last day stands in for a
  // payday.
  await paidOn("Stopped", "2026-07-07 2026-08-07");
  // Tax month 7 runs from 6 October to 5 November, so the EPS excuses 28 October. The next one, 28
  // November, is a Saturday and moves to Friday the 27th.
  const declared = await paidOn("Declared", "2026-08-28 2026-09-28");
  await makeEps(declared.company, {
    taxMonth: 7,
    content: { noPayment: { fromMonth: 7, toMonth: 7 } },
  });
  const { items } = await get<DashboardParts["pendingPayrolls"]>(token, "/pending-payrolls");
  expect(items.map(({ companyName, dueDate }) => `${companyName} ${dueDate}`)).toEqual([
    "Paid once, on the last working day 2026-09-30",
    "Forgotten 2026-10-28",
    "Declared 2026-11-27",
    "Month's end 2026-11-30",
    "Stopped 2026-12-05",
  ]);
  const { items: dates } = await get<DashboardParts["hmrcDates"]>(token, "/hmrc-dates");
  // The missed paydays in September and October are passed over for the first one ahead: 27 - 10 =
  // 17 days.
  expect(dates.find(({ key }) => key === "fps")).toMatchObject({
    date: "2026-11-27",
    daysLeft: 17,
  });
  // Finds the company's id through the list and asks for its paydays. "Stopped" must answer with
  // none, because its 5 December is the end of a period and no payday.
  const paydaysOf = async ({ companyName }: { companyName: string }) => {
    const id = items.find((item) => item.companyName === companyName)?.companyId;
    return (await get<{ paydays: string[] }>(token, `/paydays/${id}`)).paydays;
  };
  expect(await Promise.all(items.map(paydaysOf))).toEqual([
    ["2026-09-30"],
    ["2026-10-28"],
    ["2026-11-27"],
    ["2026-11-30"],
    [],
  ]);
});

test("each pay frequency has its own payday, and a bonus or expenses by themselves have none", async () => {
  const { token, user } = await signedIn("agent");
  /** `paydays` are those of each frequency. */
  const staffed = async (companyName: string, paydays: [PayFrequency, number, string][]) => {
    const company = await makeCompany({ agentId: user._id, companyName });
    for (const [payrollType, people, days] of paydays) {
      const payrolls: TestPayroll[] = [];
      // The employees are made once and paid in each run, so the runs show one steady group and
      // not new people each time.
      for (let made = 0; made < people; made += 1) {
        const employee = await makeEmployee(company, { payrollType });
        payrolls.push({ employee, salary: 500, payment: { payFreq: payrollType } });
      }
      for (const payDate of days.split(" ")) await makePayRun(company, { payDate, payrolls });
    }
    return company;
  };
  const WEEKLY = "2026-10-16 2026-10-23 2026-10-30 2026-11-06";
  // The monthly staff missed 28 October although the weekly staff were paid after it. One group's
  // runs must not settle the other's payday.
  await staffed("Weekly paid, monthly forgotten", [
    ["M1", 3, "2026-08-28 2026-09-28"],
    ["W1", 2, WEEKLY],
  ]);
  // The reverse case: the monthly run of 9 November doesn't make up for the weekly one missed on
  // the 6th.
  await staffed("Monthly paid, weekly forgotten", [
    ["M1", 2, "2026-09-09 2026-10-09 2026-11-09"],
    ["W1", 3, "2026-10-16 2026-10-23 2026-10-30"],
  ]);
  await staffed("All paid", [
    ["M1", 2, "2026-09-09 2026-10-09 2026-11-09"],
    ["W1", 3, `${WEEKLY} 2026-11-13`],
    ["MA", 1, "2026-04-30"],
  ]);
  // Monday 9 November makes up for Friday the 6th. The weekly rhythm stays on Fridays, so the 13th
  // is next and not Monday the 16th.
  const CAUGHT_UP_ON_MONDAY = "2026-10-23 2026-10-30 2026-11-09";
  await staffed("Friday forgotten until Monday", [["W1", 2, CAUGHT_UP_ON_MONDAY]]);
  await staffed("Paid again on Friday", [["W1", 2, `${CAUGHT_UP_ON_MONDAY} 2026-11-13`]]);
  const declare = async (company: Pick<CompanyRecord, "_id">, month: number) => {
    const content = { noPayment: { fromMonth: month, toMonth: month } };
    await makeEps(company, { taxMonth: month, content });
  };
  const FORGOTTEN = "2026-09-11 2026-09-18 2026-09-25";
  // The EPS for month 7 excuses the Fridays from 9 to 30 October. Left are 2 October, which
  // belongs to month 6, and 6 and 13 November.
  await declare(await staffed("Forgotten, then nobody paid", [["W1", 2, FORGOTTEN]]), 7);
  await declare(await staffed("Nobody paid now", [["M1", 2, "2026-09-11 2026-10-13"]]), 8);
  const ceased = await staffed("Forgotten, then ceased", [["W1", 2, FORGOTTEN]]);
  // The scheme ended on 31 October, so the five Fridays of October are still owed, but none in
  // November.
  await ceased.set({ schemeCeased: { status: true, date: new Date("2026-10-31") } }).save();
  // The run of 9 November pays a second employee a bonus and no salary. It must not pass for the
  // monthly run, so 11 November stays due.
  const bonus = await staffed("Bonus", [["M1", 1, "2026-09-11 2026-10-11"]]);
  const employee = await makeEmployee(bonus);
  const payroll = { employee, salary: 0, additions: { bonus: 500 } };
  await makePayRun(bonus, { payDate: "2026-11-09", payrolls: [payroll] });
  /** Paid £120 of expenses and a bonus, with or without leave pay. */
  const paidOnTop = async (companyName: string, cashPay: number, additions = {}) => {
    const company = await staffed(companyName, [["M1", 1, "2026-09-11 2026-10-11"]]);
    const pay = { nonTaxOrNICPmt: 120, inPeriod: { pensionEarnings: cashPay } };
    const payment = pay as TestPayroll["payment"];
    const payrolls = [{ employee: await makeEmployee(company), salary: 0, payment, additions }];
    await makePayRun(company, { payDate: "2026-11-11", payrolls });
  };
  const bonuses = { bonus: 100.1, commission: 200.2 };
  await paidOnTop("Expenses", 0);
  await paidOnTop("Expenses and a bonus", 300.3, bonuses);
  await paidOnTop("Leave pay and an allowance", 800);
  await paidOnTop("Leave pay and a bonus", 1100.3, bonuses);

  const { items } = await get<DashboardParts["pendingPayrolls"]>(
    token,
    "/pending-payrolls?limit=8",
  );
  // Writes each company as its first due date followed by the further ones, so one string shows
  // all that is owed.
  const paydays = items.map(({ companyName, dueDate, alsoDue = [] }) =>
    [companyName, dueDate, ...alsoDue].join(" "),
  );
  // The list is cut at eight, which is also the number of rows here. The test thus proves that
  // these eight come first and in this order, and that no settled company ranks among them.
  expect(paydays).toEqual([
    "Forgotten, then ceased 2026-10-02 2026-10-09 2026-10-16 2026-10-23 2026-10-30",
    "Forgotten, then nobody paid 2026-10-02 2026-11-06 2026-11-13",
    "Weekly paid, monthly forgotten 2026-10-28 2026-11-13",
    "Monthly paid, weekly forgotten 2026-11-06 2026-11-13",
    "Bonus 2026-11-11",
    "Expenses 2026-11-11",
    "Expenses and a bonus 2026-11-11",
    "Friday forgotten until Monday 2026-11-13",
  ]);
});

test("the next payday of staff who are paid already stands before later ones, and those that don't fit are counted", async () => {
  const { token, user } = await signedIn("agent");
  const paidOn = (companyName: string, payrollType: PayFrequency, payday: string) =>
    client({ agentId: user._id, companyName }, [{ payrollType }], payday);
  await paidOn("Monthly", "M1", "2026-10-25");
  await paidOn("On Mondays", "W1", "2026-11-09");
  // Seven companies share the payday of 13 November, more than the first limit lets through.
  for (let made = 0; made < 7; made += 1) await paidOn("On Fridays", "W1", "2026-11-06");
  const pending = (limit: number) =>
    get<DashboardParts["pendingPayrolls"]>(token, `/pending-payrolls?limit=${limit}`);
  // Five of the seven Friday companies fit, so two are left over until the 13th. Those due on the
  // 16th and the 25th aren't in the count.
  expect((await pending(5)).moreSoon).toEqual({ count: 2, until: "2026-11-13" });
  // With a limit of nine all fit, 7 + 1 + 1. `more` gathers each key besides the items, so the
  // comparison with an empty object shows that neither a leftover count nor unsent runs are sent.
  const { items, ...more } = await pending(9);
  expect(items.slice(-3).map(({ companyName, dueDate }) => `${companyName} ${dueDate}`)).toEqual([
    "On Fridays 2026-11-13",
    "On Mondays 2026-11-16",
    "Monthly 2026-11-25",
  ]);
  expect(more).toEqual({});
});

test("a run that is made is still to do until HMRC has it, also after its payday", async () => {
  const { token, company } = await signedIn("agent");
  const employee = await makeEmployee(company);
  const payRun = (payDate: string, submissionStatus: SubmissionStatus) =>
    makePayRun(company, { payDate, submissionStatus, payrolls: [{ employee }] });
  // So old that it would hide what matters today.
  for (const status of ["ready", "rejected"] as const) await payRun("2025-06-30", status);
  const { run } = await payRun("2026-11-06", "ready");
  // Puts the next FPS date first and the unsent runs after it, so that one comparison covers both
  // cards at each step.
  const left = async () => {
    const { items } = await get<DashboardParts["hmrcDates"]>(token, "/hmrc-dates");
    const pending = await get<DashboardParts["pendingPayrolls"]>(token, "/pending-payrolls");
    return [
      items.find(({ key }) => key === "fps")?.date,
      ...(pending.unsent?.items ?? []).map(({ payDate, status }) => `${payDate} ${status}`),
    ];
  };
  // The run of 6 November settles its payday, so the next FPS date is a month later, while the run
  // itself stays listed until it is sent.
  expect(await left()).toEqual(["2026-12-06", "2026-11-06 ready"]);
  await run.set({ submissionStatus: "rejected" }).save();
  expect(await left()).toEqual(["2026-12-06", "2026-11-06 rejected"]);
  // The new draft pays the same employee on the same day, so it takes the place of the rejected
  // run instead of standing beside it.
  const again = await payRun("2026-11-06", "draft");
  expect(await left()).toEqual(["2026-12-06", "2026-11-06 draft"]);
  // Sent, but not answered although its payday has passed: the run stays on the list until HMRC
  // accepts it.
  await again.run.set({ submissionStatus: "pending" }).save();
  expect(await left()).toEqual(["2026-12-06", "2026-11-06 pending"]);
  await again.run.set({ submissionStatus: "accepted" }).save();
  expect(await left()).toEqual(["2026-12-06"]);
  // A run that is made but not sent, with its payday still ahead, sets the FPS date itself.
  const next = await payRun("2026-11-11", "ready");
  expect(await left()).toEqual(["2026-11-11", "2026-11-11 ready"]);
  // Once sent, a run whose payday is still to come is left out, unlike the one of 6 November
  // above. The FPS date moves on to 11 December.
  await next.run.set({ submissionStatus: "pending" }).save();
  expect(await left()).toEqual(["2026-12-11"]);
});

test("a director who is paid irregularly is late with nothing, and still counts as an employee", async () => {
  const { token, user } = await signedIn("agent");
  // Both facts matter: the second company's casual worker is paid irregularly too, but isn't a
  // director, and does make 28 October due.
  const director = { jobTitle: "Director", irregularPayment: true };
  const paidOnce = (companyName: string, staff: Partial<Employee>[]) =>
    client({ agentId: user._id, companyName }, staff, "2026-09-28");
  await paidOnce("Director", [director]);
  await paidOnce("Director and casual", [director, { irregularPayment: true }]);
  const { items } = await get<DashboardParts["pendingPayrolls"]>(token, "/pending-payrolls");
  // The company with the director alone is missing from the list, while in the other one the
  // director is still counted among the two employees.
  expect(items).toMatchObject([
    { companyName: "Director and casual", dueDate: "2026-10-28", employeeCount: 2 },
  ]);
});

test("a company that was never paid has the period's last day among the HMRC dates", async () => {
  const { token, user, company } = await signedIn("agent");
  await makeEmployee(company);
  // Its payday is too far away to be shown.
  await client({ agentId: user._id, rtiSettings: { annualScheme: { payMonth: 12 } } }, [{}]);
  const { items } = await get<DashboardParts["hmrcDates"]>(token, "/hmrc-dates");
  // The last day of tax month 8 stands in for the unknown payday: 20 days to the end of November
  // and 5 more.
  expect(items.at(-1)).toMatchObject({ key: "fps", date: "2026-12-05", daysLeft: 25 });
});

test("a bureau's own firm, whose staff are paid elsewhere, doesn't hide the clients' next payday", async () => {
  const { token, user, company } = await signedIn("agent");
  await makeEmployee(company);
  await client({ agentId: user._id }, [{}], "2026-11-09");
  const { items } = await get<DashboardParts["hmrcDates"]>(token, "/hmrc-dates");
  expect(items.find(({ key }) => key === "fps")?.date).toBe("2026-12-09");
});

test("the next payment to HMRC is a quarter's only if every company pays quarterly", async () => {
  const { token, user, company } = await signedIn("agent");
  await company.set({ rtiSettings: { hmrcPaymentFrequency: "quarterly" } }).save();
  // Gives undefined if the card has no such date, which the first expectation relies on.
  const payment = async () => {
    const { items } = await get<DashboardParts["hmrcDates"]>(token, "/hmrc-dates");
    return items.find(({ key }) => key === "payePayment")?.date;
  };
  // 22 January is too far away to be shown.
  expect(await payment()).toBeUndefined();
  // A company without settings counts as paying monthly, even with no staff. The payment is then
  // due on Friday 20 November, as the 22nd is a Sunday.
  await client({ agentId: user._id }, []);
  expect(await payment()).toBe("2026-11-20");
});

test("an annual scheme's run is due by the end of its pay month, until it is made or the month is over", async () => {
  const { token, user } = await signedIn("agent");
  // The lone director is paid irregularly, which gives no due date in an ordinary scheme. Here the
  // scheme's pay month alone makes the run due.
  const scheme = (companyName: string, payMonth: number, paidOn?: string) => {
    const rtiSettings = { annualScheme: { payMonth } };
    const director = { jobTitle: "Director", irregularPayment: true };
    return client({ agentId: user._id, companyName, rtiSettings }, [director], paidOn);
  };
  // Month 7 ended on 5 November, so nothing is asked for any more.
  await scheme("Over", 7);
  await scheme("This month", 8);
  // 9 November lies within month 8, so this run settles the year.
  await scheme("Paid", 8, "2026-11-09");
  const declared = await scheme("Nobody paid", 8);
  const content = { noPayment: { fromMonth: 8, toMonth: 8 } };
  await makeEps(declared, { taxMonth: 8, content });
  // 3 April 2026 belongs to the tax year before. Month 12 of the current one ends on 5 April 2027,
  // and its run is still to be made.
  await scheme("In spring", 12, "2026-04-03");
  const { items } = await get<DashboardParts["pendingPayrolls"]>(token, "/pending-payrolls");
  expect(items.map(({ companyName, dueDate }) => `${companyName} ${dueDate}`)).toEqual([
    "This month 2026-12-05",
    "In spring 2027-04-05",
  ]);
});

test("each part of the summary equals its own route, with the same reads for any number of companies", async () => {
  const { token, user } = await signedIn("agent");
  await addPlatformContent();
  await client({ agentId: user._id }, [{}], "2026-10-25");
  const summary = await get<DashboardSummary>(token, "/summary");
  const routes = {
    activity: "/activity",
    pendingPayrolls: "/pending-payrolls",
    news: "/news",
    poll: "/poll",
    hmrcDates: "/hmrc-dates",
  };
  for (const [part, path] of Object.entries(routes)) {
    // The summary is read first and each route after it. Both must give the same data, as they
    // describe the same cards.
    expect(await get(token, path)).toEqual(summary[part as keyof DashboardParts]);
  }
  // Without this, parts that came back equally empty would pass the loop above.
  expect([summary.failedParts, summary.news.items.length]).toEqual([[], 5]);

  // The reads are counted for one client, then again after twelve more. A query made for each
  // company would raise a number and fail the comparison.
  const few = await countQueries(() => get(token, "/summary"));
  for (let made = 0; made < 12; made += 1) await client({ agentId: user._id }, [{}], "2026-10-25");
  expect(await countQueries(() => get(token, "/summary"))).toEqual(few);
  // The pending pay runs and the HMRC dates both need the employee groups, and must share one read
  // of them.
  expect(few["employees"]).toBe(1);
});

test("an employer lacks staff until the first employee is added, and not again once everybody has left", async () => {
  const { token, company } = await signedIn("employer");
  // Takes another caller's token if given, so the same check serves the agent, who gets no such
  // key at all, not even false.
  const lacksStaff = async (of = token) => (await get<DashboardSummary>(of, "/summary")).lacksStaff;
  expect(await lacksStaff()).toBe(true);
  expect(await lacksStaff((await signedIn("agent")).token)).toBeUndefined();
  // An inactive employee is enough: what counts is whether there was ever one, not whether anybody
  // works there now.
  await makeEmployee(company, { status: "inactive" });
  expect(await lacksStaff()).toBeUndefined();
});

test("cards that fail are named and empty; the HMRC dates still show the calendar", async () => {
  const { token } = await signedIn("agent");
  // Keeps the errors that this test provokes out of the test output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const fail = () => {
    throw new Error("the database is down");
  };
  vi.spyOn(DashboardNews, "find").mockImplementation(fail);
  // The employee groups feed two cards. The pending pay runs can't do without them and fail, while
  // the HMRC dates lose just the FPS and aren't named as failed.
  vi.spyOn(Employees, "aggregate").mockImplementation(fail);
  expect(await get(token, "/summary")).toMatchObject({
    failedParts: ["pendingPayrolls", "news"],
    news: { items: [] },
    companyStatus: { active: 1 },
    hmrcDates: { items: [{ key: "eps" }, { key: "payePayment" }] },
  });
});

/**
 * Writes a row with a random actor. `fields` comes last, so it can replace the defaults, and a row
 * has no company unless one is given.
 */
const log = (action: string, fields: Partial<Log>) =>
  Logs.create({
    actorId: new Types.ObjectId(),
    actorType: "agent",
    category: "Company",
    action,
    ...fields,
  });

// The rows carry the agent's id from the time of writing. The former agent keeps the old row but
// gets null for the name, as the company is out of their scope. The sign-in row and the one of an
// unknown company must not appear.
test("after a transfer each office reads only its own rows, and only the new one the company's name", async () => {
  const former = await signedIn("agent");
  const { token, owner, company } = await signedIn("team");
  await log("before", { agentId: former.user._id, companyId: company._id });
  await log("after", { agentId: owner._id, companyId: company._id });
  await log("sign-in", { agentId: owner._id, companyId: company._id, category: "Auth" });
  await log("elsewhere", { agentId: owner._id, companyId: new Types.ObjectId() });
  expect(await get(token, "/activity")).toMatchObject({
    items: [{ action: "after", company: { name: company.companyName } }],
  });
  expect(await get(former.token, "/activity")).toMatchObject({
    items: [{ action: "before", company: { id: company.id, name: null } }],
  });
});

test("the feed pages through rows of one millisecond, and finds the totals and company of a pay run", async () => {
  const { token, user, company } = await signedIn("agent");
  const foreign = (await signedIn("agent")).company;
  // One shared time for both rows, so paging by time alone would skip or repeat one of them.
  const createdAt = new Date();
  for (const one of [company, foreign]) {
    const { run } = await makePayRun(one, {
      payDate: "2026-10-25",
      totalGrossAmount: 1_000,
      payrolls: [],
    });
    // Both rows belong to the caller but name no company, so it has to be found through the run.
    await log("run", {
      agentId: user._id,
      createdAt,
      entity: { type: "PayrollBatch", id: run._id },
      meta: { totalGross: 5 },
    });
  }
  const first = await get<ActivityPage>(token, "/activity?limit=1");
  const second = await get<ActivityPage>(token, `/activity?limit=1&before=${first.nextCursor}`);
  // The later row comes first. Its run is another agent's, so the company stays unknown and the
  // gross is the logged 5. The caller's own run gives its company and its current total of 1,000.
  expect([...first.items, ...second.items]).toMatchObject([
    { company: { id: null }, meta: { payroll: { gross: 5 } } },
    { company: { id: company.id }, meta: { payroll: { gross: 1_000, payDate: "2026-10-25" } } },
  ]);
  // A full last page still hands out a cursor. The page after it is empty and ends the feed with a
  // null cursor.
  expect(await get(token, `/activity?before=${second.nextCursor}`)).toEqual({
    items: [],
    nextCursor: null,
  });
});

test("news shows only published items, summarises them, and sanitises an opened one", async () => {
  const { token } = await signedIn("team");
  const write = (title: string, fields: Partial<NewsItem>) =>
    DashboardNews.create({ title, category: "HMRC", ...fields });
  // One item for each reason to be hidden: an hour before publication, long past its end, and
  // switched off.
  const hidden = [
    await write("future", { publishedAt: new Date(Date.now() + 3_600_000) }),
    await write("ended", { expiresAt: new Date(0) }),
    await write("archived", { active: false }),
  ];
  // A body of nothing but a non-breaking space counts as no body, and a link without a scheme is
  // dropped.
  await write("empty", { category: "System", bodyHtml: "<p>&nbsp;</p>", link: "//example.com" });
  const { id } = await write("long", {
    bodyHtml: `<SCRIPT>steal()</script><p onclick="x()">R&amp;D ${"word ".repeat(99)}</p>`,
  });

  // Exactly two items come back, so the hidden ones are missing. The summary is plain text: the
  // script's content is gone, `&amp;` is decoded and the cut falls between two words.
  expect(await get(token, "/news")).toMatchObject({
    items: [
      { summary: `R&D ${"word ".repeat(43).trim()}…`, hasBody: true },
      { summary: "", hasBody: false, link: null },
    ],
  });
  // The category is matched whatever its case, and an unknown one gives an empty list instead of
  // an error.
  expect(await get(token, "/news?category=hmrc")).toMatchObject({ items: [{ title: "long" }] });
  expect(await get(token, "/news?category=sport")).toEqual({ items: [] });
  // The opened body stays HTML, so `&amp;` remains encoded, while the script and the click handler
  // are gone.
  expect((await get<{ item: NewsItemDetail }>(token, `/news/${id}`)).item.bodyHtml).toMatch(
    /^<p>R&amp;D/u,
  );
  for (const item of hidden) expect(await get(token, `/news/${item.id}`)).toBeUndefined();
});

const makePoll = (fields: Partial<DashboardPoll> = {}) =>
  DashboardPolls.create({
    question: "?",
    options: ["a", "b"].map((key) => ({ key, label: key })),
    ...fields,
  });
/**
 * `optionKeys` may be of any type, so that the refusal test can send a malformed vote.
 */
const vote = (token: string, id: string, optionKeys: unknown) =>
  api.call("POST", `/dashboard/poll/${id}/vote`, { token, body: { optionKeys } });

test("a person has one vote, which they can change, and sees only counts of the others", async () => {
  const [one, other] = [await signedIn("agent"), await signedIn("team")];
  // An older poll that is also open: the card must show the newer one.
  await makePoll({ createdAt: new Date(0) });
  const { id } = await makePoll({ multi: true });
  // Two equal votes of one person at the same moment must end up as one. Sent one after the other,
  // they wouldn't test that.
  await Promise.all([
    vote(one.token, id, ["b"]),
    vote(one.token, id, ["b"]),
    vote(other.token, id, ["a", "b"]),
  ]);
  const results = {
    id,
    totalVotes: 2,
    myVote: ["a"],
    options: [
      { count: 2, percent: 100 },
      { count: 1, percent: 50 },
    ],
  };
  // Trimming makes the two keys one, and the new vote replaces "b". Both people now have "a" and
  // one has "b": 2 and 1 of 2 voters, or 100 and 50 percent, which add up to more than 100 as the
  // poll allows several choices.
  expect((await vote(one.token, id, [" a ", "a"])).body).toMatchObject({
    data: { ok: true, results },
  });
  expect(await get(other.token, "/poll")).toMatchObject({
    poll: { ...results, myVote: ["a", "b"] },
  });
});

// Closed and expired polls answer 409, bad votes 400. The key with 64 spaces would be a valid "a"
// after trimming but is refused for its length, and a bare "a" is refused because it isn't a list.
test.each([
  [{ active: false }, ["a"], 409, "POLL_CLOSED"],
  [{ expiresAt: new Date(0) }, ["a"], 409, "POLL_EXPIRED"],
  [{}, ["a", "c"], 400, "POLL_BAD_OPTION"],
  [{}, ["a", "b"], 400, "POLL_SINGLE_CHOICE"],
  [{}, [" "], 400, "DASH_BAD_VOTE"],
  [{}, [`a${" ".repeat(64)}`], 400, "DASH_BAD_VOTE"],
  [{}, "a", 400, "DASH_BAD_VOTE"],
])(
  "a vote on a poll with %j for %j is refused and not stored",
  async (fields, keys, status, code) => {
    const { id } = await makePoll(fields);
    expect(await vote((await signedIn("agent")).token, id, keys)).toMatchObject({
      status,
      body: { code },
    });
    // The collection was emptied before the test, so any vote in it would come from the refused
    // call.
    expect(await DashboardPollVotes.countDocuments()).toBe(0);
  },
);

// An empty cursor is an error, not the first page, and a category given twice is refused. A
// malformed id answers like one that doesn't exist, and for a vote it does so even though no body
// was sent.
test.each([
  ["GET", "/activity?before=", 400, "DASH_BAD_CURSOR"],
  ["GET", "/news?category=HMRC&category=System", 400, "DASH_BAD_CATEGORY"],
  ["GET", "/news/abc", 404, "NEWS_NOT_FOUND"],
  ["POST", "/poll/abc/vote", 404, "POLL_NOT_FOUND"],
])("%s %s is refused", async (method, path, status, code) => {
  const { token } = await signedIn("agent");
  expect(await api.call(method, `/dashboard${path}`, { token })).toMatchObject({
    status,
    body: { code },
  });
});
