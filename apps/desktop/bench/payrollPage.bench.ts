/** How long the Payroll page takes to open after one run of 1,000 people, and after forty. */
import { addCompany, type Client, createPayRun, workOut } from "@quorvex/demo";
import { addDays } from "@quorvex/rules/calendar/days";
import { compared, median, type Report } from "@quorvex/server/bench/report";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { Payrolls } from "@quorvex/server/records/payRuns/payrolls";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { employeeFields } from "@quorvex/server/test/reportableRuns";
import type { ClientWindow } from "../test/window.ts";
import { withClient } from "./withClient.ts";

const PEOPLE = 1000;
/**
 * The run made through the API is one of these, so 39 copies are added to it.
 */
const RUNS = 40;
/**
 * With an odd number the median is one of the measured times, not the mean of two.
 */
const OPENINGS = 9;
const PAY_DAY = "2026-10-28";

async function makeRun(client: Client): Promise<string> {
  const people = Array.from({ length: PEOPLE }, (_, index) => ({
    ...employeeFields(index + 1),
    hoursBand: "D",
    salaryType: "fixed",
    fixedSalary: 30_000,
    companyId: client.companyId,
  }));
  await Employees.insertMany(people);
  return createPayRun(client, PAY_DAY, await workOut(client, PAY_DAY));
}

/** Making every run through the API would take minutes, so the others are copies of the first. */
async function copyRun(runId: string, copies: number): Promise<void> {
  // Without `_id` in `run`, each inserted copy gets an id of its own. `lean` gives plain objects,
  // which can be spread.
  const { _id: id, ...run } = await PayrollBatches.findById(runId).orFail().lean();
  const payrolls = await Payrolls.find({ batchId: id }).select("-_id").lean();
  for (let copy = 1; copy <= copies; copy++) {
    // Copies go back five days at a time: the first is paid on 23 October and the 39th, 195 days
    // back, on 16 April.
    const [key, paymentDate] = [`${run.batchId}-${copy}`, addDays(PAY_DAY, -copy * 5)];
    // `collection` is the driver's own, so Mongoose's validation, defaults and hooks are passed
    // over and the fields are stored as given.
    const { insertedId } = await PayrollBatches.collection.insertOne({
      ...run,
      batchId: key,
      payDate: paymentDate,
      submissionStatus: "accepted",
    });
    const links = { batchId: insertedId, multiPayrollId: key };
    // Each payroll is copied into a new object because the driver writes the new `_id` into what
    // it inserts. A shared object would bring that id into the next copy and clash. `payment` is
    // replaced whole, not merged.
    await Payrolls.collection.insertMany(
      payrolls.map((payroll) =>
        Object.assign({}, payroll, links, { payment: { paymentDate, payFreq: "M1" } }),
      ),
    );
  }
}

/** The median time from the click until the list and the banner show. */
async function openingMs(app: ClientWindow, companyId: string): Promise<number> {
  const times: number[] = [];
  for (let opening = 0; opening < OPENINGS; opening++) {
    // Leaving the page first matters: if it were still open, the hash would not change and the old
    // rows would end the wait at once.
    await app.goto("/modules");
    const ms = await app.page.evaluate(async (path) => {
      const start = performance.now();
      // A new hash changes the route without reloading the document, so the start of the app is
      // not part of the time.
      location.hash = path;
      while (!document.querySelector("tbody tr") || !document.querySelector("section li")) {
        await new Promise(requestAnimationFrame);
      }
      return performance.now() - start;
    }, `/payroll/${companyId}`);
    times.push(ms);
  }
  return median(times);
}

export default function bench(report: Report): Promise<void> {
  return withClient(async ({ system, session, open }) => {
    const company = await addCompany(session.api, {
      companyName: "Large Ltd",
      payeReference2: "LG1",
    });
    const runId = await makeRun(company);
    const app = await open(system.today());

    // This has to come before `copyRun`, while the company still has a single run. Both
    // measurements use the same window.
    const afterOne = await openingMs(app, company.companyId);
    await copyRun(runId, RUNS - 1);
    const afterAll = await openingMs(app, company.companyId);
    report(
      `opening after 1 run of 1,000 people, and after ${RUNS}`,
      ...compared(afterOne, afterAll, 2),
    );
  });
}
