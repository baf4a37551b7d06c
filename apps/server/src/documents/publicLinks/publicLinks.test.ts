import type { PublicLinkKind } from "@quorvex/contracts/publicLink";
import { type Site, startSite } from "../../../test/wholeSystem/site.ts";
import { decodeJwt, SignJWT } from "jose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { startApiProcess } from "../../../test/apiProcess.ts";
import { startTestStore, type TestStore, uploadFile } from "../../../test/objectStore.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { readPdf } from "../../../test/pdfFiles.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../test/people.ts";
import { loadTestSettings, TEST_VALUES } from "../../../test/settings.ts";
import { linkFields, newVisitor } from "../../../test/visitor.ts";
import { Logs } from "../../records/core/logs.ts";
import { Documents } from "../../records/documents/documents.ts";
import { Files } from "../../records/documents/files.ts";
import { P45Documents } from "../../records/documents/p45Documents.ts";
import { PublicLinks } from "../../records/documents/publicLinks.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { closePrinter } from "../pdf/printPdf.ts";
import { reserveAttempt } from "./attempts.ts";
import { issueRenderGrant } from "./grants.ts";
import { handOverLinks } from "./publicLinkService.ts";

const MINUTE_MS = 60_000;
const NI = { method: "ni", value: "ab 12 34 56 c" };
const DOB = { method: "dob", value: " 1990-01-01" };
const UTR = { method: "utr", value: "12345 67890" };
const NOT_FOUND = { success: false, code: "NOT_FOUND" };

let api: TestApi;
let store: TestStore;
let site: Site;
let office: SignedInOwner;
let employee: EmployeeRecord;
let visitor: ReturnType<typeof newVisitor>;

function useSettings(changes: Record<string, string> = {}): void {
  const PUBLIC_DOCUMENT_VIEWER_URL = `${site.url}/`;
  loadTestSettings({ ...store.settings, PUBLIC_DOCUMENT_VIEWER_URL, ...changes });
}

beforeAll(async () => {
  [api, store] = await Promise.all([startTestApi(), startTestStore()]);
  site = await startSite({ apiUrl: api.url });
});
afterAll(async () => {
  await closePrinter();
  await Promise.all([api.stop(), store.stop(), site.stop()]);
});
beforeEach(async () => {
  useSettings();
  visitor = newVisitor(api.url);
  office = await signedIn("agent");
  const references = { payeReference1: "123", payeReference2: "A246" };
  await office.company
    .set({ ...references, companyNo: "SC123456", utrNumber: "1234567890" })
    .save();
  employee = await makeEmployee(office.company, {
    firstName: "Zoë",
    lastName: "O'Neil",
    nicNumber: "AB123456C",
    taxCode: "1257L",
    leavingDetails: { status: true, dateOfLeaving: new Date("2026-10-02") },
  });
});

const ask = (method: string, path: string, body?: object, { token }: { token: string } = office) =>
  api.call(method, path, { token, body });

function pay(payDate: string) {
  const figuresToDate = { taxablePay: 900, totalTax: 10 };
  const leavingDetails = { dateOfLeaving: "2026-10-02" };
  const payrolls = [{ employee, payment: { taxCode: "1257L" }, figuresToDate, leavingDetails }];
  return makePayRun(office.company, { payDate, payrolls, submissionStatus: "accepted" });
}

async function makeDocument(fields: object = {}): Promise<string> {
  const html = '<p>Dear <span class="variable-highlight" data-value="Acme">{{name}}</span></p>';
  const defaults = { title: "İş sözleşmesi", type: "contract", html, company: office.company.id };
  return (await ask("POST", "/documents", { ...defaults, ...fields })).body.data._id as string;
}

async function linkAt(path: string, body: object, revokePath: string) {
  const answer = await ask("POST", path, { channel: "copyLink", ...body });
  expect(answer.body).toMatchObject({ success: true });
  return { link: linkFields(String(answer.body.url)), revokePath };
}

function linkTo(kind: string, resourceId: string, protection: object = { type: "utr" }) {
  const revokePath = `/public-links/${kind}/${resourceId}`;
  return linkAt("/public-links", { kind, resourceId, protection }, revokePath);
}

