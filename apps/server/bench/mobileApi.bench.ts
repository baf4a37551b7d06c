/** The mobile API and its worker as processes under the restricted user: throughput, a large company, a long history. */
import { setTimeout as delay } from "node:timers/promises";
import type { CaughtMail } from "@quorvex/mail-catcher";
import { addDays } from "@quorvex/rules/calendar/days";
import { unzipSync } from "fflate";
import { Types } from "mongoose";
import { hashPassword } from "../src/platform/passwordHash.ts";
import { Payrolls } from "../src/records/payRuns/payrolls.ts";
import { PayslipPublications } from "../src/records/phone/payslipPublications.ts";
import { peakMemoryOf, startApiProcess } from "../test/apiProcess.ts";
import { startTestDatabase } from "../test/database.ts";
import { startTestMail, type TestMail } from "../test/mail.ts";
import { type MobileProcesses, startMobileProcesses } from "../test/mobileProcesses.ts";
import { startTestStore } from "../test/objectStore.ts";
import { makeEmployee } from "../test/payRuns.ts";
import { makeCompany, makeUser, PASSWORD } from "../test/people.ts";
import { makeLink, makePhoneAccount } from "../test/phone.ts";
import { startTestRedis } from "../test/redis.ts";
import type { ServerProcess } from "../test/serverProcess.ts";
import { loadTestSettings } from "../test/settings.ts";
import { TestPhone } from "../test/testPhone.ts";
import { inMs, type Limit, type Report, underMb } from "./report.ts";
import { elapsedMs } from "./timing.ts";

/**
 * Builds a company with 500 weekly-paid people and a year of payrolls, signs a phone in, and
 * reports request throughput, the time of the staff list, the time of a payslip export, and peak
 * memory. The phone's account has two links to the company: the employee link goes with the 260
 * published payslips, and the id of the owner link forms the path for the company's requests. The
 * export ends with a mail that carries its download link, and mailbox makes sure that a mail from
 * an earlier step isn't taken for it.
 */
const STAFF = 500;
const WEEKS = 52;
const PAYSLIPS = 260;
const REQUESTS = { callers: 20, each: 100 };
/**
 * About 1,700 characters. The 26,000 payrolls hold some 44 MB of it, so a staff list that loaded
 * the pages too would show it in time and memory.
 */
const PAGE = `<table>${"<tr><td>Basic pay</td><td>500.00</td></tr>".repeat(40)}</table>`;

function memoryOf(server: ServerProcess | undefined): [string, Limit] {
  // Bytes become megabytes of 1,048,576, so 314,572,800 bytes are exactly the 300 of the limit.
  const megabytes = Math.round((peakMemoryOf(server?.child.pid) ?? 0) / 2 ** 20);
  return [`${megabytes} MB`, underMb(megabytes, 300)];
}

/** One person who is both the Owner and an employee. */
async function makeLargeCompany() {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  const staff = await Promise.all(
    Array.from({ length: STAFF }, () => makeEmployee(company, { payrollType: "W1" })),
  );
  for (let week = 0; week < WEEKS; week += 1) {
    // Week 0 is paid on 31 October 2025 and week 51, 357 days later, on 23 October 2026.
    const payment = { paymentDate: addDays("2025-10-31", 7 * week), payFreq: "W1" };
    await Payrolls.collection.insertMany(
      staff.map(({ _id }) => ({
        company: company._id,
        employee: _id,
        payment,
        netSalary: 400 + week,
        payslipHtml: PAGE,
        createdAt: new Date(),
      })),
    );
  }
  // The payslips and the employee link below share this pair, which is what connects the payslips
  // to the account.
  const employment = { companyId: company._id, employeeId: staff[0]?._id };
  await PayslipPublications.insertMany(
    Array.from({ length: PAYSLIPS }, (_, index) => ({
      ...employment,
      payrollId: new Types.ObjectId(),
      batchId: company._id,
      publishedAt: new Date(),
      period: { label: `Week ${index}` },
      html: PAGE,
    })),
  );
  // The hash must come from the same PASSWORD that the phone signs in with.
  const { _id: accountId, email = "" } = await makePhoneAccount({
    passwordHash: await hashPassword(PASSWORD),
  });
  await makeLink({ accountId, kind: "employee", role: undefined, ...employment });
  const owner = await makeLink({ accountId, companyId: company._id, role: "owner" });
  return { email, area: `/companies/${String(owner._id)}` };
}

