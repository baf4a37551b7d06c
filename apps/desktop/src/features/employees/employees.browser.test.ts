import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { StaffRequestDetail } from "@quorvex/contracts/serviceRequest";
import {
  addCompany,
  createPayRun,
  DEMO_INSTALL_ID,
  payrollRows,
  PHONE_LOGINS,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import {
  type PhoneServers,
  startPhoneServers,
} from "@quorvex/server/test/wholeSystem/phoneServers";
import { idText } from "@quorvex/rules/rti/fieldText";
import { P60Documents } from "@quorvex/server/records/documents/p60Documents";
import { P45Documents } from "@quorvex/server/records/documents/p45Documents";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { employeeFields } from "@quorvex/server/test/reportableRuns";
import { beforeAll, describe, expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop, SMALLEST_WINDOW } from "../../../test/desktop.ts";
import { companyWith, hourly } from "../../../test/payRun.ts";
import { addTeamClient, requestRemoval } from "../../../test/removalRequest.ts";
import type { ClientWindow } from "../../../test/window.ts";
import { applyContextOf } from "../requests/applyRequest.ts";

const desktop = setUpDesktop();

test("a removal that is decided in the bell shows on the open page at once", async () => {
  const { client, member } = await addTeamClient(desktop);
  await requestRemoval(client, member, 1, "Ivy North");
  const max = await requestRemoval(client, member, 2, "Max Lowe");
  const app = await desktop.open(`/employees/${client.companyId}`);
  const main = app.page.locator("main");
  async function decide(name: string, decision: string) {
    await app.button(/^Notifications/u).click();
    const row = app.page.getByRole("listitem").filter({ hasText: name });
    await row.getByRole("button", { name: decision }).click();
    await row.waitFor({ state: "detached" });
    await app.page.keyboard.press("Escape");
  }

  await main.getByText("2 current employees").waitFor();
  await decide("Ivy North", "Approve");
  await main.getByText("1 current employee").waitFor();

  await app.goto(`/employee/${max}`);
  await main.getByText("Removal requested").waitFor();
  await decide("Max Lowe", "Reject");
  await expect.poll(() => main.getByText("Removal requested").count(), { timeout: 15_000 }).toBe(0);
});

test("the list is as it was after a look at a profile, with each row's menu in sight", async () => {
  const names = Array.from({ length: 30 }, (_, index) => `Ann${String.fromCodePoint(97 + index)}`);
  const people = names.map((firstName) => ({ firstName, lastName: "Reed" }));
  const { companyId } = await companyWith(desktop, people);
  const app = await desktop.open(`/employees/${companyId}`, { viewport: SMALLEST_WINDOW });
  await app.field("Search name, payroll ID or NI number").fill("reed");
  await app.button("Name").click();
  await app.button("Name").click();
  await app.button("Page 2").click();
  const shown = () => app.page.locator("main tbody").allTextContents();
  const before = await shown();
  expect(before).toHaveLength(5);
  const menu = app.button(/^Actions for /u).first();
  const box = await menu.boundingBox();
  expect((box?.x ?? 800) + (box?.width ?? 0)).toBeLessThan(800);

  await app.page.locator("main tbody th").first().click();
  await app.page.locator("main").getByRole("button", { name: "Employees", exact: true }).click();
  await app.settle();
  expect(await shown()).toEqual(before);
});

test("a leaver is counted once, and gets the P45 after the final pay run or the leaver FPS", async () => {
  const client = await companyWith(desktop, [hourly("Sam", "Cole"), hourly("Ben", "Ash")]);
  const pay = async (day: string) =>
    sendPayRun(client, await createPayRun(client, day, await workOut(client, day)));
  await pay("2026-09-30");
  const leaver = { dateOfLeaving: "2026-10-17", reasonForLeaving: "RES" };
  await client.bureau.call("PUT", `/employees/${client.ids[0]}/mark-leaver`, leaver);
  const app = await desktop.open(`/employees/${client.companyId}`, { allow: [/400/u] });
  const groups = app.page.getByRole("radiogroup", { name: "Status" });
  await expect.poll(() => groups.innerText()).toMatch(/All\s*2\s*Active\s*1\s*Leavers\s*1/u);

  async function openMenuItem(name: string, person = "Sam Cole") {
    await app.button(`Actions for ${person}`).click();
    await app.page.getByRole("menuitem", { name }).click();
  }
  await openMenuItem("Download P45");
  await app.toast("the final pay run hasn't been made");

  await client.bureau.call("PUT", `/employees/${client.ids[1]}/mark-leaver`, leaver);
  await app.goto(`/employee/${client.ids[1]}`);
  await app.button("Create leaver FPS").click();
  await app.toast("The leaver FPS was created");
  await app.goto(`/employees/${client.companyId}`);
  const recipient = app.page.getByRole("dialog").getByText("Grace Hill", { exact: true });
  await openMenuItem("Email P45", "Ben Ash");
  await recipient.waitFor();
  await app.button("Cancel").click();

  await pay("2026-10-28");
  await openMenuItem("Email P45");
  await recipient.waitFor();
});

test("a leaver's record can be corrected, and the P45 follows it and HMRC", async () => {
  const client = await companyWith(desktop, [hourly("Sam", "Cole")]);
  const [id = ""] = client.ids;
  const day = "2026-10-28";
  const runOf = async (workingHours: number) =>
    createPayRun(
      client,
      day,
      await workOut(client, day, () => ({
        salaryDetails: { salaryType: "hourly", workingHours, hourlyPrice: 14 },
      })),
    );
  const p45 = () =>
    inDatabase(desktop.system, async () => {
      const { data } = await P45Documents.findOne({ employee: id }).lean().orFail();
      return [data.surname, data.niNumber, data.thisEmployment.totalPay];
    });
  const leaver = { dateOfLeaving: "2026-10-17", reasonForLeaving: "RES" };
  await client.bureau.call("PUT", `/employees/${id}/mark-leaver`, leaver);
  const draft = await runOf(160);
  await client.bureau.call("POST", `/employees/${id}/p45`, { channel: "copyLink" });
  await client.bureau.call("DELETE", `/payroll/company/${client.companyId}/batch/${draft}`);
  const run = await runOf(100);

  const app = await desktop.open(`/employees/${client.companyId}`);
  async function edit() {
    await app.button("Actions for Sam Cole").click();
    await app.page.getByRole("menuitem", { name: "Edit" }).click();
    await app.field("Last name").waitFor();
  }
  await edit();
  await app.button("Accounting").click();
  await app.field("NI number").fill("AB123456C");
  await app.button("Finish").click();
  await app.toast("The employee was saved");
  expect(await p45()).toEqual(["Cole", "AB123456C", 2240]);
  await sendPayRun(client, run);
  expect(desktop.system.hmrc.received().at(-1)?.xml).toContain("<NINO>AB123456C</NINO>");
  await expect.poll(p45).toEqual(["Cole", "AB123456C", 1400]);

  await app.page.reload();
  await edit();
  expect(await app.button("Accounting").count()).toBe(0);
  await app.field("Last name").fill("Coleman");
  await app.field("NI number").fill("AB123457C");
  await app.button("Finish").click();
  await app.toast("The employee was saved");
  expect(await p45()).toEqual(["Coleman", "AB123457C", 1400]);
});

test("a P60 has the arrears once HMRC has accepted their correction", async () => {
  const client = await companyWith(desktop, [{ firstName: "Ann", lastName: "Reed" }]);
  const [id = ""] = client.ids;
  const pay = async (day: Day, entry: Partial<PayRunEntry> = {}) =>
    sendPayRun(client, await createPayRun(client, day, await workOut(client, day, () => entry)));
  const p60Pay = () =>
    inDatabase(desktop.system, async () => {
      const { data } = await P60Documents.findOne({ employee: id }).lean().orFail();
      return data.thisEmployment.pay;
    });
  await pay("2026-03-27");
  await client.bureau.call("POST", `/employees/${id}/p60`, { taxYear: 2025, channel: "copyLink" });
  const given = await p60Pay();
  await pay("2026-10-28", { closedYearArrears: { amount: 400 } });
  await expect.poll(p60Pay, { timeout: 30_000 }).toBe(given + 400);
});

test("somebody entered by mistake as moved from other software can be removed", async () => {
  const { companyId } = await companyWith(desktop, [
    { firstName: "Ivy", lastName: "Stone", starter: { source: "existing" }, payrollId: "M1" },
  ]);
  const app = await desktop.open(`/employees/${companyId}`);
  await app.button("Actions for Ivy Stone").click();
  await app.page.getByRole("menuitem", { name: "Remove employee" }).click();
  await app.page.getByText(/entered as moved from other software/u).waitFor();
  await app.button("Remove").click();
  await app.toast("The employee was removed");
  const row = app.page.getByRole("row", { name: /Ivy Stone/u });
  await expect.poll(() => row.textContent()).toContain("Removed");
});

test("the list holds everybody when the server needs more than one page", async () => {
  const { companyId } = await addCompany((await desktop.session()).api, {
    companyName: "Thousand Ltd",
    payeReference2: "TH1",
  });
  const people = Array.from({ length: 1001 }, (_, index) => ({
    ...employeeFields(index + 1),
    companyId,
  }));
  await inDatabase(desktop.system, () => Employees.insertMany(people));
  const app = await desktop.open(`/employees/${companyId}`);
  expect(await app.page.getByText(/current employees$/u).textContent()).toMatch(/^1,?001 /u);
});

describe("a request from the employer's phone", () => {
  let servers: PhoneServers;
  beforeAll(async () => {
    servers = await startPhoneServers(desktop.system);
    return () => servers.stop();
  }, 300_000);

  async function rowsOf(name: string) {
    const client = { bureau: (await desktop.session()).api, ...(await desktop.demo()) };
    return (await payrollRows(client)).filter(({ firstName }) => firstName === name);
  }

  async function stored(id: string): Promise<StaffRequestDetail> {
    const { api } = await desktop.session();
    type Found = { data: { request: StaffRequestDetail } };
    return (await api.call<Found>("GET", `/requests/${id}`)).data.request;
  }

  /** Sends the request, and opens the employees page to apply it. */
  async function openToApply(request: object) {
    const phone = servers.phone(PHONE_LOGINS.owner);
    phone.installId = DEMO_INSTALL_ID;
    await phone.signIn();
    const { items } = await phone.data<{ items: { linkId: string }[] }>("GET /companies");
    const sent = await phone.data<{ request: { id: string } }>("POST /requests", {
      linkId: items[0]?.linkId,
      ...request,
    });
    const { id } = sent.request;
    const app = await desktop.open(`/employees/${(await desktop.demo()).companyId}`);
    await app.page.evaluate(
      (apply) => history.replaceState({ ...history.state, usr: { apply } }, ""),
      applyContextOf(await stored(id)),
    );
    await app.page.reload();
    return { app, id };
  }

  async function expectApplied(app: ClientWindow, id: string) {
    await app.toast("The request is marked as applied");
    expect((await stored(id)).status).toBe("resolved");
    await app.page.reload();
    await app.page.getByText(/current employees/u).waitFor();
    expect(await app.page.getByRole("dialog").count()).toBe(0);
  }

  test("a starter is created once, also after a reload", async () => {
    const { app, id } = await openToApply({
      kind: "starter",
      payload: {
        firstName: "Nia",
        lastName: "Frost",
        dateOfBirth: "1994-03-02",
        gender: "female",
        address: { line1: "8 Moor Road", line2: "Leeds", postcode: "LS6 4BJ" },
        nino: "AB765432A",
        startDate: "2026-10-19",
        firstPayDate: "2026-10-28",
        jobTitle: "Joiner",
        pay: { type: "salary", annual: 28_000 },
        payFrequency: "M1",
        starterDeclaration: "A",
      },
    });
    await app.page.getByRole("dialog").getByText("28/10/2026").waitFor();
    await app.enter({ "Town or city": "Leeds" });
    await app.button("Next").click();
    await app.button("Next").click();
    await app.button("Next").click();
    await app.button("Finish").click();
    await expectApplied(app, id);
    expect(await rowsOf("Nia")).toMatchObject([{ fixedSalary: 28_000, nicNumber: "AB765432A" }]);
  });

  test("a change is saved, and what no field takes is shown", async () => {
    const { app, id } = await openToApply({
      kind: "change",
      employeeId: idText((await rowsOf("Tom"))[0]?._id),
      payload: { fields: { name: { last: "Bayliss" } }, effectiveDate: "2026-11-01" },
    });
    await app.page.getByRole("dialog").getByText("01/11/2026").waitFor();
    await app.button("Finish").click();
    await expectApplied(app, id);
    expect(await rowsOf("Tom")).toMatchObject([{ lastName: "Bayliss" }]);
  });

  test("a leaver is marked with the request's date, and a failed mark is offered again", async () => {
    const employeeId = idText((await rowsOf("Priya"))[0]?._id);
    const { app, id } = await openToApply({
      kind: "leaver",
      employeeId,
      payload: { lastWorkingDay: "2026-10-30", reason: "resigned", employeeId },
    });
    app.allowProblem(/apply-result|ERR_FAILED/u);
    await app.page.route("**/apply-result", (route) => route.abort(), { times: 1 });
    await app.button("Mark as leaver").click();
    await app.page.getByText("The change is saved, but the request is still open").waitFor();
    expect((await stored(id)).status).not.toBe("resolved");
    await app.button("Mark as applied").click();
    await expectApplied(app, id);
    await app.page.getByRole("row", { name: /Priya.*Leaver 30\/10\/2026/u }).waitFor();
  });
});