/** Shares a new resource of each kind through its own route. */
const SHARE = {
  async payslip() {
    const path = `/payroll/${(await pay("2026-09-30")).payrolls[0]?.id}/share-link`;
    return linkAt(path, { payslipHtml: "<p>Net pay £900</p>" }, path);
  },
  async p45() {
    await pay("2026-09-30");
    return linkAt(`/employees/${employee.id}/p45`, {}, `/public-links/p45/${employee.id}`);
  },
  async p60() {
    await pay("2026-03-27");
    const revokePath = `/public-links/p60/${employee.id}`;
    return linkAt(`/employees/${employee.id}/p60`, { taxYear: 2025 }, revokePath);
  },
  document: async () => linkTo("document", await makeDocument()),
  async file() {
    const fields = { originalName: "Maaş.txt", employeeId: employee.id };
    return linkTo("file", (await uploadFile(api, office.token, fields))._id);
  },
  async payrun() {
    const { run } = await pay("2026-09-30");
    const path = `/payroll/company/${office.company.id}/batch/${run.id}/share-doc`;
    return linkTo("payrun", String((await ask("POST", path, { html: "<p>Total</p>" })).body.id));
  },
} satisfies Record<PublicLinkKind, unknown>;

async function unlocked(link: object, answer: object) {
  const { body } = await visitor.ask("unlock", { ...link, ...answer });
  expect(body).toMatchObject({ success: true, grantTtlSec: 3600 });
  return { ...link, grant: body.grant as string };
}

