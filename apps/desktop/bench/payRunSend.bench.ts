/** What the desktop adds to the server's time, from the click on Send until it shows that a run of 1,000 is stored. */
import { setTimeout as delay } from "node:timers/promises";
import { addCompany, type Api } from "@quorvex/demo";
import { compared, inMs, type Report } from "@quorvex/server/bench/report";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { Payrolls } from "@quorvex/server/records/payRuns/payrolls";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { employeeFields } from "@quorvex/server/test/reportableRuns";
import type { ClientWindow } from "../test/window.ts";
import { withClient } from "./withClient.ts";

const PEOPLE = 1000;
/** After one more run that warms the processes up. */
const RUNS = 3;
/**
 * Each wait gets this limit for itself: the page's answer, the POST, and both polls that follow. A
 * run as a whole may take longer.
 */
const TIMEOUT_MS = 180_000;

async function largeCompany(api: Api, number: number): Promise<string> {
  const { companyId } = await addCompany(api, {
    companyName: `Large ${number} Ltd`,
    payeReference2: `SN${number}`,
  });
  // Company 0 takes the numbers 1 to 1000 and company 1 takes 1001 to 2000, so no two companies
  // pass the same number to `employeeFields`.
  await Employees.insertMany(
    Array.from({ length: PEOPLE }, (_, index) => ({
      ...employeeFields(number * PEOPLE + index + 1),
      hoursBand: "D",
      salaryType: "fixed",
      fixedSalary: 30_000,
      companyId,
    })),
  );
  return companyId;
}

/** Runs in the page: the time from the click until the dialog's answer is painted. */
async function timeSend(button: HTMLElement, timeoutMs: number): Promise<number> {
  // Playwright sends this function to the page as source text, so it can use its arguments and the
  // page's globals but no constant of this module. That is why the limit comes in as `timeoutMs`.
  const startedAt = performance.now();
  button.click();
  const dialogText = () => document.querySelector("[role=dialog]")?.textContent ?? "";
  while (!dialogText().includes("The pay run is on its way to HMRC")) {
    // The error carries the dialog's own text, so a refusal shown there can be read in the
    // failure.
    if (performance.now() - startedAt > timeoutMs) throw new Error(dialogText());
    await new Promise(requestAnimationFrame);
  }
  // The text is found before the frame that shows it is painted, so one more frame is waited for.
  await new Promise(requestAnimationFrame);
  return performance.now() - startedAt;
}

/**
 * The condition is tested four times a second at most, so a time measured with this can be about
 * 250 ms too long. The error quotes the source of `isDone`, which tells the waits apart.
 */
async function waitUntil(isDone: () => Promise<unknown>): Promise<void> {
  const giveUpAt = performance.now() + TIMEOUT_MS;
  while (!(await isDone())) {
    if (performance.now() > giveUpAt) throw new Error(`never true: ${String(isDone)}`);
    await delay(250);
  }
}

async function sendRun(app: ClientWindow, companyId: string) {
  await app.goto(`/payroll/${companyId}/new`);
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Next").click();
  await app.button("Send to HMRC").click();
  await app.settle();
  // The listener is set up before the click. The other way round, a quick answer could finish
  // unseen and the wait would run into its timeout.
  const [creation, totalMs] = await Promise.all([
    app.page.waitForEvent("requestfinished", {
      predicate: (request) => request.method() === "POST" && request.url().endsWith("/multi"),
      timeout: TIMEOUT_MS,
    }),
    app.button("Save and send").evaluate(timeSend, TIMEOUT_MS),
  ]);
  const answeredAt = performance.now();
  // `$gt: ""` matches non-empty strings, so a payroll whose payslip is missing, null or empty is
  // not counted yet.
  await waitUntil(
    async () =>
      (await Payrolls.countDocuments({ company: companyId, payslipHtml: { $gt: "" } })) === PEOPLE,
  );
  const payslipsMs = performance.now() - answeredAt;
  // The worker's submission would slow the next run.
  await waitUntil(() =>
    PayrollBatches.exists({ company: companyId, submissionStatus: "accepted" }),
  );

  // Both values are milliseconds from the start of the same request. With 5 and 905 the server
  // took 900, and a total of 1,000 leaves 100 for the desktop.
  const { requestStart, responseEnd } = creation.timing();
  const serverMs = responseEnd - requestStart;
  return { serverMs, addedMs: totalMs - serverMs, payslipsMs };
}

export default function bench(report: Report): Promise<void> {
  return withClient(async ({ system, session, open }) => {
    const app = await open(system.today());
    const runs = [];
    // Counting from 0 to `RUNS` makes four runs, and `slice(1)` later drops the first. Each has
    // its own company, so no run finds the pay runs of an earlier one.
    for (let number = 0; number <= RUNS; number++) {
      const companyId = await largeCompany(session.api, number);
      runs.push(await sendRun(app, companyId));
      await app.goto("/modules");
    }
    // Problems in the window stop the benchmark before anything is reported.
    const problems = app.takeProblems();
    if (problems.length > 0) throw new Error(problems.join("\n"));

    const measured = runs.slice(1);
    // Each figure has its own minimum, so the two may come from different runs: 900 + 120 and 950
    // + 100 report 900 and 100.
    const fastest = (key: keyof (typeof measured)[number]) =>
      Math.min(...measured.map((run) => run[key]));
    report(
      "sending a run of 1,000: the server, and what the desktop adds",
      ...compared(fastest("serverMs"), fastest("addedMs"), 1),
    );
    report(
      "after that, in the background, until every payslip is stored",
      inMs(fastest("payslipsMs")),
    );
  });
}
