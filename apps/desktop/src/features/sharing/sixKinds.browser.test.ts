/** Each kind of document goes out by each of its ways, opens on the document site, and is revoked. */
/* oxlint-disable vitest/expect-expect -- the assertions are in expectSentOpenedAndRevoked */
import { readFile } from "node:fs/promises";
import { addFile } from "@quorvex/demo";
import { openPage } from "@quorvex/test-kit/browser";
import { DEMO_TODAY } from "@quorvex/server/test/wholeSystem/system";
import { readPdf } from "@quorvex/server/test/pdfFiles";
import { PDFDocument } from "@cantoo/pdf-lib";
import type { Page } from "playwright-core";
import { describe, expect, onTestFinished, test } from "vitest";
import { openCompanyFiles } from "../../../test/companyFiles.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { pick } from "../../../test/library.ts";
import type { ClientWindow } from "../../../test/window.ts";

// For the P60 the page's clock moves past the tax year's end, and the sign-in must still be valid then.
const desktop = setUpDesktop({ site: true, settings: { JWT_EXPIRES_IN: "730d" } });

/**
 * What the reader types where the sender chose the factor "UTR".
 */
const UTR = "2234567890";
const ITEMS = {
  email: "Send by email",
  whatsapp: "Send by WhatsApp",
  copy: "Copy link",
  revoke: "Revoke links",
};
/**
 * The same four ways as `ITEMS`, under the labels used for a form: "P45" gives "Email P45" and
 * "Revoke P45 links".
 */
const formItems = (form: string) => ({
  email: `Email ${form}`,
  whatsapp: `Send ${form} by WhatsApp`,
  copy: `Copy ${form} link`,
  revoke: `Revoke ${form} links`,
});

/**
 * Holds what differs between the kinds, so that one sequence of steps can test them all.
 */
interface Sharing {
  kind: string;
  app: ClientWindow;
  /** Brings up the dialog of one way, or for an employee's copied link does all of it. */
  start: (way: keyof typeof ITEMS) => Promise<void>;
  /** What the sender chooses for a company's document; an employee's opens with the NI number. */
  factor?: "UTR" | "An access code";
  /** Opens the links and the mailed PDF. */
  secret: string;
  /** Stands in the document, and nowhere on the unlock page. */
  text: string;
  /**
   * False where the menu has no way to copy a link; two links are then expected instead of three.
   */
  canCopy?: boolean;
}

/** A mail with an attachment waits for the server to start its printer, which is slow on a busy machine. */
const PRINT_TIMEOUT_MS = 180_000;

async function open(path: string): Promise<ClientWindow> {
  // `copiedLink` reads the clipboard back, so the window needs leave to read as well as to write.
  const app = await desktop.open(path, { permissions: ["clipboard-read", "clipboard-write"] });
  app.page.setDefaultTimeout(PRINT_TIMEOUT_MS);
  return app;
}

/**
 * Without a `factor` the sender has nothing to choose. An access code is typed in lower case,
 * "oak47110", while the reader later enters "OAK47110", so the test also shows that case doesn't
 * matter.
 */
async function protect({ app, factor, secret }: Sharing): Promise<void> {
  if (factor) await app.page.getByRole("radio", { name: factor }).check();
  if (factor === "An access code") await app.enter({ "Access code": secret.toLowerCase() });
}

async function mail(sharing: Sharing, delivery: "A protected link" | "A PDF with a password") {
  const { app, kind } = sharing;
  // The address comes from the kind, so the waiting mail is found by its recipient. Both mails of
  // a kind share it, so each must be fetched before the next is sent.
  const to = `${kind}@reader.example`;
  await sharing.start("email");
  await app.enter({ To: to });
  await app.page.getByRole("radio", { name: delivery }).check();
  await protect(sharing);
  await app.button("Send").click();
  await app.toast(to);
  return desktop.system.mail.next(to);
}

