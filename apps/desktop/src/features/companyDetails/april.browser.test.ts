/** In April, last year's last payment and EPS are still due. */
import {
  addCompany,
  addEmployee,
  createPayRun,
  LOGIN,
  openBureau,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { sendReviewedRun } from "../../../test/payRun.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop({ data: "empty", today: "2026-04-15" });

const openNotice = async (app: ClientWindow, name: string) => {
  await app.button(/^Notifications/u).click();
  await app.page.getByRole("dialog").getByRole("button", { name }).click();
};

let opened: ReturnType<typeof openBureau> | undefined;
const bureauOf = () =>
  (opened ??= openBureau(desktop.system.apiUrl, desktop.system.mailUrl, LOGIN));

const showsYear = (app: ClientWindow, year: string) =>
  app.page.getByRole("combobox", { name: "Tax year" }).getByText(year).waitFor();

test("pages and notices lead to the year that is due next, unless the client began in April", async () => {
  const bureau = await bureauOf();
  const client = await addCompany(bureau);
  await addEmployee(client, personOf(1, { firstName: "Ivor", lastName: "Penn" }));
  const payday = "2026-03-31";
  const employees = await workOut(client, payday, () => ({ lateReason: "G" }));
  expect(await sendPayRun(client, await createPayRun(client, payday, employees))).toBe("accepted");
  const newcomer = await addCompany(bureau, { companyName: "New Ltd", payeReference2: "N1" });

  const app = await desktop.open(`/company-details/${client.companyId}`);
  await openNotice(app, "PAYE payment due");
  await app.page.getByRole("row", { name: /^Month 12.*22\/04\/2026/u }).waitFor();
  await app.page.getByText("Most small employers can claim").waitFor();
  await app.choose("Tax year", "2026/27");
  await app.page.getByText("Nothing is due yet").waitFor();
  await openNotice(app, "PAYE payment due");
  await app.page.getByRole("row", { name: /^Month 12/u }).waitFor();

  await app.page.getByRole("link", { name: "Claim it" }).click();
  await app.page.getByRole("checkbox", { name: /final submission of the tax year/u }).waitFor();
  await showsYear(app, "2025/26");
  // Typed figures are asked about, and don't go to the other year.
  await app.enter({ "CIS deductions suffered": "5250" });
  await openNotice(app, "Confirm the settings for 2026/27");
  await app.button("Keep editing").click();
  await showsYear(app, "2025/26");
  await openNotice(app, "Confirm the settings for 2026/27");
  await app.button("Close without saving").click();
  await showsYear(app, "2026/27");
  expect(await app.field("CIS deductions suffered").inputValue()).toBe("");
  await openNotice(app, "Final submission due for 2025/26");
  await showsYear(app, "2025/26");

  await app.goto(`/eps/${newcomer.companyId}`);
  await showsYear(app, "2026/27");
  await app.goto(`/company-details/${newcomer.companyId}?tab=hmrc`);
  await app.page.getByText("Nothing is due yet").waitFor();
  await showsYear(app, "2026/27");
});

test("the credit that is left after the tax year stands beside the last amount", async () => {
  const company = { companyName: "Refund Ltd", payeReference2: "R1" };
  const client = await addCompany(await bureauOf(), company);
  const p45 = { leavingDate: "2026-01-30", taxCode: "1257L", payToDate: 20_000, taxToDate: 4_000 };
  const starter = { source: "p45", p45 } as const;
  const name = { firstName: "Ruth", lastName: "Lane" };
  await addEmployee(client, personOf(3, { ...name, dateStarted: "2026-02-02", starter }));
  // Nobody was paid in the last month.
  const run = await createPayRun(client, "2026-02-27", await workOut(client, "2026-02-27"));
  expect(await sendPayRun(client, run)).toBe("accepted");
  const app = await desktop.open(`/company-details/${client.companyId}?tab=hmrc`);
  const month = app.page.getByRole("row", { name: /^Month 11/u });
  await month.getByText(/^HMRC pays back the year's remaining credit of £1,/u).waitFor();
});

test("last year's pension contributions and a late pay run of March are found at once", async () => {
  const company = { companyName: "Late Ltd", payeReference2: "L1" };
  const client = await addCompany(await bureauOf(), company);
  const employeeId = await addEmployee(
    client,
    personOf(2, { firstName: "Nell", lastName: "Frost", workplacePension: "opt-in" }),
  );
  const app = await desktop.open(`/pension-contributions/${client.companyId}`);
  const openPensionTab = async () => {
    await app.goto(`/employee/${employeeId}`);
    await app.page.getByRole("tab", { name: "Pension" }).click();
  };
  await app.page.getByText("Nothing to pay for 2026/27").waitFor();
  await openPensionTab();
  await showsYear(app, "2026-2027");
  await app.page.getByText("No contributions yet").waitFor();

  await app.goto(`/payroll/${client.companyId}/new`);
  await app.enter({ "Payment date": "2026-03-31" });
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Next").click();
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  await expect.poll(app.path).toBe(`/payroll/${client.companyId}`);
  await app.page.getByRole("row", { name: /31\/03\/2026/u }).waitFor();
  await showsYear(app, "2025/26");

  await app.goto(`/pension-contributions/${client.companyId}`);
  await app.page.getByRole("row", { name: /Nell Frost/u }).waitFor();
  await showsYear(app, "2025/26");
  await openPensionTab();
  await showsYear(app, "2025-2026");
  await app.page.getByRole("row", { name: /31\/03\/2026/u }).waitFor();
});
