/** The six shares, from the request to the mail that arrives, its link and its PDF. */
import { spawnSync } from "node:child_process";
import { randomBytes } from "node:crypto";
import { PDFDocument, PDFName, PDFString } from "@cantoo/pdf-lib";
import { builtSiteServer, type Site, startSite } from "../../../../test/wholeSystem/site.ts";
import type { CaughtMail } from "@quorvex/mail-catcher";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import {
  type AccountMailServer,
  allowLocalPorts,
  startAccountMailServer,
  trustAccountMailServers,
} from "../../../../test/accountMailServer.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { startTestMail, type TestMail } from "../../../../test/mail.ts";
import {
  startTestStore,
  type TestStore,
  type TestUpload,
  uploadFile,
} from "../../../../test/objectStore.ts";
import { readPdf } from "../../../../test/pdfFiles.ts";
import { freePort } from "../../../../test/redis.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";
import { TEST_VALUES } from "../../../../test/settings.ts";
import { EmailOutbox } from "../../../records/core/emailOutbox.ts";
import { Logs } from "../../../records/core/logs.ts";
import { Documents } from "../../../records/documents/documents.ts";
import { Files } from "../../../records/documents/files.ts";
import { PublicLinks } from "../../../records/documents/publicLinks.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { PayRunDocuments } from "../../../records/payRuns/payRunDocuments.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { encryptPdf } from "../../pdf/encryptPdf.ts";
import { closePrinter } from "../../pdf/printPdf.ts";

const NI = "JK654321D";
const DOB = "1987-06-05";
const DOB_PASSWORD = "05061987";
const COMPANY_NO = "SC765432";
const UTR = "9182736450";
const CODE = "OTTER7734X";
const SECRETS = new RegExp([NI, DOB, DOB_PASSWORD, COMPANY_NO, UTR, CODE].join("|"), "iu");
const TO = "reader@example.com";

let api: TestApi;
let mail: TestMail;
let ownServer: AccountMailServer;
let store: TestStore;
let site: Site;
let office: SignedInOwner;
let employee: EmployeeRecord;

/** A call that the document site makes for a visitor. */
function asSite(action: string, body: object) {
  const token = TEST_VALUES.PUBLIC_VIEWER_SECRET;
  return api.call("POST", `/internal/public-links/${action}`, { token, body });
}

beforeAll(async () => {
  [mail, ownServer, store] = await Promise.all([
    startTestMail(),
    startAccountMailServer("ssl"),
    startTestStore(),
  ]);
  await builtSiteServer();
  const sitePort = await freePort();
  api = await startTestApi({
    ...mail.settings,
    ...store.settings,
    ...allowLocalPorts(ownServer.smtpPort),
    PUBLIC_DOCUMENT_VIEWER_URL: `http://127.0.0.1:${sitePort}`,
    // A busy machine needs longer for the mail of 30 MB.
    SMTP_TIMEOUT_MS: "120000",
  });
  site = await startSite({ port: sitePort, apiUrl: api.url });
});
afterAll(async () => {
  await closePrinter();
  await Promise.all([api, mail, ownServer, store, site].map((server) => server.stop()));
});
beforeEach(async () => {
  await api.database.clear();
  office = await signedIn("agent");
  const references = { payeReference1: "123", payeReference2: "A246" };
  const details = { companyNo: COMPANY_NO, utrNumber: UTR, taxNumber: `UTR ${UTR}` };
  await office.company.updateOne({ ...references, ...details });
  employee = await makeEmployee(office.company, {
    lastName: "Baker",
    email: "joan@example.com",
    nicNumber: NI,
    dateOfBirth: new Date(DOB),
    taxCode: "1257L",
    leavingDetails: { status: true, dateOfLeaving: new Date("2026-10-02") },
  });
  const figuresToDate = { taxablePay: 12_000, totalTax: 10 };
  const leavingDetails = { dateOfLeaving: "2026-10-02" };
  const payrolls = [{ employee, payment: { taxCode: "1257L" }, figuresToDate, leavingDetails }];
  for (const payDate of ["2026-03-27", "2026-09-30"]) {
    await makePayRun(office.company, { payDate, payrolls, submissionStatus: "accepted" });
  }
});