/** `mail.next` works only inside a test. Returns the newest mail that no earlier call returned. */
function mailbox(mail: TestMail): TestMail {
  let taken = 0;
  async function next() {
    while (mail.messages().length === taken) await delay(100);
    // Everything that has arrived counts as taken. If two mails came since the last call, the
    // newer one is returned and the other is skipped.
    taken = mail.messages().length;
    return mail.messages()[0] as CaughtMail;
  }
  return { ...mail, next };
}

async function measure(report: Report, mobile: MobileProcesses, mail: TestMail): Promise<void> {
  const { email, area } = await makeLargeCompany();
  const phone = await new TestPhone(
    { urls: mobile.urls, mail },
    { email, password: PASSWORD },
  ).signIn();
  async function caller(): Promise<void> {
    // Each caller waits for its answer before it asks again, so at most 20 requests are under way
    // at once.
    for (let sent = 0; sent < REQUESTS.each; sent += 1)
      await phone.data(`GET ${area}/me/permissions`);
  }
  const allMs = await elapsedMs(() =>
    Promise.all(Array.from({ length: REQUESTS.callers }, caller)),
  );
  // 20 callers with 100 requests each make 2,000; if they take 4,000 ms, that is 500 a second.
  report(
    "signed-in requests, one instance, rate limits off",
    `${Math.round((REQUESTS.callers * REQUESTS.each * 1000) / allMs)} a second`,
  );

  const listMs = await elapsedMs(() => phone.data(`GET ${area}/employees`));
  report(`staff list of ${STAFF} weekly-paid people after a year`, inMs(listMs));
  report("the mobile API's peak memory", ...memoryOf(mobile.instances[0]));

  // The step-up is an argument, so it finishes before the export is asked for. The clock starts
  // after the answer, and measures the wait for the mail.
  await phone.data("POST /me/export", {}, await phone.stepUp("export"));
  const startedAt = performance.now();
  const link = await phone.mailed(/(http\S+mobile-exports[^\s)]+)/u);
  const exportMs = performance.now() - startedAt;
  // The download comes after the clock has stopped. Only the PDFs in the archive are counted, so
  // the report shows whether all 260 are there.
  const pdfs = Object.keys(
    unzipSync(new Uint8Array(await (await fetch(link)).arrayBuffer())),
  ).filter((name) => name.endsWith(".pdf"));
  report(`export of ${PAYSLIPS} payslips`, `${pdfs.length} PDFs in ${inMs(exportMs)}`);
  report("the mobile worker's peak memory", ...memoryOf(mobile.worker));
}

export default async function mobileApi(report: Report): Promise<void> {
  loadTestSettings();
  const [database, redis, mail, store] = await Promise.all([
    startTestDatabase(),
    startTestRedis(),
    startTestMail(),
    startTestStore(),
  ]);
  const settings = {
    ...mail.settings,
    ...store.settings,
    MONGODB_URI: database.uri,
    REDIS_URL: redis.url,
    MOBILE_RATE_DISABLE: "1",
  };
  const api = await startApiProcess(database.uri, settings);
  // The main API starts first, because the mobile processes are given its address.
  const mobile = await startMobileProcesses({ ...settings, MAIN_API_INTERNAL_URL: api.url });
  try {
    await measure(report, mobile, mailbox(mail));
  } finally {
    // The processes stop before the database, Redis, mail and store that they use.
    await Promise.all([mobile.stop(), api.kill()]);
    await Promise.all([database.stop(), redis.stop(), mail.stop(), store.stop()]);
  }
}
