/*
 * Tests how payslips are published to the phone app, against a live API with a real database and
 * queue. Most tests build a paid run with `acceptedRun`, call the publishing functions or the
 * agent's HTTP route, and then read the outcome from the stored versions, the payroll's marks and
 * the employee's notifications. The first test instead sends a run through a separate worker
 * process and a test HMRC server. One API serves the whole suite, and its database is cleared
 * before each test, so no test may rely on what another left.
 */
import type { MobileSettings } from "@quorvex/contracts/company";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { personAt } from "../../../../test/bureau.ts";
import { failNext } from "../../../../test/failPoint.ts";
import { eventually } from "../../../../test/eventually.ts";
import { startTestHmrc } from "../../../../test/hmrc.ts";
import { type LiveApi, startLiveApi } from "../../../../test/live.ts";
import { makeEmployee, makePayRun, type TestPayroll } from "../../../../test/payRuns.ts";
import { signedIn } from "../../../../test/people.ts";
import {
  makeLink,
  notifiedTypes,
  LONG_QUEUE_TIMEOUT,
  queuedJobs,
  switchAppsOn,
} from "../../../../test/phone.ts";
import {
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../../../test/reportableRuns.ts";
import { spawnWorker } from "../../../../test/workerProcess.ts";
import { addSubmitJob } from "../../../hmrc/submissionQueues/submissionQueues.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { MobileNotifications } from "../../../records/phone/mobileNotifications.ts";
import { PayslipPublications } from "../../../records/phone/payslipPublications.ts";
import { markViewed, onFpsAccepted, publishBatch, republishPayroll } from "./publish.ts";
import { reconcile } from "./reconcile.ts";

let api: LiveApi;

beforeAll(async () => {
  api = await startLiveApi(LONG_QUEUE_TIMEOUT);
});
beforeEach(() => api.database.clear());
afterAll(() => api.stop());

/**
 * Builds a company with the app switched on, an employee with a phone link, and a run that pays
 * this one employee. `switches` changes the company's settings and `payroll` overrides fields of
 * the payroll.
 */
async function acceptedRun(switches: MobileSettings = {}, payroll: Partial<TestPayroll> = {}) {
  const agent = personAt(api, await signedIn("agent"));
  const { company } = agent;
  await switchAppsOn(company, switches);
  const employee = await makeEmployee(company);
  const link = await makeLink({ companyId: company._id, employeeId: employee._id });
  // The overrides are spread last, so that they win. The default pay of 3,000 and 2,400 is what
  // the page test looks for as "£3,000.00" and "£2,400.00".
  const paid = { employee, grossSalary: 3_000, netSalary: 2_400, ...payroll };
  const { run, payrolls } = await makePayRun(company, { payDate: "2026-06-28", payrolls: [paid] });
  const path = `/payroll/company/${company.id}/batch/${run.id}/publish`;
  // `run` has just the two ids that `onFpsAccepted` needs, and `path` is the agent's route for the
  // same run.
  return {
    agent,
    employee,
    link,
    path,
    run: { _id: run._id, company: company._id },
    payrollId: String(payrolls[0]?._id),
  };
}

test("HMRC's acceptance in the worker publishes each payslip, with one notification and one push job", async () => {
  const hmrc = await startTestHmrc();
  // The worker shares the API's database and Redis, so a job added here is taken up there and its
  // results can be read back here.
  const worker = spawnWorker({
    ...hmrc.settings,
    ...LONG_QUEUE_TIMEOUT,
    DATABASE_TIMEOUT_MS: "30000",
    MONGODB_URI: api.database.uri,
    REDIS_URL: api.redis.url,
  });
  try {
    const { company } = await reportingCompany({ mobileSettings: { employeeApp: true } });
    const people = [
      { employee: await reportableEmployee(company) },
      { employee: await reportableEmployee(company) },
    ];
    const links = await Promise.all(
      people.map(({ employee }) => makeLink({ companyId: company._id, employeeId: employee._id })),
    );
    // These two links name no employee, so no payslip notice is meant for them. The owner hears
    // that the run was submitted, the viewer hears nothing.
    const [owner, viewer] = [
      await makeLink({ companyId: company._id }),
      await makeLink({ companyId: company._id, role: "viewer" }),
    ];
    const { run } = await payReportably(company, "2026-10-30", people);
    await worker.ready();
    await addSubmitJob({ batchId: run.id, companyId: company.id, auditContext: {} });

    // The worker runs at its own pace, so the queue is polled. Three jobs are two payslip notices
    // and the owner's notice of the run.
    await eventually(async () =>
      expect(await queuedJobs(api.redis.url, "mobile-push")).toHaveLength(3),
    );
    const jobs = await queuedJobs(api.redis.url, "mobile-push");
    const notifications = await MobileNotifications.find();
    // Each job's id is built from its notification's id, which ties one push to one notification.
    // Sets are compared because neither list has a fixed order.
    expect(new Set(jobs.map(({ id }) => id))).toEqual(
      new Set(notifications.map(({ id }) => `push-${id}`)),
    );
    const received = await Promise.all([...links, owner, viewer].map(notifiedTypes));
    expect(received).toEqual([
      ["payslip_published"],
      ["payslip_published"],
      ["payrun_submitted"],
      [],
    ]);
    // 30 October lies in tax month 7, which runs from 6 October to 5 November. The 21,000 to date
    // equals seven months of 3,000.
    const version = {
      batchId: run._id,
      version: 1,
      publishedBy: "auto",
      period: { label: "Month 7" },
      summary: { taxablePay: 3_000, ytd: { gross: 21_000 } },
    };
    expect(await PayslipPublications.find().lean()).toMatchObject([version, version]);
  } finally {
    // This also runs after a failed expectation, so that neither the process nor the HMRC server
    // outlives the test.
    worker.child.kill("SIGKILL");
    await hmrc.stop();
  }
}, 300_000);

test("publishing twice at once writes one version and leaves updatedAt alone; a correction adds a version", async () => {
  const { run, payrollId, link } = await acceptedRun();
  const before = await Payrolls.findById(payrollId).lean();
  // Whichever call comes second finds the payslip unchanged, at once or after its insert was
  // refused as a duplicate. Either may win, so the counts are sorted before they are compared.
  const both = await Promise.all([publishBatch(run._id), publishBatch(run._id)]);
  expect(both.map(({ published }) => published).toSorted((a, b) => a - b)).toEqual([0, 1]);
  // The whole record is compared, so a moved `updatedAt` would fail here. `markPayroll` prevents
  // that by writing with timestamps off.
  expect(await Payrolls.findById(payrollId).lean()).toEqual({
    ...before,
    publishedAt: expect.any(Date),
  });

  // Net pay goes from 2,400 to 2,500, so the summary no longer equals that of version 1 and
  // version 2 is written as a correction.
  await Payrolls.updateOne({ _id: payrollId }, { netSalary: 2_500 });
  expect((await publishBatch(run._id)).results).toMatchObject([{ version: 2, corrected: true }]);
  expect(await notifiedTypes(link)).toEqual(["payslip_published", "payslip_corrected"]);
});

test("a crash between a payslip's version and its notification loses neither", async () => {
  const { run, payrollId, link } = await acceptedRun();
  await publishBatch(run._id);
  // Together with the next step this rebuilds what a crash leaves: the version is stored, but
  // there is no notice and no mark on the payroll.
  await MobileNotifications.deleteMany();
  await Payrolls.updateOne({ _id: payrollId }, { $unset: { publishedAt: 1 } });
  // The first pass sends the missing notice and marks the payroll. The second must find nothing
  // left to do.
  await reconcile();
  await reconcile();
  expect(await notifiedTypes(link)).toEqual(["payslip_published"]);
  expect(await PayslipPublications.countDocuments()).toBe(1);
  expect((await Payrolls.findById(payrollId))?.publishedAt).toBeInstanceOf(Date);
});

test("a payslip whose page never came from the desktop is published with a page all the same", async () => {
  const { agent, run, employee } = await acceptedRun();
  await onFpsAccepted(run);
  const { html } = await PayslipPublications.findOne().orFail();
  for (const text of [agent.company.companyName, employee.lastName, "£3,000.00", "£2,400.00"])
    expect(html).toContain(text);
});

test("a page that reaches the payroll after a publication without one is not a correction", async () => {
  const { run, payrollId, link } = await acceptedRun();
  await onFpsAccepted(run);
  // The stored version loses its page and the payroll then gains one. Only the figures and a page
  // passed in by the caller are compared, so this stays version 1.
  await PayslipPublications.updateOne({ payrollId }, { $unset: { html: 1 } });
  await Payrolls.updateOne({ _id: payrollId }, { payslipHtml: "<p>June</p>" });
  expect((await publishBatch(run._id)).results).toMatchObject([{ skipped: "unchanged" }]);
  expect(await notifiedTypes(link)).toEqual(["payslip_published"]);
});

test("a withdrawn payslip comes back only by the agent's own publication, and its first opening is counted", async () => {
  const { agent, path, run, payrollId, employee } = await acceptedRun();
  await onFpsAccepted(run);
  // The last argument withdraws: the version is hidden and the payroll loses its `publishedAt`, so
  // to the reconciler it looks like a missed one.
  await republishPayroll(payrollId, "auto", undefined, true);
  expect(await reconcile()).toEqual({ publishedRuns: 0, paydayReleased: 0 });
  // The figures are the same, but numbering goes on from the withdrawn version. The new one is
  // version 2 and so counts as corrected.
  expect((await agent.call("PUT", path, { action: "publish" })).body.data).toMatchObject({
    published: 1,
    corrected: 1,
  });

  // Version 1 stays withdrawn, so this filter finds version 2.
  const { _id: publicationId } = await PayslipPublications.findOne({ withdrawnAt: null }).orFail();
  await markViewed({ publicationId, employeeId: employee._id });
  const seen = (await agent.call("GET", path)).body.data;
  await markViewed({ publicationId, employeeId: employee._id });
  expect(seen.counts).toMatchObject({ published: 1, seen: 1 });
  expect((await agent.call("GET", path)).body.data).toEqual(seen);
});

// Each row gives a name, the company's switches and the payroll's overrides. The company's
// settings stop the first two cases; the last two are copies that pay nothing.
test.each<[string, MobileSettings, Partial<TestPayroll>]>([
  ["the app is off", { employeeApp: false }, {}],
  ["publishing is manual", { payslipPublish: "manual" }, {}],
  ["the payroll only reports a leaver", {}, { payment: { leaverOnly: true } }],
  ["the payroll corrects a closed year", {}, { payment: { ytdCorrection: { reason: "arrears" } } }],
])("nothing is published when %s", async (_case, switches, payroll) => {
  await onFpsAccepted((await acceptedRun(switches, payroll)).run);
  // The reconciler must not publish what the acceptance hook has just refused.
  await reconcile();
  expect(await PayslipPublications.countDocuments()).toBe(0);
});

test("a held payslip is released at London's midnight on its pay date, once its run is accepted", async () => {
  const { agent, path, run } = await acceptedRun();
  await agent.call("PUT", path, { action: "hold" });
  expect(await onFpsAccepted(run)).toMatchObject({ results: [{ skipped: "held" }] });
  const releasedAt = async (time: string) => (await reconcile(new Date(time))).paydayReleased;
  // London is an hour ahead of UTC in June, so 22:59Z is still 23:59 on 27 June, and 23:00Z is
  // midnight on the pay date, 28 June.
  expect(await releasedAt("2026-06-27T22:59:00Z")).toBe(0);
  // The payslip is now due, but its run is pending. It stays held, and a later pass can still
  // release it.
  await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "pending" });
  expect(await releasedAt("2026-06-27T23:00:00Z")).toBe(0);
  await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "accepted" });
  // The calls run in order. The first releases the payslip and marks its payroll as published, so
  // the second finds none.
  expect([
    await releasedAt("2026-06-27T23:00:00Z"),
    await releasedAt("2026-06-27T23:15:00Z"),
  ]).toEqual([1, 0]);
  expect(await PayslipPublications.find().lean()).toMatchObject([{ publishedBy: "payday" }]);
});

test("the reconciler publishes missed runs, also one known only by its text key, and one failure doesn't stop it", async () => {
  await acceptedRun();
  const { payrollId, run } = await acceptedRun();
  // Without `batchId`, the run can be found only through the payroll's `multiPayrollId`.
  await Payrolls.updateOne({ _id: payrollId }, { $unset: { batchId: 1 } });
  // One insert fails, so the first pass publishes one of the two runs, the second pass the other,
  // and the third has nothing left.
  await failNext(PayslipPublications, "insert", { errorCode: 8_000 });
  expect([
    (await reconcile()).publishedRuns,
    (await reconcile()).publishedRuns,
    (await reconcile()).publishedRuns,
  ]).toEqual([1, 1, 0]);
  // The version stores the run's record id although the payroll has lost it, because
  // `publishBatch` passes on the id it was called with.
  expect((await PayslipPublications.findOne({ payrollId }))?.batchId).toEqual(run._id);
});