function share(kind: string, fields: object, token = office.token) {
  const body = {
    to: TO,
    subject: "{{documentTitle}}",
    body: "<p>Hello</p>",
    lang: "tr",
    ...fields,
  };
  return api.call("POST", `/emails/${kind}-share`, { token, body });
}

async function pdfWith(text: string): Promise<Buffer> {
  const pdf = await PDFDocument.create();
  pdf.addPage().drawText(text);
  return Buffer.from(await pdf.save({ useObjectStreams: false }));
}

async function fileOf(upload: TestUpload = {}) {
  const pdf = { originalName: "Contract.PDF", mime: "application/pdf" };
  const content = await pdfWith("Signed contract");
  const { _id } = await uploadFile(api, office.token, { ...pdf, content, ...upload });
  return { fileId: _id, protection: { type: "code", code: CODE } };
}

async function documentOf(html = "<p>Offer of work</p>") {
  const { _id } = office.user;
  const owner = { agentId: _id, ownerId: _id, ownerType: "agent", ownerName: "Ada" } as const;
  const { id } = await Documents.create({
    ...owner,
    company: office.company._id,
    title: "Offer",
    html,
  });
  return { documentId: id, html: "", protection: { type: "companyNumber" } };
}

async function payRun() {
  const company = office.company._id;
  const { _id: batch, payDate } = await PayrollBatches.findOne({
    company,
    year: 2026,
    month: 9,
  }).orFail();
  const summary = { title: "September", html: "<p>Total cost</p>", payDate };
  const { id } = await PayRunDocuments.create({
    batch,
    company,
    agentId: office.user._id,
    ...summary,
  });
  return { payRunDocId: id, protection: { type: "utr" } };
}

async function payslip() {
  const { id } = await Payrolls.findOne({ employee: employee._id, month: 9 }).orFail();
  return { payrollId: id, payslipHtml: "<p onclick=x()>Net pay</p>", passwordMethod: "dob" };
}

const KINDS = [
  {
    kind: "document",
    fields: documentOf,
    unlock: { method: "companyNumber", value: COMPANY_NO },
    pdf: { filename: /^Offer\.pdf$/u, password: COMPANY_NO, text: "Offer of work" },
  },
  {
    kind: "payrun",
    fields: payRun,
    unlock: { method: "utr", value: UTR },
    pdf: { filename: /^Pay-run-2026-09-30\.pdf$/u, password: UTR, text: "Total cost" },
    audit: "payroll.batch.shared",
  },
  {
    kind: "payslip",
    fields: payslip,
    unlock: { method: "dob", value: DOB },
    pdf: { filename: /^Payslip _ .+\.pdf$/u, password: DOB_PASSWORD, text: "Net pay" },
    audit: "payroll.payslip.shared",
  },
  {
    kind: "p45",
    fields: () => Promise.resolve({ employeeId: employee.id, passwordMethod: "ni" }),
    unlock: { method: "ni", value: NI },
    pdf: { filename: /^Joan_Baker_P45\.pdf$/u, password: NI, text: "Baker" },
    audit: "employee.p45.shared",
  },
  {
    kind: "p60",
    fields: () =>
      Promise.resolve({ employeeId: employee.id, taxYear: 2025, passwordMethod: "dob" }),
    unlock: { method: "ni", value: NI },
    pdf: { filename: /^Joan_Baker_P60_2025-26\.pdf$/u, password: DOB_PASSWORD, text: "Baker" },
    audit: "employee.p60.shared",
  },
  {
    kind: "file",
    fields: fileOf,
    unlock: { method: "code", value: CODE },
    pdf: { filename: /^Contract\.pdf$/u, password: CODE, text: "Signed contract" },
  },
];

const tokenIn = ({ links }: CaughtMail) => links[0]?.split("/").at(-1) ?? "";