async function whatsappLink(sharing: Sharing): Promise<string> {
  const { app } = sharing;
  await sharing.start("whatsapp");
  await app.enter({ "Mobile number": "07700 900123" });
  await protect(sharing);
  await app.button("Open WhatsApp").click();
  // Searches the recorded shell calls as JSON. The typed number must have become 447700900123, and
  // the text ends at the JSON string's closing quote, since a quote inside the message would be
  // encoded as %22.
  const sent = async () =>
    /whatsapp:\/\/send\?phone=447700900123&text=([^"]+)/u.exec(
      JSON.stringify(await app.shell()),
    )?.[1];
  // The address may be opened some time after the click, so this polls until it is recorded.
  await expect.poll(sent).toBeDefined();
  // The link is the message's last line. Decoding comes first, because the line breaks are encoded
  // too.
  return (
    decodeURIComponent((await sent()) ?? "")
      .split("\n")
      .at(-1) ?? ""
  );
}

async function copiedLink(sharing: Sharing): Promise<string> {
  const { app, factor } = sharing;
  await sharing.start("copy");
  await protect(sharing);
  // With a `factor` there is a dialog to submit and close. Without one, `start` has already copied
  // the link and only the toast is left to wait for.
  if (factor) await app.button("Create and copy link").click();
  await app.toast(/link copied/iu);
  if (factor) await app.button("Done").click();
  return app.page.evaluate(() => navigator.clipboard.readText());
}

/**
 * Shared by the tests of this file and only counted up, so two readers don't get the same address.
 */
let readers = 0;

/** Every reader has an address of their own, and so their own limits on the site. */
async function newReader({ app }: Sharing): Promise<Page> {
  const browser = app.page.context().browser();
  if (!browser) throw new Error("the window has no browser");
  const reader = await openPage(browser, {
    extraHTTPHeaders: { "x-forwarded-for": `198.20.0.${++readers}` },
  });
  // Registered as soon as the page is open, so it is closed even when the test fails later.
  onTestFinished(() => reader.close());
  return reader.page;
}

async function read(page: Page, url: string, { kind, secret, text }: Sharing): Promise<void> {
  await page.goto(url);
  await page.getByRole("heading", { name: "Confirm it’s you" }).waitFor();
  // The page before unlocking must not give away the document, not even in its markup.
  expect(await page.content()).not.toContain(text);
  await page.getByRole("textbox").fill(secret);
  await page.getByRole("textbox").press("Enter");
  // A stored file is offered as a download; the other kinds show their text on the page, and the
  // check ends there.
  if (kind !== "file") return page.getByRole("main").getByText(text).first().waitFor();
  // The wait starts together with the click; started afterwards, it could miss the download.
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("link", { name: "Download the file" }).click(),
  ]);
  expect((await readPdf(await readFile(await download.path()))).text).toContain(text);
  return undefined;
}

/**
 * Sends the item in each way, opens each result as a reader, then revokes the links. The order
 * matters: the links must have worked before their refusal proves anything.
 */
async function expectSentOpenedAndRevoked(sharing: Sharing): Promise<void> {
  const { app, secret, text, canCopy = true } = sharing;
  const pdf = (await mail(sharing, "A PDF with a password")).attachments[0]?.content ?? Buffer.of();
  expect((await readPdf(pdf, secret)).text).toContain(text);
  // The same PDF has to fail without its password, or the successful read above would prove no
  // protection.
  await expect(readPdf(pdf)).rejects.toThrow(/password/iu);

  const site = desktop.system.settings()["PUBLIC_DOCUMENT_VIEWER_URL"];
  const { links: mailed } = await mail(sharing, "A protected link");
  // A mail may hold other links, so the one on the document site is picked out. If there is none,
  // "" takes its place and opening it fails.
  const links = [
    mailed.find((url) => url.startsWith(`${site}/`)) ?? "",
    await whatsappLink(sharing),
  ];
  if (canCopy) links.push(await copiedLink(sharing));
  // Each way must make a link of its own, so no two may be equal.
  expect(new Set(links).size).toBe(links.length);

  const page = await newReader(sharing);
  for (const url of links) await read(page, url, sharing);

  await sharing.start("revoke");
  await app.button("Revoke links").click();
  // The count covers links only: three, or two where copying is left out. The mailed PDF isn't
  // among them.
  await app.toast(`${links.length} links revoked`);
  // The same reader, who has unlocked them all.
  for (const url of links) {
    // Having unlocked a link earlier must not keep it open after it is revoked.
    await page.goto(url);
    await page.waitForURL("**/error/not-found");
  }
}