describe("a link", () => {
  const byEmployee = { factor: "employee", methods: ["ni", "dob"] };
  const byUtr = { factor: "utr", methods: ["utr"] };

  test.each([
    ["payslip", NI, byEmployee, { title: "Payslip — Month 6 · 2026/27", format: "html" }],
    ["p45", DOB, byEmployee, { title: "P45 — Zoë O'Neil", data: { niNumber: "AB123456C" } }],
    ["p60", NI, byEmployee, { title: "P60 2025-26 — Zoë O'Neil", format: "p60-data" }],
    ["document", UTR, byUtr, { type: "contract", content: "<p>Dear Acme</p>" }],
    ["file", DOB, byEmployee, { title: "Maaş.txt", mime: "text/plain", size: 9 }],
    ["payrun", UTR, byUtr, { type: "document", content: "<p>Total</p>" }],
  ] as const)(
    "to a %s shows nothing before the right answer, and nothing once revoked",
    async (kind, answer, challenge, doc) => {
      const warnings = vi.spyOn(console, "warn");
      const { link, revokePath } = await SHARE[kind]();
      const locked = { success: false, code: "UNLOCK_REQUIRED" };
      expect((await visitor.ask("view", link)).body).toEqual({
        ...locked,
        ...challenge,
        lockedUntil: null,
      });
      expect((await visitor.ask("download", link)).body).toEqual(locked);
      const opened = await unlocked(link, answer);
      await visitor.ask("view", opened);
      expect((await visitor.ask("view", opened)).body.doc).toMatchObject({
        ...doc,
        company: { name: office.company.companyName },
        viewCount: 2,
      });

      expect((await ask("DELETE", revokePath)).body).toEqual({ success: true, revoked: 1 });
      expect((await ask("DELETE", revokePath)).body.revoked).toBe(0);
      const afterwards = ["view", "download", "unlock"].map(
        async (route) => (await visitor.ask(route, { ...opened, ...answer })).body as unknown,
      );
      expect(await Promise.all(afterwards)).toEqual([NOT_FOUND, NOT_FOUND, NOT_FOUND]);

      const rows = await Logs.find({ agentId: office.user._id }).lean();
      expect(rows.find(({ action }) => action === `${kind}.public-link.viewed`)).toMatchObject({
        actorId: office.user._id,
        meta: { ip: visitor.address, ua: "A browser", channel: "copyLink" },
      });
      const stored = JSON.stringify([rows, await PublicLinks.find().lean()]);
      for (const secret of [link.token, opened.grant, answer.value]) {
        expect(stored).not.toContain(secret);
      }
      expect(warnings).not.toHaveBeenCalled();
    },
  );

  test.each([
    ["payslip", NI, "Payslip-2026-27_M06", "Net pay £900", 1, "A4 landscape"],
    ["p45", NI, "Zoë_O_Neil_P45", "P45 Part 1A", 3, "A4 portrait"],
    ["p60", NI, "Zoë_O_Neil_P60_2025-26", "P60 End of Year Certificate", 1, "A4 portrait"],
    ["document", UTR, "İş sözleşmesi", "Dear Acme", 1, "A4 portrait"],
    ["payrun", UTR, "Pay-run-2026-09-30", "Total", 1, "A4 portrait"],
  ] as const)("to a %s downloads as a PDF", async (kind, answer, name, text, pages, paper) => {
    const opened = await unlocked((await SHARE[kind]()).link, answer);
    const { headers, bytes } = await visitor.download(opened);
    expect(headers.get("content-disposition")).toContain(`''${encodeURIComponent(name)}.pdf`);
    expect(await readPdf(bytes)).toEqual({ text: expect.stringContaining(text), pages, paper });
  });

  test.each([
    ["docx", "application/msword", "Is sozlesmesi.doc", "<w:Zoom>100"],
    ["html", "text/html; charset=utf-8", "Is sozlesmesi.html", "<title>İş sözleşmesi</title>"],
  ])("exports as %s, cleaned on the way out", async (format, type, asciiName, part) => {
    const opened = await unlocked((await SHARE.document()).link, UTR);
    await Documents.updateMany({ agentId: office.user._id }, { html: '<p onclick="x()">Old</p>' });
    const { headers, bytes } = await visitor.download({ ...opened, format });
    expect(headers.get("content-type")).toBe(type);
    expect(headers.get("content-disposition")).toContain(`filename="${asciiName}"`);
    expect(String(bytes)).toContain(part);
    expect(String(bytes)).toContain("<body><p>Old</p></body>");
  });

  test("to a file downloads from the object store", async () => {
    const opened = await unlocked((await SHARE.file()).link, NI);
    const { url } = (await visitor.ask("download", opened)).body;
    expect(await (await fetch(String(url))).text()).toBe("Some text");
    expect(await Files.findOne({ employee: employee._id })).toMatchObject({ downloadCount: 1 });
  });

  const change = (fields: object) => Documents.updateMany({ agentId: office.user._id }, fields);
  test.each<[string, PublicLinkKind, () => Promise<unknown>]>([
    ["gets another type", "document", () => change({ type: "report" })],
    ["gets an employee", "document", () => change({ employee: employee._id })],
    ["loses its company", "document", () => change({ company: null })],
    ["is deleted", "file", () => Files.updateMany({}, { deletedAt: new Date() })],
    ["loses its pay run", "payrun", () => PayrollBatches.collection.deleteMany({})],
  ])("closes when its resource %s", async (_name, kind, act) => {
    const { link } = await SHARE[kind]();
    await act();
    expect((await visitor.ask("view", link)).body).toEqual(NOT_FOUND);
  });

  test("to a letter ends when the letter is written for somebody else", async () => {
    const company = office.company.id;
    const { id: other } = await makeCompany({ agentId: office.user._id });
    const id = await makeDocument({ employee: employee.id });
    const save = async (fields: object) => {
      const { status, body } = await ask("PUT", `/documents/${id}`, fields);
      return body.code ?? status;
    };
    const closed = { status: 404, body: NOT_FOUND };
    const { link } = await linkTo("document", id);

    // What says nothing of another reader leaves the link open, and so does a refused save.
    const stale = { html: "<p>Dear Bob</p>", loadedDigest: "stale" };
    expect(await save({ title: "Offer", company, employee: employee.id })).toBe(200);
    expect(await save({ ...stale, employee: null })).toBe("CHANGED_MEANWHILE");
    expect(await save({ html: "<p>Dear Bob</p>", asksAboutReader: true })).toBe("HAS_READER");
    const { html } = (await ask("GET", `/documents/${id}`)).body.data;
    expect(await save({ html, title: "Offer 2", asksAboutReader: true })).toBe(200);
    expect((await visitor.ask("view", link)).status).toBe(401);

    expect(await save({ company: other, html: "<p>Dear Bob</p>", asksAboutReader: true })).toBe(
      200,
    );
    expect(await visitor.ask("view", link)).toMatchObject(closed);
    expect(await save({ company, employee: employee.id })).toBe(200);
    expect(await visitor.ask("view", link)).toMatchObject(closed);
    expect(await save({ html: "<p>Dear Ann</p>", asksAboutReader: true })).toBe(200);
    const renewed = (await linkTo("document", id)).link;
    expect(await save({ employee: null })).toBe(200);
    expect(await visitor.ask("view", renewed)).toMatchObject(closed);
  });

  test("to a letter that names no company stays open when the letter is saved", async () => {
    const id = await makeDocument({ company: null });
    const { link } = await linkTo("document", id, { type: "code", code: "BLUE2026" });
    await ask("PUT", `/documents/${id}`, { html: "<p>New</p>", company: null, employee: null });
    expect((await visitor.ask("view", link)).status).toBe(401);
  });

  test.each(["p45", "payrun"] as const)(
    "to a %s passes to the company's new agent, who can revoke it",
    async (kind) => {
      const [{ link, revokePath }, next] = [await SHARE[kind](), await signedIn("agent")];
      const { _id: companyId } = office.company;
      await Companies.updateOne({ _id: companyId }, { agentId: next.user._id });
      await handOverLinks({ companyId, fromAgentId: office.user._id, toAgentId: next.user._id });
      await unlocked(link, kind === "p45" ? NI : UTR);
      expect((await ask("DELETE", revokePath)).status).toBe(403);
      expect((await ask("DELETE", revokePath, undefined, next)).body.revoked).toBe(1);
    },
  );
});

