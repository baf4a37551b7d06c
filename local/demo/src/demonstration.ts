/**
 * The demo data: a bureau in the middle of a tax year. HMRC has accepted the pay runs so far, and the next one is
 * ready to send. Idempotent, so every start can run it.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { taxMonthStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { idText } from "@quorvex/rules/rti/fieldText";
import { type Login, openBureau, signIn } from "./account.ts";
import type { Api } from "./api.ts";
import { addCompany, addEmployee, type Client } from "./office.ts";
import { createPayRun, payrollRows, sendPayRun, sendPayslips, workOut } from "./payRun.ts";
import { leaverOf, type Person, staffOf, starterOf } from "./staff.ts";
import { addWorkspace } from "./workspace.ts";

export const LOGIN: Login = { email: "grace@hill.example", password: "seven blue payslips" };

export interface Place {
  url: string;
  mailUrl: string;
  today: Day;
}

export interface Demonstration extends Client {
  /** The next payday, and its pay run. */
  payDay: Day;
  runId: string;
}

/** The 28th of the calendar month in which a tax month begins. */
function payDayOf(year: number, month: number): Day {
  return addDays(taxMonthStart(year, month), 22);
}

/** The paydays before `today` in the tax year of the latest one, and the next payday. */
function payDaysUntil(today: Day): { year: number; past: Day[]; next: Day } {
  const { startYear } = taxYearOf(today);
  const year = payDayOf(startYear, 1) < today ? startYear : startYear - 1;
  const payDays = Array.from({ length: 13 }, (_, index) => payDayOf(year, index + 1));
  const past = payDays.filter((payDay) => payDay < today);
  return { year, past, next: payDayOf(year, past.length + 1) };
}

async function clientOf(bureau: Api): Promise<Client> {
  type Companies = { data: { _id: string; owner: boolean; createdAt: string }[] };
  const { data } = await bureau.call<Companies>("GET", "/companies?limit=1000");
  // The demonstration's client is the oldest; others may have been added since.
  const client = data
    .toSorted((a, b) => a.createdAt.localeCompare(b.createdAt))
    .find(({ owner }) => !owner);
  return client ? { bureau, companyId: client._id } : addCompany(bureau);
}

async function hire(client: Client, people: readonly Person[]): Promise<void> {
  const known = new Set((await payrollRows(client)).map(({ nicNumber }) => nicNumber));
  for (const person of people.filter(({ form }) => !known.has(String(form["nicNumber"])))) {
    await addEmployee(client, person);
  }
}

async function markLeaver(client: Client, year: number): Promise<void> {
  const { payrollId, form } = leaverOf(year);
  const leaver = (await payrollRows(client)).find((row) => row.payrollId === payrollId);
  if (leaver?.status !== "active") return;
  await client.bureau.call("PUT", `/employees/${idText(leaver._id)}/mark-leaver`, form);
}

/** Makes the staff changes that are due before this tax month's payday. */
async function changeStaff(client: Client, year: number, month: number): Promise<void> {
  if (month === 1) await hire(client, staffOf(year));
  if (month === 2) await hire(client, [starterOf(year)]);
  if (month === 3) await markLeaver(client, year);
}

async function runsByPayDay({ bureau, companyId }: Client): Promise<Map<Day, string>> {
  type Runs = { data: { batches: { _id: string; payDate: Day }[] } };
  const path = `/payroll/company/${companyId}/batch?limit=1000`;
  const { data } = await bureau.call<Runs>("GET", path);
  return new Map(data.batches.map(({ payDate, _id }) => [payDate, _id]));
}

/** Creates and sends a run for a past payday, with the late reporting reason that HMRC requires. */
async function payLate(client: Client, payDay: Day): Promise<void> {
  const employees = await workOut(client, payDay, () => ({ lateReason: "G" }));
  const runId = await createPayRun(client, payDay, employees);
  await sendPayslips(client, runId);
  const outcome = await sendPayRun(client, runId);
  if (outcome === "rejected") throw new Error(`HMRC has rejected the pay run of ${payDay}`);
}

export async function demonstrate({ url, mailUrl, today }: Place): Promise<Demonstration> {
  const bureau = (await signIn(url, LOGIN)) ?? (await openBureau(url, mailUrl, LOGIN));
  const client = await clientOf(bureau);
  const runs = await runsByPayDay(client);
  const { year, past, next: payDay } = payDaysUntil(today);
  for (const [index, day] of past.entries()) {
    if (runs.has(day)) continue;
    // Sequential: each run needs the year-to-date figures of the one before.
    await changeStaff(client, year, index + 1);
    await payLate(client, day);
  }
  await addWorkspace(client, { today, payDay });
  const made = runs.get(payDay);
  if (made) return { ...client, payDay, runId: made };
  await changeStaff(client, year, past.length + 1);
  const runId = await createPayRun(client, payDay, await workOut(client, payDay));
  await sendPayslips(client, runId);
  return { ...client, payDay, runId };
}