/** The status that a visitor gets for the mail's link after giving this answer. */
async function visit(received: CaughtMail, answer: object): Promise<number> {
  const { viewType } = await PublicLinks.findOne({ agentId: office.user._id }).orFail();
  const link = { token: tokenIn(received), expectedType: viewType };
  const { grant } = (await asSite("unlock", { ...link, ...answer })).body as { grant?: string };
  return (await asSite("view", { ...link, grant })).status;
}

/** Null when Poppler can't open the PDF with this password. */
function textOfPdf(input: Buffer | undefined, password: string): string | null {
  const { status, stdout } = spawnSync("pdftotext", ["-upw", password, "-", "-"], { input });
  return status === 0 ? stdout.toString() : null;
}

const countOfOffice = async () => ({
  links: await PublicLinks.countDocuments({ agentId: office.user._id }),
  rows: await EmailOutbox.countDocuments({ agentId: office.user._id }),
});

describe.each(KINDS)("a $kind share", ({ kind, fields, unlock, pdf, audit }) => {
  /** Tries to smuggle the secrets in by variables, and checks that they appear nowhere. */
  async function shareBy(delivery: string): Promise<CaughtMail> {
    const printed = (["log", "warn", "error"] as const).map((level) => vi.spyOn(console, level));
    const answer = await share(kind, {
      ...(await fields()),
      delivery,
      subject: "{{documentTitle}} {{documentLink}} {{employeeNiNumber}}",
      body: "<p>{{employeeNiNumber}} {{companyNo}} {{companyTaxNo}}</p>",
      templateId: "malformed",
    });
    expect(answer.body).toMatchObject({ success: true, status: "sent", delivery });
    const received = await mail.next(TO);
    const rows = await EmailOutbox.find({ agentId: office.user._id }).lean();
    const logs = await Logs.find({ agentId: office.user._id, action: /shared$|^email/u }).lean();
    const traces = [received.html, received.text, received.subject, rows, logs];
    expect(JSON.stringify([traces, printed.map((spy) => spy.mock.calls)])).not.toMatch(SECRETS);
    expect(JSON.stringify([received.subject, logs])).not.toContain("http:");
    expect(logs.map(({ action }) => action).toSorted()).toEqual([
      "email.sent",
      ...(audit ? [audit] : []),
    ]);
    return received;
  }

  test("by link opens with the right detail only", async () => {
    const received = await shareBy("link");
    expect(received.attachments).toEqual([]);
    expect(await visit(received, { ...unlock, value: "1999-01-01" })).not.toBe(200);
    expect(await visit(received, unlock)).toBe(200);
  });

  test("as a PDF opens with its password only", async () => {
    const [attachment] = (await shareBy("attachment")).attachments;
    expect(attachment?.filename).toMatch(pdf.filename);
    expect(textOfPdf(attachment?.content, pdf.password)).toContain(pdf.text);
    expect(textOfPdf(attachment?.content, "")).toBeNull();
    expect(await countOfOffice()).toEqual({ links: 0, rows: 1 });
  });

  test("makes no link and no row for a bad recipient or for a stranger", async () => {
    const item = await fields();
    const answer = await share(kind, { ...item, bcc: "a@b.example\nBcc: c@d.example" });
    expect(answer).toMatchObject({ status: 400, body: { code: "EMAIL_RECIPIENT_INVALID" } });
    const byStranger = await share(kind, item, (await signedIn("agent")).token);
    expect([403, 404]).toContain(byStranger.status);
    expect(await countOfOffice()).toEqual({ links: 0, rows: 0 });
  });
});

