/** How long an Owner waits for the employee list and for a pay run, in a small company and a large one. */
import { createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import { compared, type Report } from "@quorvex/server/bench/report";
import { closeDatabase, connectDatabase } from "@quorvex/server/platform/database/connection";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { employeeFields } from "@quorvex/server/test/reportableRuns";
import { type PhoneApp, startPhoneApp } from "../test/app.ts";
import { type Office, officeOf } from "../test/office.ts";

const OPENINGS = 5;
const PAY_DAY = "2026-10-28";

/** The shortest time from a tap until a row of the list is painted. A new page has nothing cached. */
async function openingMs(app: PhoneApp, from: string, tap: RegExp): Promise<number> {
  const times: number[] = [];
  for (let opening = 0; opening < OPENINGS; opening++) {
    const { page } = await app.openAs("owner", { path: from, today: app.system.today() });
    const target = page.getByText(tap).filter({ visible: true }).first();
    const ms = await target.evaluate(async (element: HTMLElement) => {
      const start = performance.now();
      element.click();
      while (!document.body.textContent.includes("Aaron Abbott")) {
        await new Promise(requestAnimationFrame);
      }
      await new Promise(requestAnimationFrame);
      return performance.now() - start;
    });
    times.push(ms);
    await app.closePages();
  }
  return Math.min(...times);
}

/** The demonstration has an unsent run for `PAY_DAY`, and a period can be paid only once. */
async function discardWaitingRun({ data, company }: Office): Promise<void> {
  const runs = `/payroll/company/${company._id}/batch`;
  const { batches } = await data<{ batches: { _id: string; payDate: string }[] }>(
    "GET",
    `${runs}?limit=1000`,
  );
  const waiting = batches.find(({ payDate }) => payDate === PAY_DAY);
  if (waiting) await data("DELETE", `${runs}/${waiting._id}`);
}

async function measure(listed: number, paid: number): Promise<{ list: number; run: number }> {
  const app = await startPhoneApp();
  try {
    await connectDatabase(app.system.databaseUri);
    const office = await officeOf(app);
    const { api, company, employees } = office;
    const client = { bureau: api, companyId: company._id };
    const hire = (from: number, to: number) =>
      Employees.insertMany(
        Array.from({ length: to - from }, (_, index) => ({
          ...employeeFields(1000 + from + index),
          firstName: "Aaron",
          lastName: "Abbott",
          hoursBand: "D",
          salaryType: "fixed",
          fixedSalary: 30_000,
          companyId: company._id,
        })),
      );

    await discardWaitingRun(office);
    await hire(employees.length, listed);
    const list = await openingMs(app, "/employer/more", /^Employees$/u);
    await hire(listed, paid);
    await sendPayRun(client, await createPayRun(client, PAY_DAY, await workOut(client, PAY_DAY)));
    return { list, run: await openingMs(app, "/employer/payruns", /^Month 7/u) };
  } finally {
    await closeDatabase();
    await app.stop();
  }
}

export default async function phoneEmployer(report: Report) {
  const [small, large] = [await measure(50, 50), await measure(500, 1000)];
  report("opening 50 employees, and 500", ...compared(small.list, large.list, 3));
  report("opening a pay run of 50, and of 1,000", ...compared(small.run, large.run, 3));
}
