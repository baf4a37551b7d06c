import { addCompany, addEmployee, createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import { announce } from "@quorvex/server/test/announce";
import { employeeFields } from "@quorvex/server/test/reportableRuns";
import { addNewsAndPoll } from "@quorvex/server/test/platformContent";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();

test("a vote is counted, and a news item opens", async () => {
  await inDatabase(desktop.system, addNewsAndPoll);
  const app = await desktop.open("/");
  await app.page.getByRole("radio").first().check();
  await app.button("Vote").click();
  await app.page.getByText("100% (1)").waitFor();
  expect(await app.button("Change vote").isDisabled()).toBe(true);
  await app
    .button(/^Read more/u)
    .first()
    .click();
  await app.page.getByRole("dialog").locator("p").first().waitFor();
});

test("an employer's dashboard leads to the staff of their own company until there are any", async () => {
  const { api } = await desktop.session("employer");
  const { data } = await api.call<{ data: { _id: string }[] }>("GET", "/companies");
  await api.call("PUT", `/companies/${data[0]?._id}`, { companyPhone: "0113 496 0000" });
  const app = await desktop.open("/", { as: "employer" });
  await app.page.getByText("Your company is ready. Add your employees.").waitFor();
  await app.settle();
  await app.button("Add employees").click();
  await expect.poll(app.path).toMatch(/^\/employees\/[\da-f]{24}$/u);
  await app.page.getByText("Harbour Bakery Ltd").first().waitFor();

  // A company whose staff have all left isn't new.
  const leaver = { ...employeeFields(1), companyId: data[0]?._id, status: "inactive" };
  await inDatabase(desktop.system, () => Employees.insertMany([leaver]));
  await app.goto("/");
  await app.page.getByText("Every pay run that is due has been made").waitFor();
  expect(await app.page.getByText("Your company is ready").count()).toBe(0);
});

test("the unread notifications are those of the bell, with the announcements", async () => {
  const { page } = await desktop.open("/", { today: "real" });
  const bell = page.getByRole("button", { name: /^Notifications/u });
  const tile = page.getByText("Unread notifications").locator("..");
  const counts = () =>
    Promise.all([bell, tile].map(async (place) => /\d+/u.exec(await place.innerText())?.[0]));
  const [before = 0] = await counts();
  await announce(desktop.system, { title: "Planned maintenance" });
  const after = String(Number(before) + 1);
  await expect.poll(counts).toEqual([after, after]);

  await page.route("**/notifications**", () => {});
  await page.reload();
  await expect.poll(() => tile.innerText()).toMatch(/—$/u);
});

test("the dashboard follows a pay run live", async () => {
  const { api } = await desktop.session();
  const client = await addCompany(api, {
    companyName: "Aire Bakery Ltd",
    payeReference2: "AB7001",
  });
  await addEmployee(
    client,
    personOf(1, { firstName: "Sam", lastName: "Hill", fixedSalary: 36_000 }),
  );
  const { page, connected } = await desktop.open("/");
  await connected();
  const pending = page.getByRole("link", { name: /^Aire Bakery Ltd.*payday not known/u });
  await pending.waitFor();

  const payDay = desktop.system.today();
  await createPayRun(client, payDay, await workOut(client, payDay));
  await page
    .getByRole("region", { name: "Recent activity" })
    .getByText("£3,000.00")
    .first()
    .waitFor();
  await expect.poll(() => pending.count()).toBe(0);
});

test("with every pay run made, a rejected one is still to do", async () => {
  const { api } = await desktop.session("newAgent");
  const { page } = await desktop.open("/", { as: "newAgent" });
  const pending = page.getByRole("region", { name: "Pay runs to do" });
  await pending.getByText("Every pay run that is due has been made").waitFor();

  const client = await addCompany(api, { companyName: "Ure Pottery", payeReference2: "UP7001" });
  await addEmployee(client, personOf(2, { firstName: "Ann", lastName: "Dale" }));
  const payDay = desktop.system.today();
  const runId = await createPayRun(client, payDay, await workOut(client, payDay));
  desktop.system.hmrc.next({ errors: [{ number: "7829", text: "The address is incomplete" }] });
  expect(await sendPayRun(client, runId)).toBe("rejected");
  await pending.getByRole("link", { name: /^Ure Pottery.*Rejected/u }).waitFor();
  expect(await pending.getByText("Every pay run that is due has been made").count()).toBe(0);
});

test("a pay run without HMRC's answer counts as late after its payday", async () => {
  const { api } = await desktop.session();
  const client = await addCompany(api, { companyName: "Swale Dairy", payeReference2: "SD7001" });
  await addEmployee(client, personOf(4, { firstName: "Ian", lastName: "Swale" }));
  const payDay = "2026-10-23";
  const runId = await createPayRun(client, payDay, await workOut(client, payDay));
  const link = async (submissionStatus: "pending" | "submitting") => {
    const sent = { submissionStatus, hmrc: { submittedAt: new Date() } };
    await inDatabase(desktop.system, () => PayrollBatches.updateOne({ _id: runId }, sent));
    const { page } = await desktop.open("/", { today: "2026-10-26" });
    return page.getByRole("link", { name: /^Swale Dairy.*Payday/u }).textContent();
  };
  expect(await link("submitting")).toMatch(/No answer yet.*3 days late$/u);
  expect(await link("pending")).toMatch(/Awaiting HMRC.*23 Oct$/u);
});

test("the card of a missed payday leads to a run on that day, even after a bonus", async () => {
  const { api } = await desktop.session();
  const client = await addCompany(api, { companyName: "Nidd Weavers", payeReference2: "NW7001" });
  await addEmployee(client, personOf(3, { firstName: "Eve", lastName: "Nidd", payrollType: "W1" }));
  await createPayRun(client, "2026-10-16", await workOut(client, "2026-10-16"));
  const bonus = await workOut(client, "2026-10-22", () => ({
    salaryDetails: { salaryType: "fixed", fixedSalary: 0 },
    additionalFields: { bonus: 100 },
  }));
  await createPayRun(client, "2026-10-22", bonus);
  const app = await desktop.open("/", { today: "2026-10-26" });
  const pending = app.page.getByRole("region", { name: "Pay runs to do" });
  const card = pending.getByRole("link", { name: /^Nidd Weavers.*Due/u });
  await card.getByText("Due 23 Oct").waitFor();
  await card.click();
  await app.button("New pay run").click();
  const payday = app.field("Payment date");
  await expect.poll(() => payday.inputValue()).toBe("23/10/2026");

  // The Monday after is in the tax week of the next payday.
  await payday.fill("26/10/2026");
  await payday.press("Tab");
  await app.page.getByText(/^No pay run was made for 23\/10\/2026\./u).waitFor();
  await app.button("Use 23/10/2026").click();
  await expect.poll(() => payday.inputValue()).toBe("23/10/2026");
});