test.each<[kind: string, fields: () => Promise<object>, change: object, refusal: object]>([
  ["payslip", payslip, { payrollId: "", subject: "" }, { message: "payrollId zorunlu" }],
  ["payslip", payslip, { payslipHtml: "<iframe></iframe>" }, { message: "payslipHtml zorunlu" }],
  ["payslip", payslip, { to: [], cc: TO }, { message: "to zorunlu (boş array veya null)" }],
  ["payslip", payslip, { body: "<div>".repeat(300) }, { code: "HTML_TOO_COMPLEX" }],
  ["payslip", payslip, { body: "x".repeat(500_001) }, { code: "TEXT_TOO_LONG" }],
  ["payslip", payslip, { body: "{{currentDate}}".repeat(30_000) }, { code: "TEXT_TOO_LONG" }],
  ["payslip", payslip, { subject: "x".repeat(501) }, { code: "TEXT_TOO_LONG" }],
  [
    "payslip",
    payslip,
    { delivery: "attachment", passwordMethod: "" },
    { code: "PASSWORD_METHOD_REQUIRED" },
  ],
  ["payrun", payRun, { protection: null }, { code: "FACTOR_REQUIRED" }],
  ["payrun", payRun, { protection: { type: "code", code: "a" } }, { code: "CODE_INVALID" }],
  ["document", () => documentOf(""), { delivery: "attachment" }, { code: "PDF_NO_CONTENT" }],
  [
    "document",
    documentOf,
    { delivery: "attachment", html: "<div>".repeat(300) },
    { code: "HTML_TOO_COMPLEX" },
  ],
])("a %s share is refused (case %#)", async (kind, fields, change, body) => {
  expect(await share(kind, { ...(await fields()), ...change })).toMatchObject({
    status: 400,
    body,
  });
  expect(await countOfOffice()).toEqual({ links: 0, rows: 0 });
});

