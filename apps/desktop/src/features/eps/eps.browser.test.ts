import { addCompany } from "@quorvex/demo";
import { makeEmployee, makePayRun } from "@quorvex/server/test/payRuns";
import { Types } from "mongoose";
import { expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { withClosedMonth } from "./eps.tour.ts";

const desktop = setUpDesktop();

test("an EPS for a closed month leads to the open one, with its choices", async () => {
  const { companyId } = (await withClosedMonth(desktop, "Ribble Roofing Ltd")).params;
  const app = await desktop.open(`/eps/${companyId}`);
  await app.page.getByText("The last day was 19/09/2026.").waitFor();
  await app.button("Use month 7").click();
  await app.page.getByRole("dialog").getByRole("button", { name: "Use month 7" }).click();
  await app.page.getByText("SMP recovered").waitFor();
  await app.choose("Tax month", /^Month 5/u);
  await app.button("Use month 7").click();
  await app.button("Create EPS").click();
  await app.toast("The EPS is ready to send");
  const { api } = await desktop.session();
  const { data } = await api.call<{ data: object[] }>("GET", `/eps/company/${companyId}`);
  expect(data).toMatchObject([
    { taxMonth: 7, content: { empAllce: "yes", recoverable: { recovered: { smp: 1104 } } } },
  ]);
});

test("the relief is ticked beforehand after a year with low contributions, and saved as it stands", async () => {
  const { api } = await desktop.session();
  const names = { companyName: "Dales Design Ltd", payeReference2: "DD1" };
  const { companyId } = await addCompany(api, names);
  const company = { _id: new Types.ObjectId(companyId) };
  await inDatabase(desktop.system, async () => {
    const payrolls = [{ employee: await makeEmployee(company) }];
    await makePayRun(company, { payDate: "2025-04-30", payrolls });
  });
  const app = await desktop.open(`/eps/${companyId}`);
  await app.page.getByRole("tab", { name: "Settings" }).click();
  const relief = (year: string, checked: boolean) =>
    app.page.getByRole("checkbox", { name: `Relief applies in ${year}`, checked }).waitFor();
  await relief("2026/27", true);
  // Nothing was typed, so nothing is asked.
  await app.choose("Tax year", "2025/26");
  await relief("2025/26", false);
  await app.choose("Tax year", "2026/27");
  await relief("2026/27", true);
  await app.button("Save settings").click();
  await app.toast("Settings saved");
  const { data } = await api.call<{ data: object }>("GET", `/eps/company/${companyId}/settings`);
  expect(data).toMatchObject({ rtiSettings: { serByYear: { 2026: { eligible: true } } } });
});

test("an EPS with a bank account is rejected, checked again and accepted", async () => {
  const app = await desktop.open(`/eps/${(await desktop.demo()).companyId}`);
  await app.page.getByRole("tab", { name: "Settings" }).click();
  await app.enter({ "Account holder": "Pennine Joinery", "Account number": "12345678" });
  await app.button("Save settings").click();
  await app.toast("Enter the account holder, account number and sort code");
  await app.page.getByRole("tab", { name: "Summaries" }).click();
  await app.button("Create EPS").click();
  await app.toast("Save these settings first");
  await app.enter({ "Sort code": "12-34-56", SMP: "100" });
  await app.choose("Tax year", "2025/26");
  await app.button("Keep editing").click();
  await app.enter({ SMP: "" });
  await app.button("Save settings").click();
  await app.toast("Settings saved");

  await app.page.getByRole("tab", { name: "Summaries" }).click();
  await app.choose("Employment Allowance", "Claim it");
  await app.page.getByRole("checkbox", { name: /bank account for repayments/u }).check();
  await app.page.getByText("Pennine Joinery · 123456 · 12345678").waitFor();
  await app.button("Create EPS").click();
  await app.toast("The EPS is ready to send");

  async function send() {
    await app.button("Send to HMRC").click();
    await app.page.getByRole("dialog").getByRole("button", { name: "Send to HMRC" }).click();
  }
  desktop.system.hmrc.next({ errors: [{ number: "1046", text: "Authentication failure" }] });
  await send();
  await app.page.getByText("HMRC says: [1046] Authentication failure").waitFor();
  await app.button("Check again").click();
  await send();
  await app.page.getByText("Accepted", { exact: true }).waitFor();
  expect(desktop.system.hmrc.received().at(-1)?.xml).toMatch(
    /<EmpAllceInd>yes<.*<SortCode>123456</su,
  );
});