// The limit applies to each test and has to leave room for several slow steps, each of which may
// take up to `PRINT_TIMEOUT_MS`.
describe("sent, opened and revoked", { timeout: 600_000 }, () => {
  test("a library document", async () => {
    const [{ api }, { companyId: company }] = await Promise.all([
      desktop.session(),
      desktop.demo(),
    ]);
    await desktop.switchOn(["document"]);
    await api.call("POST", "/documents", {
      title: "Terms",
      type: "contract",
      company,
      html: "<p>Fees are due monthly</p>",
    });
    const app = await open("/documents");
    const start: Sharing["start"] = (way) => pick(app, "Actions for Terms", ITEMS[way]);
    await expectSentOpenedAndRevoked({
      kind: "document",
      app,
      start,
      factor: "UTR",
      secret: UTR,
      text: "Fees are due monthly",
    });
  });

  test("a stored file", async () => {
    const [{ api }, { companyId }] = await Promise.all([desktop.session(), desktop.demo()]);
    // A PDF with one known line of text, so that the mailed and the downloaded copy can both be
    // recognised by it.
    const pdf = await PDFDocument.create();
    pdf.addPage().drawText("Insured until May", { x: 50, y: 700 });
    const upload = {
      pool: "documents",
      companyId,
      originalName: "Cover.pdf",
      mime: "application/pdf",
    } as const;
    await addFile(api, upload, new Uint8Array(await pdf.save()));
    await desktop.switchOn(["files"]);
    const app = await open("/companies");
    await openCompanyFiles(app, "Pennine Joinery Ltd");
    const start: Sharing["start"] = (way) => pick(app, "Actions for Cover.pdf", ITEMS[way]);
    await expectSentOpenedAndRevoked({
      kind: "file",
      app,
      start,
      factor: "An access code",
      secret: "OAK47110",
      text: "Insured until May",
      canCopy: false,
    });
  });

  test("a payslip", async () => {
    const app = await open(`/payroll/${(await desktop.demo()).companyId}`);
    await pick(app, "Actions for the pay run of 28/09/2026", "Payslips");
    const start: Sharing["start"] = (way) => pick(app, "Payslip actions: Amara Okafor", ITEMS[way]);
    await expectSentOpenedAndRevoked({
      kind: "payslip",
      app,
      start,
      secret: "AB100101A",
      text: "£5,050.00",
    });
  });

  test("a pay run's summary", async () => {
    const app = await open(`/payroll/${(await desktop.demo()).companyId}`);
    await app.page
      .getByRole("row", { name: /^28\/09\/2026/u })
      .getByText("28/09/2026")
      .click();
    // Only the label for mailing differs in this menu; the other three are the usual ones.
    const items = { ...ITEMS, email: "Email the summary" };
    const start: Sharing["start"] = (way) => pick(app, "Share", items[way]);
    await expectSentOpenedAndRevoked({
      kind: "payrun",
      app,
      start,
      factor: "UTR",
      secret: UTR,
      text: "Amara Okafor",
    });
  });

  test("a P45", async () => {
    const app = await open(`/employees/${(await desktop.demo()).companyId}`);
    // Daniel Price has left, so his row is looked for under the leavers.
    await app.page.getByRole("radio", { name: /^Leavers/u }).click();
    const start: Sharing["start"] = (way) =>
      pick(app, "Actions for Daniel Price", formItems("P45")[way]);
    await expectSentOpenedAndRevoked({
      kind: "p45",
      app,
      start,
      secret: "AB100111A",
      text: "Daniel",
    });
  });

  test("a P60", async () => {
    // The 2026-27 tax year ends on 5 April 2027, so this date is the first month in which its P60
    // can be expected.
    await desktop.system.restart("2027-04-20");
    // Puts the clock back for whatever runs next, with a limit of its own because a restart can be
    // slow.
    onTestFinished(() => desktop.system.restart(DEMO_TODAY), 300_000);
    const app = await open(`/employees/${(await desktop.demo()).companyId}`);
    const next = { email: "Write the email", whatsapp: "Continue to WhatsApp", copy: "Copy link" };
    // The P60 actions first open a dialog with a button to go on, named differently for each way.
    // Revoking has no such step.
    async function start(way: keyof typeof ITEMS) {
      await pick(app, "Actions for Tom Bailey", formItems("P60")[way]);
      if (way !== "revoke") await app.button(next[way]).click();
    }
    await expectSentOpenedAndRevoked({
      kind: "p60",
      app,
      start,
      secret: "AB100102A",
      text: "Bailey",
    });

    await pick(app, "Actions for Tom Bailey", "Download P60");
    const [file] = await Promise.all([
      app.page.waitForEvent("download", { timeout: 120_000 }),
      app.button("Download P60").click(),
    ]);
    expect(file.suggestedFilename()).toBe("Tom_Bailey_P60_2026-27.pdf");
    // The dialog must be gone before the next clicks, or it would still cover the page.
    await app.page.getByRole("dialog").waitFor({ state: "detached" });

    // The refusal of a download arrives as bytes.
    app.allowProblem(/4\d\d GET .*p60/u);
    // A leaver gets no P60, so this download must fail, and the reason has to reach the user as
    // readable text.
    await app.page.getByRole("radio", { name: /^Leavers/u }).click();
    await pick(app, "Actions for Daniel Price", "Download P60");
    await app.button("Download P60").click();
    await app.toast("they get a P45 and no P60");
  });
});