test("a stored file that can't be encrypted is never attached", async () => {
  const sound = await pdfWith("Secret");
  const huge = await fileOf();
  // Each dictionary takes fifty times its size in memory. The file isn't damaged, and isn't called so.
  const tooManyObjects = `%PDF-1.7\n1 0 obj\n[${"<<>>".repeat(3_000_000)}]\nendobj\n`;
  await Files.updateOne({ _id: huge.fileId }, { size: 26 * 1024 * 1024 });
  const cases: [object, string][] = [
    [await fileOf({ originalName: "photo.png", mime: "image/png" }), "ATTACHMENT_NOT_PDF"],
    [huge, "ATTACHMENT_TOO_LARGE"],
    [await fileOf({ content: tooManyObjects }), "ATTACHMENT_TOO_LARGE"],
    [await fileOf({ content: "No PDF at all" }), "ATTACHMENT_NOT_ENCRYPTABLE"],
    [await fileOf({ content: "%PDF-1.7\n%%EOF" }), "ATTACHMENT_NOT_ENCRYPTABLE"],
    [await fileOf({ content: sound.subarray(0, sound.length / 2) }), "ATTACHMENT_NOT_ENCRYPTABLE"],
    [await fileOf({ content: await encryptPdf(sound, "other") }), "ATTACHMENT_NOT_ENCRYPTABLE"],
  ];
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  for (const [file, code] of cases) {
    const answer = await share("file", { ...file, delivery: "attachment" });
    expect(answer).toMatchObject({ status: 400, body: { code } });
  }
  const reasons = warn.mock.calls.flatMap(([line]) => /isn't encrypted: (.*)/u.exec(line) ?? []);
  expect(reasons).toContainEqual(expect.stringMatching(/^No|^Failed.*No PDF header/u));
  expect(reasons).toContainEqual(expect.stringMatching(/^Input document .* is encrypted/u));
  expect((await countOfOffice()).rows).toBe(0);
});

test("a large PDF of pictures is encrypted and sent", async () => {
  const scan = await PDFDocument.create();
  const { context } = scan;
  for (let page = 0; page < 3; page += 1) {
    const picture = context.register(context.stream(randomBytes(8 * 1024 * 1024)));
    scan.addPage().node.set(PDFName.of("Scan"), picture);
  }
  const content = Buffer.from(await scan.save());
  const answer = await share("file", { ...(await fileOf({ content })), delivery: "attachment" });
  expect(answer).toMatchObject({ status: 200 });
  const input = (await mail.next(TO)).attachments[0]?.content ?? Buffer.of();
  expect(input.length).toBeGreaterThan(content.length);
  expect((await readPdf(input, CODE)).pages).toBe(3);
});

test("a stored PDF's form values are encrypted too, and survive", async () => {
  const form = await PDFDocument.create();
  const field = form.getForm().createTextField("salary");
  field.addToPage(form.addPage());
  field.acroField.dict.set(PDFName.of("V"), PDFString.of("GBP 54000"));
  await share("file", {
    ...(await fileOf({ content: Buffer.from(await form.save()) })),
    delivery: "attachment",
  });
  const input = (await mail.next(TO)).attachments[0]?.content ?? Buffer.of();
  expect(input.includes("GBP 54000")).toBe(false);
  const opened = await PDFDocument.load(input, { password: CODE });
  expect(opened.getForm().getTextField("salary").getText()).toBe("GBP 54000");
});

test("only an attached file counts as a download, and only a linked payslip is stored", async () => {
  const [file, slip] = [await fileOf(), await payslip()];
  const state = async (delivery: string) => {
    await share("file", { ...file, delivery, to: "other@example.com" });
    await share("payslip", { ...slip, delivery, to: "other@example.com" });
    const { downloadCount } = await Files.findById(file.fileId).orFail();
    return [downloadCount, (await Payrolls.findById(slip.payrollId))?.payslipHtml ?? null];
  };
  expect(await state("attachment")).toEqual([1, null]);
  expect(await state("link")).toEqual([1, "<p>Net pay</p>"]);
});

test("the variables take another company only if the user may use it", async () => {
  await office.company.updateOne({ taxNumber: "GB123456789" });
  const body = "<p>[{{companyName}}|{{employeeName}}|{{companyTaxNo}}] {{documentLink}}</p>";
  await share("payslip", { ...(await payslip()), body });
  const own = await mail.next(TO);
  expect(own.text).toContain(`[${office.company.companyName}|Joan Baker|GB123456789]`);
  expect(own.links).toHaveLength(1);

  const { company } = await signedIn("agent");
  const foreign = { companyId: company.id, employeeId: (await makeEmployee(company)).id };
  await share("payslip", { ...(await payslip()), body, ...foreign });
  expect((await mail.next(TO)).text).toContain("[||]");
});

test("a tax form has a default recipient, subject and body", async () => {
  const blank = { employeeId: employee.id, taxYear: "2025", to: [], subject: " ", body: "" };
  await share("p60", blank);
  const { subject, text } = await mail.next("joan@example.com");
  expect(subject).toBe("P60 2025-26 — Joan Baker");
  expect(text).toContain(
    "the P60 end of year certificate for the tax year 2025-26 for Joan Baker.",
  );

  await Employees.updateOne({ _id: employee._id }, { email: "" });
  const message = "Alıcı e-posta yok (to veya çalışan e-postası)";
  expect(await share("p45", blank)).toMatchObject({ status: 400, body: { message } });
});

test("a link mail that the account's server refused is sent again from the outbox", async () => {
  await trustAccountMailServers();
  const { token } = office;
  await api.call("POST", "/mail-settings/smtp/verify", { token, body: ownServer.input });
  ownServer.refuse("mailbox full");
  const failed = await share("payslip", await payslip());
  expect(failed.body).toMatchObject({ code: "TENANT_SMTP_FAILED", smtpCode: "SMTP_REJECTED" });

  ownServer.refuse();
  const { outboxId } = failed.body as { outboxId: string };
  const retried = await api.call("POST", `/emails/${outboxId}/retry`, { token });
  expect(retried.body).toMatchObject({ transport: "tenant" });
  expect(await visit(await ownServer.next(TO), { method: "ni", value: NI })).toBe(200);

  const viaQuorvex = await share("payslip", { ...(await payslip()), transportOverride: "system" });
  expect(viaQuorvex.body).toMatchObject({ transport: "system" });
  expect((await mail.next(TO)).headers.from).toContain("via Quorvex");
});