describe("an answer", () => {
  const CODE = { type: "code", code: "BLUE2026" };
  const tryAnswer = (link: object, method: unknown, value: unknown) =>
    newVisitor(api.url).ask("unlock", { ...link, method, value });

  test.each([
    [{ type: "companyNumber" }, "companyNumber", "sc 123456", 200],
    [{ type: "companyNumber" }, "utr", "1234567890", 401],
    [{ type: "utr" }, "ni", "AB123456C", 401],
    [CODE, "code", "blue 2026", 200],
    [CODE, "code", "BLUE2027", 401],
    ["employee", "ni", "AB123456D", 401],
    ["employee", "dob", "01/01/1990", 401],
    ["employee", "utr", "1234567890", 401],
    ["employee", "ni", " ", 400],
    ["employee", "ni", "x".repeat(65), 400],
    ["employee", undefined, "AB123456C", 400],
  ])("for %j, %s %j, gets %i", async (protection, method, value, status) => {
    const isEmployees = typeof protection === "string";
    const id = await makeDocument(isEmployees ? { employee: employee.id } : {});
    const { link } = await linkTo("document", id, isEmployees ? CODE : protection);
    expect((await tryAnswer(link, method, value)).status).toBe(status);
    expect(JSON.stringify(await PublicLinks.find().lean())).not.toContain(CODE.code);
  });

  test("never matches a detail that has been cleared", async () => {
    const [document, payslip] = [await SHARE.document(), await SHARE.payslip()];
    await Companies.updateOne({ _id: office.company._id }, { utrNumber: "" });
    await Employees.collection.updateOne({ _id: employee._id }, { $set: { nicNumber: "unknown" } });
    expect((await tryAnswer(document.link, "utr", "x")).status).toBe(401);
    expect((await tryAnswer(payslip.link, "ni", "unknown")).status).toBe(401);
    expect((await visitor.ask("view", payslip.link)).body.methods).toEqual(["dob"]);
  });

  test("may have the NI number's last letter where the record lacks it, but no PDF is locked with such a number", async () => {
    await Employees.updateOne({ _id: employee._id }, { nicNumber: "AB123456" });
    const { link } = await SHARE.payslip();
    expect((await tryAnswer(link, "ni", "AB 12 34 57 C")).status).toBe(401);
    await unlocked(link, NI);
    const path = `/public-links/options?kind=p60&resourceId=${employee.id}`;
    const offered = async () => (await ask("GET", path)).body.methods as unknown;
    expect(await offered()).toEqual(["dob"]);
    await Employees.updateOne({ _id: employee._id }, { dateOfBirth: null });
    expect(await offered()).toEqual(["ni"]);
  });

  test("is not checked while the link is locked, and a right fifth one clears the lock", async () => {
    const { link } = await SHARE.document();
    const wrong = async () => (await tryAnswer(link, "utr", "1")).body as unknown;
    const fourWrong = async () => [await wrong(), await wrong(), await wrong(), await wrong()];
    const countdown = [4, 3, 2, 1].map((remaining) => ({ code: "INVALID_ANSWER", remaining }));
    expect(await fourWrong()).toMatchObject(countdown);
    await unlocked(link, UTR);
    expect(await fourWrong()).toMatchObject(countdown);
    const fifth = await wrong();
    expect(fifth).toEqual({ success: false, code: "LOCKED", lockedUntil: expect.any(String) });
    expect(await tryAnswer(link, "utr", UTR.value)).toMatchObject({ status: 429, body: fifth });
    expect((await visitor.ask("view", link)).body.lockedUntil).toEqual(expect.any(String));
  });

  test.each([
    [0, 15],
    [1, 30],
    [5, 480],
    [6, 960],
    [40, 960],
  ])("after %i locks, the fifth failure locks for %i minutes", async (lockCount, minutes) => {
    await SHARE.document();
    const now = new Date();
    const attempts = { failCount: 4, windowStart: now, lockedUntil: now, lockCount };
    const mine = { agentId: office.user._id };
    const link = await PublicLinks.findOneAndUpdate(mine, { attempts }).orFail().lean();
    const lockedUntil = new Date(now.getTime() + minutes * MINUTE_MS);
    expect((await reserveAttempt(link, now))?.attempts).toEqual({
      failCount: 0,
      windowStart: null,
      lockedUntil,
      lockCount: lockCount + 1,
    });
    expect(await reserveAttempt(link, new Date(lockedUntil.getTime() - 1))).toBeNull();
    expect((await reserveAttempt(link, lockedUntil))?.attempts.failCount).toBe(1);
    const afterWindow = new Date(lockedUntil.getTime() + 16 * MINUTE_MS);
    expect((await reserveAttempt(link, afterWindow))?.attempts.failCount).toBe(1);
  });

  test("of twelve at once, over two processes, five are checked", async () => {
    const { link } = await linkTo("document", await makeDocument(), CODE);
    const second = await startApiProcess(api.database.uri);
    try {
      const guesses = Array.from({ length: 12 }, (_, index) =>
        newVisitor(index % 2 ? api.url : second.url).ask("unlock", {
          ...link,
          method: "code",
          value: `GUESS${index}`,
        }),
      );
      const codes = (await Promise.all(guesses)).map(({ body }) => body.code as unknown);
      expect(codes.filter((code) => code === "INVALID_ANSWER")).toHaveLength(4);
      expect(codes.filter((code) => code === "LOCKED")).toHaveLength(8);
      // Each checked answer writes one audit row.
      const action = { $regex: "unlock-failed|locked" };
      expect(await Logs.countDocuments({ agentId: office.user._id, action })).toBe(5);
    } finally {
      await second.kill();
    }
  });
});

