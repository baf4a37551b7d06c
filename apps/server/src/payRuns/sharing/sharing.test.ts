/*
 * Tests sharing over real HTTP requests and reads the stored records back to see what each request
 * left behind. The run summary goes through the complete test API. The payslip links get a small
 * server of their own, because their routes are built with a stub in place of the module that
 * makes links. Both use the same database and signed-in owner, and that owner and the employee are
 * made anew before each test.
 */
import express from "express";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { authMiddleware } from "../../core/access/authMiddleware.ts";
import { sanitizeInput } from "../../core/access/inputGuards.ts";
import { CodedError } from "../../platform/codedError.ts";
import { refused } from "../../platform/requests/refused.ts";
import { type ListeningServer, listen } from "../../platform/requests/httpServer.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { PayRunDocuments } from "../../records/payRuns/payRunDocuments.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { payRunRoutes } from "../payRunRoutes.ts";
import type { StoredPayroll } from "../runFrame.ts";
import type { ShareLinks } from "./shareLinks.ts";

let api: TestApi;
let office: SignedInOwner;
let joan: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  joan = await makeEmployee(office.company, { firstName: "Joan", lastName: "Low" });
});

/**
 * One run with Joan as its only payroll. `fields` come last, so a test could replace the date or
 * the payrolls.
 */
const pay = (fields = {}) =>
  makePayRun(office.company, { payDate: "2026-10-30", payrolls: [{ employee: joan }], ...fields });

describe("the summary of a run", () => {
  // The default owner is read at each call, so it is the `office` of the current test. Passing
  // another owner changes the token and the company in the path together.
  const share = (runId: string, html: unknown, { token, company } = office) =>
    api.call("POST", `/payroll/company/${company.id}/batch/${runId}/share-doc`, {
      token,
      body: { html },
    });

  test("is one document, however often it is shared", async () => {
    const { run } = await pay();
    // Both requests start before either has an answer, so they compete to create the document.
    const answers = await Promise.all(["<p>1</p>", "<p>2</p>"].map((html) => share(run.id, html)));
    // This one starts after both have finished, so its HTML is certain to be the last written.
    const { status, body } = await share(run.id, "<p>3</p><script>x()</script>");
    expect([status, body.title]).toEqual([200, "Pay run summary — 2026-10-30"]);
    expect(answers.map((answer) => answer.body.id)).toEqual([body.id, body.id]);
    // The list must match in length as well, so a second document for the run would fail here.
    expect(await PayRunDocuments.find({ batch: run._id }).lean()).toMatchObject([
      {
        company: office.company._id,
        agentId: office.user._id,
        createdBy: office.user._id,
        payDate: "2026-10-30",
        html: "<p>3</p>",
      },
    ]);
  });

  test("needs content and a run of the company", async () => {
    const { run } = await pay();
    const other = await signedIn("agent");
    expect(await share(run.id, " ")).toMatchObject({
      status: 400,
      body: { code: "PDF_NO_CONTENT" },
    });
    const notFound = { status: 404, body: { code: "NOT_FOUND" } };
    expect(await share("abc", "<p>")).toMatchObject(notFound);
    // The other owner asks within their own company, where this run doesn't exist: hence 404 and
    // not 403.
    expect(await share(run.id, "<p>", other)).toMatchObject(notFound);
    // 5,000 nested elements that are never closed are more than the sanitiser accepts.
    const tooDeep = "<div>".repeat(5_000);
    expect((await share(run.id, tooDeep)).body.code).toBe("HTML_TOO_COMPLEX");
  });
});

