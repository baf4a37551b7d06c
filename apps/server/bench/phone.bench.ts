/** Publishing should grow linearly with a run, and finding a letter's code shouldn't grow with the letters at all. */
import { createInviteGroup } from "../src/phone/services/invitations/createInviteGroup.ts";
import { resolveInviteByCode } from "../src/phone/services/invitations/resolveInvite.ts";
import { publishBatch } from "../src/phone/services/publication/publish.ts";
import { close as closePhoneEmitter } from "../src/core/realtime/mobileEmit.ts";
import { closeQueues } from "../src/platform/redis/queues.ts";
import type { CompanyRecord } from "../src/records/workforce/companies.ts";
import { startTestDatabase } from "../test/database.ts";
import { makeEmployee, makePayRun } from "../test/payRuns.ts";
import { makeCompany, makeUser } from "../test/people.ts";
import { makeLink, LONG_QUEUE_TIMEOUT } from "../test/phone.ts";
import { startTestRedis } from "../test/redis.ts";
import { loadTestSettings } from "../test/settings.ts";
import { compared, median, type Report } from "./report.ts";
import { elapsedMs } from "./timing.ts";

/** Every employee is linked, so each payslip also costs a notification and a push job. */
async function publishingMs(company: CompanyRecord, size: number): Promise<number> {
  // The employees, links and payrolls are all made before the clock starts, so only the publishing
  // is timed.
  const payrolls = [];
  for (let made = 0; made < size; made += 1) {
    const employee = await makeEmployee(company);
    await makeLink({ companyId: company._id, employeeId: employee._id });
    payrolls.push({ employee, grossSalary: 3_000, payslipHtml: "<p>Payslip</p>".repeat(500) });
  }
  const { run } = await makePayRun(company, { payDate: "2026-10-23", payrolls });
  return elapsedMs(async () => {
    // A run that skipped payslips would look faster than it is, so the count must match the size
    // exactly.
    if ((await publishBatch(run._id)).published !== size) throw new Error("not all were published");
  });
}

/** Prints more letters, and returns the median time of resolving the last one's code. */
async function resolvingMs(company: CompanyRecord, moreLetters: number): Promise<number> {
  let code: string | null = null;
  for (let made = 0; made < moreLetters; made += 1) {
    const targets = [{ companyId: company._id, employeeId: (await makeEmployee(company))._id }];
    // Each round overwrites the code, so the last letter's remains. The brackets are needed
    // because a statement that starts with a brace would be read as a block.
    ({ code } = await createInviteGroup({
      agentId: company.agentId,
      kind: "employee",
      targets,
      letter: true,
    }));
  }
  const resolve = async () => {
    // A failed search could be quick, so it must not pass for a time.
    if (!(await resolveInviteByCode(code))) throw new Error("the code was not found");
  };
  const times = [];
  // The same code is resolved nine times, and the median keeps a single slow round out of the
  // result.
  for (let round = 0; round < 9; round += 1) times.push(await elapsedMs(resolve));
  return median(times);
}

export default async function phone(report: Report) {
  const redis = await startTestRedis();
  loadTestSettings({ REDIS_URL: redis.url, ...LONG_QUEUE_TIMEOUT });
  const database = await startTestDatabase();
  const company = await makeCompany({ agentId: (await makeUser())._id });

  // A warm-up whose time is dropped; otherwise the 100 payslips would bear the cost of the first
  // calls and make the growth look smaller.
  await publishingMs(company, 20);
  report(
    "publishing 100 payslips, and 1,000",
    ...compared(await publishingMs(company, 100), await publishingMs(company, 1_000), 12),
  );
  // The letters add up: 5 are made and timed first, then 495 more bring the total to 500. The
  // arguments are evaluated in this order, which the result depends on. A hundred times the
  // letters may at most double the time.
  report(
    "resolving a code among 5 letters, and among 500",
    ...compared(await resolvingMs(company, 5), await resolvingMs(company, 495), 2),
  );
  closePhoneEmitter();
  // The queues need Redis, so they close before it stops.
  await closeQueues();
  await Promise.all([database.stop(), redis.stop()]);
}
