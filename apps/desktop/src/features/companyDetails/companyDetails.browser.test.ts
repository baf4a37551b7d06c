import { readFile } from "node:fs/promises";
import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import { addCompany, addEmployee, createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import type { Request } from "playwright-core";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { addFile } from "../../../test/companyFiles.ts";
import { type OpenOptions, setUpDesktop } from "../../../test/desktop.ts";
import { holdRequests } from "../../../test/holdRequests.ts";
import type { ClientWindow } from "../../../test/window.ts";
import { formatMoney } from "../../shared/formats/money.ts";

const desktop = setUpDesktop();

let companies = 0;

async function newClient(details: object = {}) {
  companies += 1;
  const { api } = await desktop.session();
  const names = { companyName: `Client ${companies} Ltd`, payeReference2: `CD${companies}` };
  const client = await addCompany(api, { ...names, ...details });
  const read = async <Data = Record<string, unknown>>(rest = "") =>
    (await api.call<{ data: Data }>("GET", `/companies/${client.companyId}${rest}`)).data;
  const open = (options?: OpenOptions) =>
    desktop.open(`/company-details/${client.companyId}`, options);
  return { ...client, read, open };
}

const tile = (app: ClientWindow, label: string) => app.button(new RegExp(`^Edit ${label}:`, "u"));
const openTab = (app: ClientWindow, name: string) => app.page.getByRole("tab", { name }).click();

async function edit(app: ClientWindow, label: string, text: string, key = "Enter") {
  await tile(app, label).click();
  await app.field(label).fill(text);
  await app.field(label).press(key);
}

function recordWrites(app: ClientWindow): unknown[] {
  const bodies: unknown[] = [];
  app.page.on("request", (request) => {
    if (request.method() === "PUT") bodies.push(request.postDataJSON());
  });
  return bodies;
}

test("a field is saved once by Enter or by leaving it, and not at all by Escape", async () => {
  const client = await newClient();
  const app = await client.open();
  const writes = recordWrites(app);

  await edit(app, "City", "York", "Escape");
  await edit(app, "Date established", "soon");
  await app.page.getByText("Enter a real date").waitFor();
  await app.field("Date established").fill("05/03/2012");
  const release = await holdRequests(
    app.page,
    `**/companies/${client.companyId}`,
    (request) => request.postData()?.includes("establishmentDate") === true,
  );
  await app.field("Date established").press("Enter");
  await tile(app, "PAYE reference").click();
  release();
  // The end of the save doesn't take the focus from the next field, which would close it.
  await tile(app, "Date established").waitFor();
  await app.settle();
  await app.field("PAYE reference").fill("456/A246");
  await app.field("PAYE reference").press("Tab");
  await tile(app, "Website").click();
  expect(await app.field("Website").inputValue()).toBe("");
  await app.field("Website").fill("client.example");
  await app.field("Website").press("Enter");

  await tile(app, "Website").getByText("https://client.example").waitFor();
  await app.settle();
  expect(writes).toEqual([
    { establishmentDate: "2012-03-05" },
    { payeReference1: "456", payeReference2: "A246" },
    { companyWebsites: "client.example" },
  ]);
  expect(await client.read()).toMatchObject({ companyCity: "Leeds", payeReference2: "A246" });
  expect(await tile(app, "Date established").textContent()).toContain("05/03/2012");
});

test("a refused text stays at its field until it is changed, and other fields are saved beside it", async () => {
  const client = await newClient();
  const app = await client.open({ allow: [/400 PUT/u] });
  const release = await holdRequests(
    app.page,
    `**/companies/${client.companyId}`,
    (request) => request.postData()?.includes("payeReference1") === true,
  );

  await edit(app, "PAYE reference", "12/X");
  await edit(app, "City", "York");
  await app.toast("Saved");
  release();
  await app.page.getByText(/office number/iu).waitFor();
  expect(await tile(app, "City").textContent()).toContain("York");
  await openTab(app, "Pay history");
  await openTab(app, "Overview");
  expect(await app.field("PAYE reference").inputValue()).toBe("12/X");
  await app.page.getByRole("link", { name: "Dashboard" }).click();
  await app.button("Keep editing").click();
  await app.field("PAYE reference").fill("123/X77");
  await app.field("PAYE reference").press("Enter");
  await tile(app, "PAYE reference").getByText("123/X77").waitFor();
});

test("a company is deactivated and reactivated", async () => {
  const client = await newClient();
  const app = await client.open();
  await app.button("Deactivate").click();
  await app.page.getByRole("dialog").waitFor();
  await app.button("Deactivate").click();
  await app.toast("Company deactivated");
  expect(await client.read()).toMatchObject({ status: "inactive" });

  await app.page.reload();
  await app.page.getByText("This company is deactivated.").waitFor();
  await app.settle();
  expect(await app.button(/^Edit /u).count()).toBe(0);
  await openTab(app, "Pay history");
  await app.page.getByText("Nobody has been paid yet").waitFor();
  await openTab(app, "HMRC payments");
  await app.page.getByText("Nothing is due yet").waitFor();
  await openTab(app, "Overview");
  await app.button("Reactivate").click();
  await app.page.getByRole("dialog").waitFor();
  await app.button("Reactivate").click();
  await app.toast("Company reactivated");
  await tile(app, "City").waitFor();
  expect(await client.read()).toMatchObject({ status: "active" });
  await app.page.getByRole("listitem").getByText("Company status changed").first().waitFor();
});

test("after an accepted run the page shows the payment and what is due to HMRC", async () => {
  const client = await newClient();
  await addEmployee(client, personOf(1, { firstName: "Ivor", lastName: "Penn" }));
  const app = await client.open();
  await openTab(app, "HMRC payments");
  await app.page.getByText("Nothing is due yet").waitFor();

  // "Quarterly" waits for the next quarter only if a payment for a payday here has been due.
  for (const payday of ["2026-09-30", "2026-10-28"]) {
    const runId = await createPayRun(client, payday, await workOut(client, payday));
    expect(await sendPayRun(client, runId)).toBe("accepted");
  }
  await openTab(app, "Pay history");
  await app.page.getByRole("row", { name: /Ivor Penn 28\/10\/2026 Monthly £2,500\.00/u }).waitFor();

  await openTab(app, "HMRC payments");
  const { months } = await client.read<HmrcLiability>("/hmrc-payments");
  const due = months.find(({ month }) => month === 7);
  expect(due?.amount).toBeGreaterThan(0);
  const row = app.page.getByRole("row", { name: /^Month 7/u });
  // The 22nd is a Sunday.
  expect(await row.textContent()).toContain(
    `20/11/2026123PA000123452707${formatMoney(due?.amount)}`,
  );
  await app.button("Breakdown of month 7").click();
  await app.page.getByText("Employer NI").waitFor();
  const lines = await app.page.getByRole("table").getByRole("definition").allTextContents();
  const sum = lines.reduce((total, text) => total + Number(text.replaceAll(/[£,]/gu, "")), 0);
  expect(sum).toBeCloseTo(due?.amount ?? 0);

  // A choice isn't lost while another is being saved, nor by an answer that is older.
  const choose = (name: string) => app.page.getByRole("radio", { name }).click();
  const isRead = (request: Request) => request.method() === "GET";
  const answerReads = await holdRequests(app.page, "**/hmrc-payments*", isRead);
  await choose("Quarterly");
  await app.toast("Saved");
  await app.page
    .getByText(/^Only if you pay HMRC under £1,500 .* pay this one monthly\.$/u)
    .waitFor();
  const answerWrites = await holdRequests(app.page, "**/eps/**");
  await choose("Monthly");
  const older = app.page.waitForResponse(/\/hmrc-payments/u);
  answerReads();
  await older;
  expect(await app.page.getByRole("radio", { name: "Monthly" }).isChecked()).toBe(true);
  await choose("Quarterly");
  answerWrites();
  await app.settle();
  // The present quarter is paid in the old way.
  await row.getByText("20/11/2026").waitFor();
  expect(await client.read("/hmrc-payments")).toMatchObject({ frequency: "quarterly" });

  // The EPS settings have the same choice.
  await app.goto(`/eps/${client.companyId}`);
  await app.page.getByRole("tab", { name: "Settings" }).click();
  await app.page.getByRole("combobox", { name: "HMRC is paid" }).getByText("Quarterly").waitFor();
  await app.choose("HMRC is paid", "Monthly");
  await app.button("Save settings").click();
  await app.toast("Settings saved");
  expect(await client.read("/hmrc-payments")).toMatchObject({ frequency: "monthly" });

  // A quarter that is paid monthly goes on so, and the screen says it.
  const { api } = await desktop.session();
  await api.call("PUT", `/companies/${client.companyId}/hmrc-payment-frequency`, {
    frequency: "monthly",
  });
  await app.goto(`/company-details/${client.companyId}`);
  await openTab(app, "HMRC payments");
  const waits = app.page.getByText(/“Quarterly” holds from the next quarter/u);
  await app.page.getByRole("radio", { name: "Quarterly" }).click();
  await waits.waitFor();
  await row.getByText("20/11/2026").waitFor();
  await app.page.getByRole("radio", { name: "Monthly" }).click();
  await waits.waitFor({ state: "detached" });
});

test("a rejected run's payment is marked in the pay history, and its payslip isn't offered", async () => {
  const client = await newClient();
  const employeeId = await addEmployee(
    client,
    personOf(2, { firstName: "Rhea", lastName: "Holt" }),
  );
  const runId = await createPayRun(client, "2026-10-28", await workOut(client, "2026-10-28"));
  desktop.system.hmrc.next({ errors: [{ number: "7829", text: "The address is incomplete" }] });
  expect(await sendPayRun(client, runId)).toBe("rejected");
  const app = await client.open();
  await openTab(app, "Pay history");
  await app.page.getByRole("row", { name: /Rhea Holt.*Rejected/u }).waitFor();

  await app.goto(`/employee/${employeeId}`);
  await openTab(app, "Payslips");
  await app.page
    .getByRole("row", { name: /Rejected/u })
    .getByText("28/10/2026")
    .click();
  await app.settle();
  expect(await app.page.getByRole("dialog").count()).toBe(0);
  expect(await app.button(/^Payslip /u).count()).toBe(0);
});

test("a failed load of the activity or the pay history says so, and can be retried", async () => {
  const { companyId } = await desktop.demo();
  const app = await desktop.open("/modules", { allow: [/ERR_FAILED GET/u] });
  await app.page.route(/\/(?:logs|payroll)\/company\//u, (route) => route.abort());
  await app.goto(`/company-details/${companyId}`);
  await app.button("Try again").waitFor();
  await openTab(app, "Pay history");
  await app.page.getByRole("heading", { name: "Pay history" }).waitFor();
  await app.button("Try again").waitFor();
  expect(await app.page.getByText("Nobody has been paid yet").count()).toBe(0);
  await app.page.unrouteAll();
  await app.button("Try again").click();
  await app.page
    .getByRole("row", { name: /Amara Okafor/u })
    .first()
    .waitFor();
});

test("a document is downloaded under its name", async () => {
  const client = await newClient();
  await addFile(client, "Terms.txt");
  const app = await client.open();
  const started = app.page.waitForEvent("download");
  await app.button("Download Terms.txt").click();
  const download = await started;
  expect(download.suggestedFilename()).toBe("Terms.txt");
  expect(await readFile(await download.path(), "utf8")).toBe("Terms.txt");
});

test("the owner switches the employer app on and invites a person for two companies", async () => {
  const email = "ruth@client.example";
  const client = await newClient({ companyEmail: email });
  const sister = await newClient({ companyName: "Sister Ltd", companyEmail: email });
  await newClient({ companyName: "Switched Off Ltd", companyEmail: email });
  const sisterAccess = `/mobile-access/companies/${sister.companyId}`;
  await sister.bureau.call("PUT", `${sisterAccess}/settings`, { employerApp: true });
  const app = await client.open({ allow: [/ERR_FAILED PUT/u] });
  await openTab(app, "Phone app");
  const switchOf = (name: string, checked: boolean) =>
    app.page.getByRole("switch", { name, checked });
  expect(await app.button("Invite an owner").isDisabled()).toBe(true);

  await app.page.route("**/settings", (route) => route.abort(), { times: 1 });
  await switchOf("Chat", true).click();
  await app.toast("No answer, so this may have worked");
  await switchOf("Chat", true).waitFor();

  await switchOf("Employer app", false).click();
  await app.settle();
  await app.button("Invite an owner").click();
  await app.enter({ "Owner's email address": "ruth@client" });
  expect(await app.button("Send invitation").isDisabled()).toBe(true);
  await app.enter({ "Owner's email address": ` ${email} ` });
  await app.button("Send invitation").click();
  expect(await app.page.getByRole("checkbox", { name: "Switched Off" }).isDisabled()).toBe(true);
  await app.page.getByRole("checkbox", { name: "Sister Ltd" }).click();
  await app.button("Send invitation").click();
  await app.toast("Invitation sent");
  await app.page.getByText("Invited", { exact: true }).waitFor();
  await desktop.system.mail.next(email);
  expect(await sister.bureau.call("GET", sisterAccess)).toMatchObject({
    data: { contacts: [{ status: "invited", role: "owner" }] },
  });
});

test("a failed lookup of related companies still invites for this one", async () => {
  const email = "owen@client.example";
  const client = await newClient({ companyEmail: email });
  const sister = await newClient({ companyEmail: email });
  const accessOf = ({ companyId }: typeof client) => `/mobile-access/companies/${companyId}`;
  await client.bureau.call("PUT", `${accessOf(client)}/settings`, { employerApp: true });
  await client.bureau.call("PUT", `${accessOf(sister)}/settings`, { employerApp: true });
  const app = await client.open({ allow: [/ERR_FAILED GET/u] });
  await app.page.route(/\/contacts\/related/u, (route) => route.abort());
  await openTab(app, "Phone app");
  await app.button("Invite an owner").click();
  await app.enter({ "Owner's email address": email });
  await app.button("Send invitation").click();
  await app.page.getByText("Invited", { exact: true }).waitFor();
  expect(await client.bureau.call("GET", accessOf(sister))).toMatchObject({
    data: { contacts: [] },
  });
});

test("a team member edits a field and reads HMRC's figures, but can't change the phone app", async () => {
  const { companyId } = await desktop.demo();
  const app = await desktop.open(`/company-details/${companyId}`, { as: "member" });
  await edit(app, "Phone", "0113 555 0100");
  await app.toast("Saved");
  await openTab(app, "HMRC payments");
  await app.button("Breakdown of month 1").waitFor();
  await openTab(app, "Phone app");
  await app.page.getByText("Only the account owner can change these settings").waitFor();
  expect(await app.page.getByRole("switch", { disabled: true }).count()).toBe(4);
  expect(await app.button("Invite an owner").count()).toBe(0);
});

test("an employer completes the company that registration left empty", async () => {
  const { api } = await desktop.session("employer");
  const { data } = await api.call<{ data: { _id: string }[] }>("GET", "/companies");
  const app = await desktop.open(`/company-details/${data[0]?._id}`, {
    as: "employer",
    allow: [/400 PUT/u],
  });
  expect(await app.page.getByText("unknown").count()).toBe(0);
  const hint = app.page.getByText("Choose the company type first.");
  await hint.waitFor();
  await edit(app, "Accounts Office reference", "123PA00012345");
  await app.page.getByText("Choose the company type.", { exact: true }).waitFor();
  await tile(app, "Company type").click();
  await app.page
    .getByRole("combobox", { name: "Company type" })
    .selectOption({ label: "Limited company" });
  await app.page.keyboard.press("Tab");
  await app.toast("Saved");
  await hint.waitFor({ state: "detached" });
  await tile(app, "Accounts Office reference").getByText("123PA00012345").waitFor();
  await edit(app, "PAYE reference", "123/HB100");
  await app.toast("Saved");
  await openTab(app, "Phone app");
  await app.page.getByRole("switch", { name: "Employee app" }).click();
  await app.settle();
  await app.page.getByRole("switch", { name: "Employee app", checked: true }).waitFor();
  expect(await app.page.getByRole("switch", { name: "Chat" }).count()).toBe(0);
});
