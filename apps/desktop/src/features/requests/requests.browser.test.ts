import { readFile } from "node:fs/promises";
import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import type { ClientRequestDetail } from "@quorvex/contracts/serviceRequest";
import { DEMO_INSTALL_ID, payrollRows, PHONE_LOGINS } from "@quorvex/demo";
import { startPhoneServers } from "@quorvex/server/test/wholeSystem/phoneServers";
import { screenshot } from "@quorvex/test-kit/tour";
import { idText } from "@quorvex/rules/rti/fieldText";
import { ServiceRequests } from "@quorvex/server/records/phone/serviceRequests";
import type { TestPhone } from "@quorvex/server/test/testPhone";
import type { Route } from "playwright-core";
import { beforeAll, describe, expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { type OpenOptions, setUpDesktop } from "../../../test/desktop.ts";
import { radio } from "../../../test/employeeForms.ts";
import { holdRequests } from "../../../test/holdRequests.ts";
import { STARTER } from "../../../test/requests.ts";
import type { ClientWindow } from "../../../test/window.ts";
import { formatDate } from "../../shared/formats/dates.ts";

const desktop = setUpDesktop();

const seen = (app: ClientWindow, text: string | RegExp) =>
  app.page.getByRole("main").getByText(text).first().waitFor();
const rowsOf = (app: ClientWindow) =>
  app.page.getByRole("main").getByRole("list", { name: "Requests" }).getByRole("button");

async function employeesNamed(name: string) {
  const client = { bureau: (await desktop.session()).api, ...(await desktop.demo()) };
  return (await payrollRows(client)).filter(({ firstName }) => firstName === name);
}

const employeeNamed = async (name: string) => (await employeesNamed(name))[0];

describe("requests from the employer's phone", () => {
  let phone: TestPhone;
  let linkId: string | undefined;

  beforeAll(async () => {
    const servers = await startPhoneServers(desktop.system);
    phone = servers.phone(PHONE_LOGINS.owner);
    phone.installId = DEMO_INSTALL_ID;
    await phone.signIn();
    linkId = (await phone.data<{ items: { linkId: string }[] }>("GET /companies")).items[0]?.linkId;
    return () => servers.stop();
  }, 300_000);

  const send = async (request: object) =>
    (await phone.data<{ request: { id: string } }>("POST /requests", { linkId, ...request }))
      .request.id;
  const onPhone = (id: string) =>
    phone.data<ClientRequestDetail>(`GET /requests/${id}?linkId=${linkId}`);
  const question = (subject: string, more = {}) =>
    send({ kind: "question", subject, payload: { message: "Can you check?" }, ...more });

  async function upload(name: string, content: string) {
    const mime = "application/pdf";
    const file = { linkId, name, mime, size: content.length };
    const { uploadUrl = "", fileId } = await phone.data("POST /requests/uploads/presign", file);
    await fetch(uploadUrl, { method: "PUT", headers: { "content-type": mime }, body: content });
    await phone.data(`POST /requests/uploads/${fileId}/complete`, { linkId });
    return fileId;
  }

  async function apply(request: object, options?: OpenOptions) {
    const id = await send(request);
    const app = await desktop.open(`/requests?id=${id}`, options);
    await app.button("Apply").click();
    await app.page.getByRole("dialog").waitFor();
    async function saveWith(button: string) {
      await app.button(button).click();
      await app.toast("The request is marked as applied");
      expect(await onPhone(id)).toMatchObject({
        status: "resolved",
        resolution: { type: "applied" },
      });
    }
    return { app, id, saveWith };
  }

  async function finishStarter(app: ClientWindow) {
    for (let step = 1; step < 4; step += 1) await app.button("Next").click();
    await app.button("Finish").click();
  }

  test("a question arrives on the open page, and is answered and resolved", async () => {
    const app = await desktop.open("/requests", { today: "real" });
    await app.connected();
    const attachmentIds = [await upload("rota.pdf", "%PDF rota")];
    await question("November rota");
    const id = await question("October rota", { attachmentIds });
    await rowsOf(app).filter({ hasText: "October rota" }).click();
    const [file] = await Promise.all([
      app.page.waitForEvent("download"),
      app.button(/^rota\.pdf/u).click(),
    ]);
    expect(await readFile(await file.path(), "utf8")).toBe("%PDF rota");

    await app.enter({ Reply: " Which week? " });
    await rowsOf(app).filter({ hasText: "November rota" }).click();
    await app.button("Keep editing").click();
    await app.button("Send reply").dblclick();
    await seen(app, "Waiting for client");
    await expect
      .poll(async () => (await onPhone(id)).thread)
      .toMatchObject([{ text: "Which week?" }]);
    await phone.data(`POST /requests/${id}/messages`, { linkId, text: "The second." });
    await seen(app, "The second.");

    await app.button("Resolve").click();
    await app.button("Resolve").click();
    await app.page.getByText("Choose an outcome").waitFor();
    await radio(app, "Goes into the next pay run").check();
    await app.enter({ "Note for the sender": "Paid in November." });
    await app.button("Resolve").click();
    // An open dialog hides the list from `getByRole`.
    await app.page.getByRole("dialog").waitFor({ state: "detached" });
    await rowsOf(app).filter({ hasText: "October rota" }).waitFor({ state: "detached" });
    expect(await onPhone(id)).toMatchObject({
      status: "resolved",
      resolution: { type: "next_payroll", note: "Paid in November." },
    });
  });

  test("a question leads to the pay run that it is about", async () => {
    const { companyId } = await desktop.demo();
    const { api } = await desktop.session();
    const { data } = await api.call<{ data: { runs: PayRunTotals[] } }>(
      "GET",
      `/payroll/company/${companyId}/runs?taxYear=2026`,
    );
    const run = data.runs.find(({ status }) => status === "accepted");
    const id = await question("Overtime in the run", { kind: "correction", batchId: run?._id });
    const app = await desktop.open(`/requests?id=${id}`);
    const link = app.page.getByRole("link", { name: `Payday ${formatDate(run?.payDate)}` });
    await screenshot(app.page, "desktop", "request about a pay run");
    await link.click();
    await expect.poll(app.path).toBe(`/payroll/${companyId}/run/${run?._id}`);
  });

  test("a team member takes a request, opens its file, and keeps a note that is refused", async () => {
    const id = await question("P45", { attachmentIds: [await upload("p45.pdf", "%PDF")] });
    const app = await desktop.open(`/requests?id=${id}`, { as: "member", allow: [/409 PATCH/u] });
    const [download] = await Promise.all([
      app.page.waitForEvent("download"),
      app.button(/p45\.pdf/u).click(),
    ]);
    expect(await readFile(await download.path(), "utf8")).toBe("%PDF");
    await app.choose("Assignment", "Assigned to me");
    await seen(app, "No requests");
    await app.choose("Assigned to", "Tom Reed");
    await rowsOf(app).filter({ hasText: "Tom Reed" }).waitFor();

    await app.button("Reject").click();
    await radio(app, "Declined").check();
    await app.enter({ "Note for the sender": "Not our client." });
    await phone.data(`POST /requests/${id}/withdraw`, { linkId });
    await app.button("Reject").click();
    await app.toast("The request cannot be changed this way");
    expect(await app.field("Note for the sender").inputValue()).toBe("Not our client.");
    expect((await onPhone(id)).status).toBe("withdrawn");
  });

  test("the list is read page by page", async () => {
    const id = await question("Oldest");
    await inDatabase(desktop.system, async () => {
      const { companyId, agentId } = await ServiceRequests.findById(id).orFail().lean();
      const support = { companyId, agentId, source: "employer", kind: "support" };
      await ServiceRequests.insertMany(
        Array.from({ length: 60 }, (_, index) => ({ ...support, ref: `RQ-0001-${index}` })),
      );
    });
    const app = await desktop.open("/requests");
    const oldest = rowsOf(app).filter({ hasText: "Oldest" });
    await app.button("Show more").waitFor();
    expect(await oldest.count()).toBe(0);
    await expect
      .poll(
        async () => {
          if (await app.button("Show more").isVisible()) await app.button("Show more").click();
          await app.settle();
          return oldest.count();
        },
        { timeout: 60_000 },
      )
      .toBe(1);
    expect(await rowsOf(app).filter({ hasText: "Support" }).count()).toBe(60);
  });

  test("a starter is applied with a month's hours", async () => {
    const { app, saveWith } = await apply({ kind: "starter", payload: STARTER });
    for (let step = 1; step < 4; step += 1) await app.button("Next").click();
    await saveWith("Finish");
    expect(await employeeNamed("Nia")).toMatchObject({
      hourlyPrice: 14.5,
      hoursTotal: 162.5,
      studentLoanPlan: "01",
    });
  });

  test("a change shows the day from which it is meant, and a new address drops the old town", async () => {
    const address = { line1: "2 Minster Yard", line2: "York", postcode: "YO1 7HH" };
    const { app, saveWith } = await apply({
      kind: "change",
      employeeId: idText((await employeeNamed("Tom"))?._id),
      payload: { fields: { jobTitle: "Foreman", address }, effectiveDate: "2027-01-01" },
    });
    await app.page.getByRole("dialog").getByText("01/01/2027").waitFor();
    await saveWith("Finish");
    const { jobTitle, fullAddress, city } = (await employeeNamed("Tom")) ?? {};
    expect([jobTitle, fullAddress, city ?? ""]).toEqual(["Foreman", "2 Minster Yard\nYork", ""]);
  });

  test("a requested pay frequency is offered in its dialog, and Finish warns until it is stored", async () => {
    const { app, saveWith } = await apply({
      kind: "change",
      employeeId: idText((await employeeNamed("Tom"))?._id),
      payload: { fields: { payFrequency: "W4" }, effectiveDate: "2027-01-01" },
    });
    await app.button("Finish").click();
    await app.page.getByText("Save without the new pay frequency?").waitFor();
    await app.button("Cancel").click();
    await app.page.getByText("Save without the new pay frequency?").waitFor({ state: "detached" });

    await app.button("Change pay frequency").click();
    await app.page.getByText("First new period").waitFor();
    const boxes = await app.page.getByRole("dialog").last().getByRole("checkbox").all();
    for (const box of boxes) await box.check();
    await app.button("Change frequency").click();
    await app.toast("The pay frequency was changed");
    await saveWith("Finish");
    expect(await employeeNamed("Tom")).toMatchObject({ payrollType: "W4" });
  });

  test("two windows with the same starter open make one employee", async () => {
    const payload = { ...STARTER, firstName: "Olga", nino: undefined };
    const { app: late, id } = await apply({ kind: "starter", payload });
    const first = await desktop.open(`/requests?id=${id}`);
    const third = await desktop.open(`/requests?id=${id}`);
    // Any notice reloads the page, so this press has to come before the request is closed.
    const release = await holdRequests(third.page, `**/requests/${id}`);
    await third.button("Apply").click();
    await first.button("Apply").click();
    await finishStarter(first);
    await first.toast("The request is marked as applied");

    await finishStarter(late);
    await late.page.getByText("Not saved: this request was closed in the meantime.").waitFor();
    await screenshot(late.page, "desktop", "starter closed in the meantime");
    await late.button("Finish").waitFor();
    expect(await employeesNamed("Olga")).toHaveLength(1);

    release();
    await seen(third, "Applied");
    expect(third.path()).toBe(`/requests?id=${id}`);
  });

  test("a withdrawn leaver goes on working", async () => {
    const employeeId = idText((await employeeNamed("Priya"))?._id);
    const payload = { lastWorkingDay: "2026-10-30", reason: "resigned", employeeId };
    const { app, id } = await apply({ kind: "leaver", employeeId, payload });
    await phone.data(`POST /requests/${id}/withdraw`, { linkId });
    await app.button("Mark as leaver").click();
    await app.page.getByText("Not saved: the client has withdrawn this request.").waitFor();
    await screenshot(app.page, "desktop", "withdrawn leaver");
    await app.button("Mark as leaver").waitFor();
    expect(await employeeNamed("Priya")).toMatchObject({ status: "active" });
  });

  test("a change that is withdrawn while it is saved is not offered to be marked", async () => {
    const { app, id } = await apply(
      {
        kind: "change",
        employeeId: idText((await employeeNamed("Tom"))?._id),
        payload: { fields: { jobTitle: "Carpenter" }, effectiveDate: "2026-10-01" },
      },
      { allow: [/409 POST/u] },
    );
    await app.page.route("**/apply-result", async (route) => {
      await phone.data(`POST /requests/${id}/withdraw`, { linkId });
      await route.continue();
    });
    await app.button("Finish").click();
    await seen(app, /^The change is saved, but the request was closed in the meantime\./u);
    expect(await app.button("Mark as applied").count()).toBe(0);
  });

  test("a mark whose answer got lost is not taken for a colleague's", async () => {
    const { app } = await apply(
      {
        kind: "change",
        employeeId: idText((await employeeNamed("Tom"))?._id),
        payload: { fields: { jobTitle: "Joiner" }, effectiveDate: "2026-10-01" },
      },
      { allow: [/409 POST/u, /ERR_FAILED/u] },
    );
    const loseAnswer = async (route: Route) => {
      await route.fetch();
      await route.abort();
    };
    await app.page.route("**/apply-result", loseAnswer, { times: 1 });
    await app.button("Finish").click();
    await app.button("Mark as applied").click();
    await app.toast("The request is marked as applied");
    expect(await app.page.getByText(/^The change is saved/u).count()).toBe(0);
  });

  test.each([
    ["last tax year", "Petra", "2026-03-20", true],
    ["this tax year", "Milo", "2026-08-28", false],
  ])("a P45 of %s", async (_, firstName, leavingDate, basisNonCumulative) => {
    const { app, saveWith } = await apply({
      kind: "starter",
      payload: {
        ...STARTER,
        firstName,
        nino: undefined,
        starterDeclaration: undefined,
        startDate: "2026-11-09",
        firstPayDate: "2026-11-28",
        p45FileId: await upload("p45.pdf", "%PDF"),
        previousPay: 9_000,
        previousTax: 500,
        leavingDate,
        taxCode: "1257L",
      },
    });
    for (let step = 1; step < 4; step += 1) await app.button("Next").click();
    await saveWith("Finish");
    expect(await employeeNamed(firstName)).toMatchObject({
      taxCode: "1257L",
      basisNonCumulative,
    });
  });

  test("a leaver is applied with the day and the reason", async () => {
    const employeeId = idText((await employeeNamed("Priya"))?._id);
    const payload = { lastWorkingDay: "2026-10-30", reason: "end_of_contract", employeeId };
    const { saveWith } = await apply({ kind: "leaver", employeeId, payload });
    await saveWith("Mark as leaver");
    const { dateOfLeaving, reasonForLeaving } =
      (await employeeNamed("Priya"))?.leavingDetails ?? {};
    expect([String(dateOfLeaving).slice(0, 10), reasonForLeaving]).toEqual(["2026-10-30", "END"]);
  });
});
