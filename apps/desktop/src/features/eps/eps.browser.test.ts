import { addCompany, createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import { Companies } from "@quorvex/server/records/workforce/companies";
import { makeEps } from "@quorvex/server/test/epss";
import { makeEmployee, makePayRun } from "@quorvex/server/test/payRuns";
import { Types } from "mongoose";
import { expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop, SMALLEST_WINDOW } from "../../../test/desktop.ts";
import { companyWith, figuresOf, sendReviewedRun } from "../../../test/payRun.ts";
import { withClosedMonth } from "./eps.tour.ts";

const desktop = setUpDesktop({ settings: { JWT_EXPIRES_IN: "365d" } });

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

test("the last CIS total stands beside the field, so that nobody types a month's", async () => {
  const { api } = await desktop.session();
  const names = { companyName: "Nidd Groundworks Ltd", payeReference2: "NG1" };
  const { companyId } = await addCompany(api, names);
  // As after the sign-up, which doesn't ask for it.
  const withoutType = { $unset: { companyType: 1 } } as const;
  await inDatabase(desktop.system, () => Companies.updateOne({ _id: companyId }, withoutType));
  const app = await desktop.open(`/eps/${companyId}`);
  await app.page.getByRole("link", { name: "Choose the company type" }).click();
  await app.button(/^Edit Company type:/u).click();
  const type = app.page.getByRole("main").getByRole("combobox", { name: "Company type" });
  await type.selectOption({ label: "Limited company" });
  await type.press("Enter");
  await app.button("Edit Company type: Limited company").waitFor();
  await app.page.goBack();
  const hint = app.page.getByText("The tax year's total, not a month's.");
  const says = (amount: string) =>
    expect.poll(() => hint.textContent()).toContain(`Last reported here: ${amount}. Leave empty`);
  await says("£0.00");
  await inDatabase(desktop.system, () =>
    makeEps({ _id: new Types.ObjectId(companyId) }, { content: { cisSuffered: 4200 } }),
  );
  await app.enter({ "CIS deductions suffered": "600" });
  await says("£4,200.00");
});

test("an EPS with a bank account is rejected, checked again and accepted", async () => {
  const { companyId } = await desktop.demo();
  const app = await desktop.open(`/eps/${companyId}`, { viewport: SMALLEST_WINDOW });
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
  // The page goes up to the new EPS, which isn't sent yet.
  const sendTop = async () => (await app.button("Send to HMRC").boundingBox())?.y;
  await expect.poll(sendTop).toBeGreaterThan(0);

  async function send() {
    await app.button("Send to HMRC").click();
    await app.page.getByRole("dialog").getByRole("button", { name: "Send to HMRC" }).click();
  }
  const failure = { number: "1000", type: "fatal", text: "System failure" };
  const refused = { number: "1046", type: "fatal", text: "Authentication failure" };
  desktop.system.hmrc.next({ errors: [failure] });
  await send();
  await app.page.getByText("HMRC says: [1000] System failure").waitFor();
  await app.page.getByText(/^Check this EPS again and send it/u).waitFor();
  await app.button("Check again").click();
  desktop.system.hmrc.next({ errors: [refused] });
  await send();
  await app.page.getByText("HMRC says: [1046] Authentication failure").waitFor();
  await app.page.getByText(/^HMRC refused the sign-in for this PAYE reference/u).waitFor();
  await app.button("Check again").click();
  await send();
  await app.page.getByText("Accepted", { exact: true }).waitFor();
  expect(desktop.system.hmrc.received().at(-1)?.xml).toMatch(
    /<EmpAllceInd>yes<.*<SortCode>123456</su,
  );
});

const DIRECTOR = { jobTitle: "Director", director: { code: "AL", appointedOn: "2020-01-06" } };

/** £2,500 are below the year's threshold, so April's NI of a director has to come back. */
async function withDirectorPaidInApril(...others: { firstName: string; lastName: string }[]) {
  const dan = { firstName: "Dan", lastName: "Reed", ...DIRECTOR };
  const client = await companyWith(desktop, [dan, ...others]);
  const payments = await workOut(client, "2026-04-30", () => ({ lateReason: "G" }));
  await sendPayRun(client, await createPayRun(client, "2026-04-30", payments));
  return client;
}

test("the year's final pay run names the directors whom it leaves out, and adds them with £0.00", async () => {
  const others = [
    { firstName: "Ann", lastName: "Ash" },
    { firstName: "Eve", lastName: "Low", ...DIRECTOR },
  ];
  const { companyId } = await withDirectorPaidInApril(...others);
  const app = await desktop.open(`/payroll/${companyId}/new`, { today: "2027-03-26" });
  await app.field("Ann Ash").check();
  await app.button("Next").click();
  await app.choose("Final submission", "Final submission of the tax year");
  await app.button("Next").click();
  await app.page.getByText(/^Eve Low, Dan Reed: This is the final submission/u).waitFor();
  await app.button("Add 2 people").click();
  for (const name of ["Dan Reed", "Eve Low"])
    await expect
      .poll(async () => (await figuresOf(app, name)).slice(0, 3))
      .toEqual(["£0.00", expect.any(String), "-£116.16"]);
});

test("a director whose year only a payment of £0.00 settles is named before the EPS, and after leaving", async () => {
  const client = await withDirectorPaidInApril();
  const eps = await desktop.open(`/eps/${client.companyId}`, { today: "2027-03-08" });
  await eps.choose("Nobody was paid from", /^Month 12/u);
  const advice = eps.page.getByText(/^For Dan Reed, first make a pay run of £0\.00, dated 05/u);
  await advice.waitFor();
  await eps.choose("Nobody was paid from", "Nothing to report");
  await advice.waitFor({ state: "hidden" });
  await eps.choose("Tax month", /^Month 12/u);
  await eps.page.getByRole("checkbox", { name: /final submission of the tax year/u }).check();
  await advice.waitFor();
  await eps.page.close();

  // In October, he may still be paid.
  const app = await desktop.open(`/eps/${client.companyId}`);
  await app.choose("Nobody was paid from", /^Month 12/u);
  await app.page.getByText(/^The months without payment must be in order, must have/u).waitFor();
  await app.settle();
  expect(await app.page.getByText(/first make a pay run/u).count()).toBe(0);

  const [id = ""] = client.ids;
  const leaver = { dateOfLeaving: "2026-05-05", reasonForLeaving: "RES" };
  await client.bureau.call("PUT", `/employees/${id}/mark-leaver`, leaver);
  await app.goto(`/employee/${id}`);
  const banner = app.page.getByRole("alert").or(app.page.getByRole("status"));
  await expect
    .poll(() => banner.filter({ hasText: "the leaving" }).allTextContents())
    .toEqual([expect.stringMatching(/a payment after leaving of £0\.00, dated 05\/04\/2027/u)]);

  await app.button("Create leaver FPS").click();
  await app.button("Open Payroll").click();
  await app.button("Send to HMRC").click();
  await app.button("Save and send").click();
  await app.toast("HMRC accepted the submission.");
  await app.goto(`/payroll/${client.companyId}/new`);
  await app.field("Dan Reed").check();
  await app.button("Next").click();
  await app.button("Next").click();
  await sendReviewedRun(app);
  // April's NI comes back. No salary is paid with it.
  const sent = () => desktop.system.hmrc.received().at(-1)?.xml;
  await expect.poll(sent).toContain("<PmtAfterLeaving>yes<");
  expect(sent()).toContain("<TaxablePay>0.00<");
  expect(sent()).toContain("<EmpeeContribnsInPd>-116.16<");
});

test("an EPS ends the PAYE scheme, and a late pay run goes to HMRC as it opens", async () => {
  const client = await companyWith(desktop, [{ firstName: "Ida", lastName: "Holt" }]);
  const { bureau, companyId, ids } = client;
  const leaver = { dateOfLeaving: "2026-09-25", reasonForLeaving: "RES" };
  await bureau.call("PUT", `/employees/${ids[0]}/mark-leaver`, leaver);
  const payday = "2026-09-28";
  await sendPayRun(client, await createPayRun(client, payday, await workOut(client, payday)));

  const app = await desktop.open(`/eps/${companyId}`);
  await app.page.getByRole("checkbox", { name: "The PAYE scheme has ceased" }).check();
  await app.enter({ "Date the scheme ceased": "25/09/2026" });
  await app.button("Create EPS").click();
  await app.button("Send to HMRC").click();
  const question = app.page.getByRole("dialog");
  await question
    .getByText(/PAYE scheme of Aire Bakery \d+ Ltd ceased on 25\/09\/2026\. Only HMRC can/u)
    .waitFor();
  await question.getByRole("button", { name: "Send to HMRC" }).click();
  await app.page.getByText("Accepted", { exact: true }).waitFor();
  const recorded = async () =>
    (await bureau.call<{ data: object }>("GET", `/companies/${companyId}`)).data;
  await expect
    .poll(recorded)
    .toMatchObject({ schemeCeased: { status: true, date: "2026-09-25" }, isEndReported: true });

  await app.goto(`/payroll/${companyId}/new`);
  await app.page.getByRole("checkbox", { name: /Ida Holt/u }).check();
  await app.button("Next").click();
  await app.enter({ "Salary, Ida Holt": "0", "Bonus, Ida Holt": "300" });
  await app.page.getByText("Not a final submission").waitFor();
  await app.button("Next").click();
  await sendReviewedRun(app);
  await expect.poll(() => desktop.system.hmrc.received().at(-1)?.xml).toContain("<PmtDate>2026-10");
});