describe("links to a payslip", () => {
  const linkId = new Types.ObjectId();
  /** A stub of the module that creates links. */
  const links: ShareLinks = {
    // Stands in for the access check: only the owner of the current test may share. An unknown
    // payroll makes `orFail` throw a plain error, which has to come out as a 500.
    loadShareTarget: async ({ resourceId, userId }) => {
      if (userId !== office.user.id) {
        const noAccess = { tr: "Bu bordroya erişim yok", en: "No access to this payroll" };
        return refused(403, { code: "FORBIDDEN", ...noAccess });
      }
      const resource = await Payrolls.findById(resourceId).orFail().lean<StoredPayroll>();
      const { company } = office;
      return { resource, agentId: office.user._id, company, employee: joan };
    },
    createLinkFor: async (_target, { channel }) => {
      // Every channel but e-mail succeeds with a fixed link, so one stub serves both the
      // successful and the refused case.
      if (channel !== "email") return { url: "https://documents.test/1", link: { _id: linkId } };
      throw new CodedError("NO_EMPLOYEE_FACTOR", "No detail on record", 422);
    },
    revokeForResource: () => Promise.resolve(2),
  };

  let server: ListeningServer;
  beforeAll(async () => {
    // The order counts: the body has to be parsed before it can be cleaned, and the caller has to
    // be known before the routes ask for their id.
    const app = express().use(express.json({ limit: "1mb" }), sanitizeInput, authMiddleware);
    const routes = payRunRoutes({
      shareLinks: links,
      // The routes require this function. It rejects, so a test that published by accident would
      // fail.
      publishBatch: () => Promise.reject(new Error("these tests publish nothing")),
    });
    // Port 0 lets the system pick a free port, which `call` then reads from the server.
    server = await listen(app.use("/payroll", routes), 0, "127.0.0.1");
  });
  afterAll(() => server.stop());

  async function call(method: string, payrollId: string, body?: object, { token } = office) {
    const answer = await fetch(`http://127.0.0.1:${server.port}/payroll/${payrollId}/share-link`, {
      method,
      headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
      ...(body && { body: JSON.stringify(body) }),
    });
    return { status: answer.status, body: await answer.json() };
  }
  // Keeps apart null, a page that was cleared, and undefined, a page that was never stored.
  const pageOf = async (id: string) => (await Payrolls.findById(id).lean())?.payslipHtml;

  test("keep the page that they show until they are revoked", async () => {
    const { payrolls } = await pay();
    const id = String(payrolls[0]?._id);
    const payslipHtml = "<p>Pay<script>x()</script></p>";
    expect(await call("POST", id, { payslipHtml, channel: "whatsapp" })).toEqual({
      status: 200,
      body: { success: true, url: "https://documents.test/1", factor: "employee" },
    });
    // The second share has an unknown channel. It must still succeed, and it gives the second
    // audit row below.
    await call("POST", id, { payslipHtml, channel: "pigeon" });
    expect(await pageOf(id)).toBe("<p>Pay</p>");
    expect(await call("DELETE", id, { reason: "left" })).toEqual({
      status: 200,
      body: { success: true, revoked: 2 },
    });
    expect(await pageOf(id)).toBeNull();
    // Tax months begin on the 6th, so 30 October 2026 lies in the one from 6 October to 5
    // November, the seventh after 6 April.
    const meta = { employeeName: "Joan Low", period: "Month 7 · 2026/27" };
    const entity = { type: "Payslip", name: "Joan Low — Month 7 · 2026/27" };
    // Ids count up, so sorting by them gives the rows in the order of the requests: two shares,
    // then the revocation.
    const rows = await Logs.find({ "entity.id": id }).sort({ _id: 1 }).lean();
    expect(rows).toMatchObject([
      {
        title: "Payslip shared via WhatsApp",
        entity,
        meta: { ...meta, channel: "whatsapp", channelLabel: "WhatsApp", linkId: String(linkId) },
      },
      { title: "Payslip link generated", meta: { channel: null, channelLabel: null } },
      { reason: "left", meta: { ...meta, revoked: 2 } },
    ]);
  });

  test("are refused without touching the payroll", async () => {
    const { payrolls } = await pay();
    const id = String(payrolls[0]?._id);
    const payslipHtml = "<p>Pay</p>";
    const stranger = await signedIn("agent");
    // Each call is awaited before the next one starts, and each is stopped at a later or different
    // point: the body, access, the sanitiser, the creation of the link, and the loading of an
    // unknown payroll.
    const answers = [
      await call("POST", id, { payslipHtml: " " }),
      await call("POST", id, { payslipHtml }, stranger),
      await call("POST", id, { payslipHtml: "<div>".repeat(5_000) }),
      await call("POST", id, { payslipHtml, channel: "email" }),
      await call("POST", String(new Types.ObjectId()), { payslipHtml }),
    ];
    expect(answers).toMatchObject([
      { status: 400, body: { message: "payslipHtml zorunlu" } },
      { status: 403, body: { code: "FORBIDDEN" } },
      { status: 400, body: { code: "HTML_TOO_COMPLEX" } },
      { status: 422, body: { success: false, code: "NO_EMPLOYEE_FACTOR" } },
      { status: 500, body: { message: "Sunucu hatası" } },
    ]);
    // Undefined and not null: even the e-mail case, which got as far as creating the link, wrote
    // nothing.
    expect(await pageOf(id)).toBeUndefined();
  });
});
