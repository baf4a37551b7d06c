/** What tests of the pay-run wizard share: a company of their own, and the steps that every run takes. */
import {
  addCompany,
  addEmployee,
  type Client,
  createPayRun,
  type Person,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import { savePhoneEntry } from "@quorvex/server/workforce/hoursImport/phoneEntries";
import { Types } from "mongoose";
import { texts as employeeTexts } from "../src/features/employees/texts.ts";
import { texts } from "../src/features/payRunWizard/texts.ts";
import type { Language } from "../src/shared/i18n/dictionary.ts";
import { personOf } from "./accounts.ts";
import { inDatabase } from "./database.ts";
import type { Desktop } from "./desktop.ts";
import type { ClientWindow } from "./window.ts";

let companies = 0;

/** A new company of the demonstration bureau. Its people have the payroll IDs T01, T02 and so on. */
export async function companyWith(
  desktop: Desktop,
  people: (Person["form"] & Pick<Person, "records">)[],
): Promise<Client & { ids: string[] }> {
  companies += 1;
  const { api } = await desktop.session();
  const client = await addCompany(api, {
    companyName: `Aire Bakery ${companies} Ltd`,
    payeReference2: `AB${companies}`,
  });
  const ids: string[] = [];
  for (const [index, { records, ...details }] of people.entries()) {
    const person = personOf(index + 1, {
      nicNumber: `AB8${companies % 10}00${String(index).padStart(2, "0")}A`,
      ...details,
    });
    ids.push(await addEmployee(client, { ...person, records }));
  }
  return { ...client, ids };
}

/** Eva Reed has left during her maternity leave, and HMRC has her final payment. Ben Ash still works there. */
export async function companyWithLeaverOnLeave(
  desktop: Desktop,
): Promise<Client & { ids: string[] }> {
  const leave = { status: true, startDate: "2026-09-07", totalWeeks: 39, manualAwe: 576.92 };
  const statutoryMaternityPay = { ...leave, relevantDate: "2026-09-28" };
  const client = await companyWith(desktop, [
    { firstName: "Ben", lastName: "Ash", fixedSalary: 28_000 },
    {
      firstName: "Eva",
      lastName: "Reed",
      gender: "female",
      fixedSalary: 30_000,
      records: [["statutory-maternity-pay", { statutoryMaternityPay }]],
    },
  ]);
  const leaver = { dateOfLeaving: "2026-09-18", reasonForLeaving: "RES" };
  await client.bureau.call("PUT", `/employees/${client.ids[1]}/mark-leaver`, leaver);
  const payday = "2026-09-30";
  await sendPayRun(client, await createPayRun(client, payday, await workOut(client, payday)));
  return client;
}

export function hourly(firstName: string, lastName: string, hourlyPrice = 14) {
  return { firstName, lastName, salaryType: "hourly", hourlyPrice, hoursTotal: 160 };
}

/** What the employer enters on the phone for HMRC's month of October 2026, by name. */
export function enterOnPhone(
  { system }: Desktop,
  { companyId, ids }: Pick<Client, "companyId"> & { ids: readonly string[] },
  hours: Readonly<Record<string, number>>,
): Promise<void> {
  const period = { freq: "M1", start: "2026-10-06", end: "2026-11-05", arrears: 0 } as const;
  const target = { companyId: new Types.ObjectId(companyId), uploadedBy: new Types.ObjectId() };
  return inDatabase(system, async () => {
    for (const [index, [name, entered]] of Object.entries(hours).entries()) {
      const entry = { employeeId: new Types.ObjectId(ids[index]), name, centi: entered * 100 };
      await savePhoneEntry({ ...target, period }, entry);
    }
  });
}

export function uploadCsv(app: ClientWindow, lines: string[], input = 0): Promise<void> {
  const file = {
    name: "hours.csv",
    mimeType: "text/csv",
    buffer: Buffer.from(`${lines.join("\n")}\n`),
  };
  return app.page.locator("input[type=file]").nth(input).setInputFiles(file);
}

/** From the review to the window that says that the FPS was handed over. */
export async function sendReviewedRun(app: ClientWindow): Promise<void> {
  await app.button("Send to HMRC").click();
  await app.button("Save and send").click();
  await app.page.getByRole("heading", { name: "The pay run is on its way to HMRC" }).waitFor();
}

/** The cells of an employee's row on step 2 or 3, from the gross pay on. */
export async function figuresOf(app: ClientWindow, name: string): Promise<string[]> {
  const row = app.page
    .getByRole("row")
    .filter({ has: app.page.getByRole("button", { name, exact: true }) });
  return (await row.first().locator("td.text-right").allTextContents()).map((text) => text.trim());
}

/** From the Employees page, through the employee's payslips. */
export async function openQuickRun(
  app: ClientWindow,
  name: string,
  language: Language = "en",
): Promise<void> {
  const t = employeeTexts[language];
  await app.button(t("employees.actions.of", { name })).click();
  await app.page.getByRole("menuitem", { name: t("employees.actions.payrolls") }).click();
  await app.button(texts[language]("createPayrollModal.title")).click();
  await app.button(t("common.next")).waitFor();
}

/** Takes everybody to the review of a new run, and reads the "Pay" lines of one payment, by label. */
export async function reviewPayOf(
  app: ClientWindow,
  companyId: string,
  name: string,
): Promise<Record<string, string | undefined>> {
  await app.goto(`/payroll/${companyId}/new`);
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Next").click();
  await app.button("Send to HMRC").waitFor();
  await app.button(name).click();
  const lines = app.page.getByRole("table").locator("dl").first();
  await lines.waitFor();
  const [labels, amounts] = await Promise.all([
    lines.locator("dt").allTextContents(),
    lines.locator("dd").allTextContents(),
  ]);
  return Object.fromEntries(labels.map((label, index) => [label, amounts[index]]));
}