describe("a grant", () => {
  test("opens one link under its own type, and is nothing else", async () => {
    const id = await makeDocument();
    const [first, second] = [await linkTo("document", id), await linkTo("document", id)];
    const opened = await unlocked(first.link, UTR);
    const withSignInKey = await new SignJWT(decodeJwt(opened.grant))
      .setProtectedHeader({ alg: "HS256" })
      .sign(Buffer.from(TEST_VALUES.JWT_SECRET));
    const answers = await Promise.all([
      visitor.ask("view", { ...opened, ...second.link }),
      visitor.ask("view", { ...opened, grant: withSignInKey }),
      visitor.ask("view", { ...opened, expectedType: "invoice" }),
      visitor.ask("render", { renderGrant: opened.grant, resourceId: id }),
      ask("GET", "/documents", undefined, { token: opened.grant }),
    ]);
    expect(answers.map(({ status }) => status)).toEqual([401, 401, 404, 404, 401]);
  });

  test("for printing opens one snapshot, for two minutes", async () => {
    await SHARE.p45();
    const { id: resourceId } = await P45Documents.findOne({ employee: employee._id }).orFail();
    const form = { kind: "p45", resourceId, companyId: office.company.id } as const;
    const render = async (renderGrant: string, id = resourceId) =>
      (await visitor.ask("render", { renderGrant, resourceId: id })).status;
    vi.setSystemTime(Date.now() - 121_000);
    const expired = await issueRenderGrant(form).finally(() => vi.useRealTimers());
    expect([
      await render(await issueRenderGrant(form)),
      await render(await issueRenderGrant(form), employee.id),
      await render(await issueRenderGrant({ ...form, kind: "p60" })),
      await render(await issueRenderGrant({ ...form, companyId: employee.id })),
      await render(expired),
    ]).toEqual([200, 404, 404, 404, 404]);
  });
});

describe("sharing", () => {
  const options = (kind: string, id: string, as?: { token: string }) =>
    ask("GET", `/public-links/options?kind=${kind}&resourceId=${id}`, undefined, as);

  test("offers the details that are on record", async () => {
    const ofDocument = async (fields: object) => options("document", await makeDocument(fields));
    const answers = await Promise.all([
      ofDocument({}),
      ofDocument({ company: null }),
      ofDocument({ employee: employee.id }),
      options("p60", employee.id),
    ]);
    expect(answers).toMatchObject([
      { body: { mode: "company", options: ["companyNumber", "utr", "code"] } },
      { body: { mode: "company", options: ["code"] } },
      { body: { mode: "employee", methods: ["ni", "dob"] } },
      { body: { mode: "employee", methods: ["ni", "dob"] } },
    ]);
  });

  test("needs access to the resource and to its company", async () => {
    const stranger = await signedIn("agent");
    const member = await signedIn("team", { agentId: office.user._id });
    const [hidden, shared] = [await makeDocument({ company: null }), await makeDocument()];
    const targets = [{ userId: member.user.id, userType: "team", userName: "M" }];
    await ask("POST", `/documents/${shared}/share`, { targets });
    const file = await uploadFile(api, office.token);
    const payroll = String((await pay("2026-09-30")).payrolls[0]?.id);
    const cases: [string, string, { token: string }, number][] = [
      ["document", hidden, member, 404],
      ["document", shared, member, 403],
      ["document", shared, stranger, 404],
      ["file", file._id, member, 403],
      ["file", file._id, stranger, 404],
      ["payslip", payroll, stranger, 403],
      ["p45", employee.id, member, 403],
      ["p45", "x", office, 404],
      ["poem", hidden, office, 400],
    ];
    const answers = await Promise.all(cases.map(([kind, id, as]) => options(kind, id, as)));
    expect(answers.map(({ status }) => status)).toEqual(cases.map((row) => row[3]));
  });

  test.each([
    [{}, 400, "FACTOR_REQUIRED"],
    [{ protection: { type: "code", code: "abc" } }, 400, "CODE_INVALID"],
    [{ protection: { type: "utr" } }, 422, "FACTOR_UNAVAILABLE"],
    [{ kind: "payslip" }, 400, "BAD_KIND"],
  ])("with %j stores no link", async (fields, status, code) => {
    const resourceId = await makeDocument({ company: null });
    const answer = await ask("POST", "/public-links", { kind: "document", resourceId, ...fields });
    expect(answer).toMatchObject({ status, body: { code } });
    expect(await PublicLinks.countDocuments({ resourceId })).toBe(0);
  });

  test("a P60 is revoked over every tax year, and needs a detail to ask for", async () => {
    const { revokePath } = await SHARE.p60();
    await pay("2025-03-28");
    const path = `/employees/${employee.id}/p60`;
    await linkAt(path, { taxYear: 2024 }, revokePath);
    expect((await ask("DELETE", revokePath)).body.revoked).toBe(2);
    const $unset = { nicNumber: 1, dateOfBirth: 1 };
    await Employees.collection.updateOne({ _id: employee._id }, { $unset });
    expect(await ask("POST", path, { taxYear: 2025, channel: "whatsapp" })).toMatchObject({
      status: 422,
      body: { code: "NO_EMPLOYEE_FACTOR" },
    });
  });
});

describe("the PDF routes of the tax forms", () => {
  async function downloadBoth() {
    await pay("2026-03-27");
    await pay("2026-09-30");
    const paths = ["p45/pdf", "p60/pdf?taxYear=2025"];
    return Promise.all(paths.map((path) => ask("GET", `/employees/${employee.id}/${path}`)));
  }
  const auditedP60s = () =>
    Logs.countDocuments({ agentId: office.user._id, action: "employee.p60.generated" });

  test("name the file in ASCII", async () => {
    const answers = await downloadBoth();
    expect(answers.map(({ headers }) => headers.get("content-disposition"))).toEqual([
      'attachment; filename="Zo_ONeil_P45.pdf"',
      'attachment; filename="Zo_ONeil_P60_2025-26.pdf"',
    ]);
    expect(await auditedP60s()).toBe(1);
  });

  test.each([
    [{ CHROMIUM_PATH: "/none" }, 501, 501, "PDF_DEPS_MISSING"],
    [{ PUBLIC_VIEWER_SECRET: "another" }, 500, 503, "PDF_PAGE_FAILED"],
  ])("fail each in its own way with %j", async (settings, p45Status, p60Status, code) => {
    useSettings(settings);
    const [p45, p60] = await downloadBoth();
    expect([p45?.status, p45?.body.code]).toEqual([p45Status, undefined]);
    expect(p60).toMatchObject({ status: p60Status, body: { code } });
    expect(await auditedP60s()).toBe(0);
  });
});
