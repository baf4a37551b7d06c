import { execFileSync } from "node:child_process";
import { RENDER_COOKIE } from "@quorvex/contracts/publicLink";
import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import express from "express";
import { Types } from "mongoose";
import { errors, type Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { colourAt, readPdf, showEncryption } from "../../../test/pdfFiles.ts";
import { signedIn } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { type ListeningServer, listen } from "../../platform/requests/httpServer.ts";
import { SharedBrowser } from "./chromium.ts";
import { docName, type DocumentReference, pdfFor, renderP60Pdf } from "./documentPdf.ts";
import { encryptPdf } from "./encryptPdf.ts";
import {
  buildPage,
  lockDownPage,
  LOCKED_ARGS,
  UNSANDBOXED_ARGS,
  withoutWebPictures,
} from "./lockedPage.ts";
import { closeBrowsers, printHtml, printUrl } from "./printPages.ts";
import { closePrinter, generatePdfFromHtml, generatePdfFromUrl } from "./printPdf.ts";

const account = "an office";

let api: TestApi;
let token: string;
let site: ListeningServer;
let siteUrl: string;
let connections = 0;
let requests = 0;

beforeAll(async () => {
  api = await startTestApi();
  ({ token } = await signedIn("agent"));
  const pages = express()
    .get("/sheet", (req, res) => res.send(`<p class="sheet">${req.get("cookie") ?? "none"}</p>`))
    .get("/pfile/render/:id", (req, res) =>
      res.send(
        `<p class="p60-sheet">${req.params.id} ${/^\w+/u.exec(req.get("cookie") ?? "")?.[0]}</p>`,
      ),
    )
    .get("/refused", (_req, res) => res.status(404).send('<p class="sheet">No</p>'))
    .get("/blank", (_req, res) => res.status(500).end())
    .get("/hangs", () => undefined);
  site = await listen(pages, 0, "127.0.0.1");
  site.server.on("connection", () => (connections += 1));
  site.server.on("request", () => (requests += 1));
  siteUrl = `http://127.0.0.1:${site.port}`;
});
afterAll(async () => {
  await Promise.all([closePrinter(), closeBrowsers()]);
  await Promise.all([api.stop(), site.stop()]);
});
beforeEach(() => {
  loadTestSettings();
  connections = 0;
  requests = 0;
});

describe("/pdfdownload", () => {
  test("prints styled, with £ and Turkish letters", async () => {
    const html = '<div class="h-40 bg-[#ff0000]"></div><p>£1,200 Şükrü Işık ğİç</p>';
    const response = await fetch(`${api.url}/pdfdownload`, {
      method: "POST",
      headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
      body: JSON.stringify({ html }),
    });
    const pdf = Buffer.from(await response.arrayBuffer());
    expect(Object.fromEntries(response.headers)).toMatchObject({
      "content-type": "application/pdf",
      "content-disposition": 'attachment; filename="dokuman.pdf"',
      "content-length": String(pdf.length),
      "cache-control": "no-store",
    });
    const { text, ...layout } = await readPdf(pdf);
    expect([text.trim(), layout]).toEqual([
      "£1,200 Şükrü Işık ğİç",
      { pages: 1, paper: "A4 portrait" },
    ]);
    const [inBox, inMargin] = [await colourAt(pdf, 300, 150), await colourAt(pdf, 300, 80)];
    expect([inBox, inMargin]).toEqual(["255,0,0", "255,255,255"]);
  });

  test.each([
    ["no text", 7, {}, 400, { error: "HTML content is required." }],
    ["too deep", "<div>".repeat(5_000), {}, 400, { code: "HTML_TOO_COMPLEX" }],
    ["too long", '<p style="height:940000px">A</p>', {}, 400, { code: "HTML_TOO_COMPLEX" }],
    [
      "too many sheets",
      '<p style="break-after:page">A</p>'.repeat(1_001),
      {},
      400,
      { code: "HTML_TOO_COMPLEX" },
    ],
    ["too slow", "<p>A</p>", { PDF_PRINT_TIMEOUT_MS: "1" }, 400, { code: "HTML_TOO_COMPLEX" }],
    [
      "no browser",
      "<p>A</p>",
      { CHROMIUM_PATH: "/none" },
      500,
      { error: "Failed to generate PDF" },
    ],
  ])("refuses: %s", async (_name, html, settings, status, body) => {
    loadTestSettings(settings);
    const answer = await api.call("POST", "/pdfdownload", { token, body: { html } });
    expect(answer).toMatchObject({ status, body });
  });
});

describe("a payslip of several pages", () => {
  const today = (lines: number) => {
    const line = { kind: "overtime", code: "OT", hours: 1, rate: 10, amount: 10 } as const;
    const hourLines = Array.from({ length: lines }, () => line);
    const payroll = { salary: 2000, netSalary: 1234.56, payment: { hourLines } };
    return generatePayslipHtmlString({ payroll, employee: { firstName: "Ada", lastName: "Low" } });
  };
  const earlier = (lines: number) =>
    `<table><tr><td><p style="height:${lines * 30}px"></p></td></tr>
    <tr><td><div style="padding:14px">Net pay<div style="font-size:20px">£1,234.56</div></div></td></tr></table>`;

  test.each([
    ["now", today, [6, 7, 8]],
    ["stored by an earlier release", earlier, [15, 16, 17, 18]],
  ])("the totals never break between two pages: %s", async (_name, htmlOf, lengths) => {
    const pages = new Set<number>();
    for (const lines of lengths) {
      const html = htmlOf(lines);
      const { buffer } = await pdfFor({ kind: "payslip", html }, account);
      const pdf = await readPdf(buffer);
      pages.add(pdf.pages);
      expect(pdf.text.split("\f").find((page) => /net pay/iu.test(page))).toContain("£1,234.56");
    }
    // With one page or two, the totals were near the end of a page.
    expect([...pages]).toEqual([1, 2]);
  });

  test("each page names the employee", async () => {
    const { buffer } = await pdfFor({ kind: "payslip", html: today(20) }, account);
    const { text } = await readPdf(buffer);
    const named = text
      .split("\f")
      .filter(Boolean)
      .map((page) => page.includes("Ada Low"));
    expect(named).toEqual([true, true]);
  });
});

describe("a page that is slow to load", () => {
  type SetContent = Page["setContent"];
  const browser = new SharedBrowser(LOCKED_ARGS);
  afterAll(() => browser.close());

  /** Prints one page with a changed `setContent`. */
  function printWith(
    change: (original: SetContent) => SetContent,
    text = "Net pay £5",
  ): Promise<Buffer> {
    const withPage = browser.withPage.bind(browser);
    vi.spyOn(SharedBrowser.prototype, "withPage").mockImplementationOnce((work) =>
      withPage((page) => {
        page.setContent = change(page.setContent.bind(page));
        return work(page);
      }),
    );
    return printHtml(`<p>${text}</p>`);
  }

  test("is printed after the time limit only if its content has been parsed", async () => {
    const timingOut = (isParsed: boolean) =>
      printWith((setContent) => async (html) => {
        if (isParsed) await setContent(html);
        throw new errors.TimeoutError("not settled");
      });
    await expect(timingOut(false)).rejects.toThrow("not settled");
    expect((await readPdf(await timingOut(true))).text.trim()).toBe("Net pay £5");
  });

  test("never waits for a picture from the web", async () => {
    let printed = "";
    await printWith(
      (setContent) => (html, options) => {
        printed = html;
        return setContent(html, options);
      },
      'Logo: <img src="https://example.com/a.png" alt="A">',
    );
    expect(printed).toContain('<p>Logo: <img alt="A"></p>');
  });

  test("isn't printed blank because the network is still idle", async () => {
    const pdf = await printWith((setContent) => (html, options) => {
      const isIdleAtOnce = options?.waitUntil === "networkidle";
      return setContent(html, { ...options, ...(isIdleAtOnce && { waitUntil: "commit" }) });
    });
    expect((await readPdf(pdf)).text.trim()).toBe("Net pay £5");
  });
});

test.each([
  ['<img alt="a > b" src="https://example.com/a.png" width="9">', '<img alt="a > b" width="9">'],
  ['<img src="data:image/png;base64,AA==">', null],
  ['<p title="<img src=">Write <b>src="https://example.com/a.png"</b></p>', null],
  ['<a href="https://example.com">src="https://example.com"</a>', null],
])("the print copy of %s", (html, copy) => {
  expect(withoutWebPictures(html)).toBe(copy ?? html);
});

describe("a hostile document", () => {
  const hostile = () => `
    <link rel="stylesheet" href="${siteUrl}/a"><style>@import "${siteUrl}/b";</style>
    <p style="background:url(${siteUrl}/c)" class="bg-[url(${siteUrl}/d)]">Text</p>
    <img src="${siteUrl}/e"><iframe src="${siteUrl}/f"></iframe><iframe src="file:///etc/passwd"></iframe>
    <script>fetch("${siteUrl}/g"); new WebSocket("${siteUrl.replace("http", "ws")}")</script>`;

  test("prints without a single connection", async () => {
    const refresh = `<meta http-equiv="refresh" content="0;url=${siteUrl}/sheet">`;
    const { text } = await readPdf(await generatePdfFromHtml(hostile() + refresh, { account }));
    expect([text.trim(), connections]).toEqual(["Text", 0]);
  });

  // Chromium opens an empty connection for a frame before any policy applies; only the proxy stops that.
  test.each([
    ["no layer (the control)", UNSANDBOXED_ARGS, false, { connects: true, asks: true }],
    ["the dead proxy alone", LOCKED_ARGS, false, { connects: false, asks: false }],
    ["the page's lock alone", UNSANDBOXED_ARGS, true, { asks: false }],
  ])("unsanitised, with %s", async (_name, args, isPageLocked, expected) => {
    const browser = new SharedBrowser(args);
    await browser.withPage(async (page) => {
      if (isPageLocked) await lockDownPage(page);
      const html = isPageLocked ? buildPage(hostile()) : hostile();
      await page.setContent(html, { waitUntil: "load" });
    });
    await browser.close();
    expect({ connects: connections > 0, asks: requests > 0 }).toMatchObject(expected);
  });
});

describe("printing a page", () => {
  const textOf = async (pdf: Promise<Buffer>) => (await readPdf(await pdf)).text.trim();

  test.each([
    ["/refused", ".sheet", "page status 404"],
    ["/blank", ".sheet", "page status 500"],
    ["/sheet", ".other", ".other missing"],
  ])("%s with %s fails", async (path, requireSelector, why) => {
    await expect(
      generatePdfFromUrl(siteUrl + path, { account, requireSelector }),
    ).rejects.toMatchObject({
      code: "PDF_PAGE_FAILED",
      message: `generatePdfFromUrl: ${why}`,
    });
  });

  test("a P60 is printed from the site's address for printing, to which its grant is sent", async () => {
    loadTestSettings({
      PUBLIC_DOCUMENT_VIEWER_URL: "https://docs.quorvex.invalid",
      PRINT_DOCUMENT_VIEWER_URL: `${siteUrl}/`,
    });
    const p60 = { _id: new Types.ObjectId(), company: new Types.ObjectId() };
    expect(await textOf(renderP60Pdf(p60, account))).toBe(`${String(p60._id)} ${RENDER_COOKIE}`);
  });

  test("logs why the browser couldn't load a page", async () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    await expect(printUrl("https://docs.quorvex.invalid/", [])).rejects.toThrow("none");
    expect(warn.mock.calls.join()).toContain("net::ERR_NAME_NOT_RESOLVED");
  });

  test("waits its turn in a bounded queue, gets its cookies then, and shares them with nobody", async () => {
    loadTestSettings({ PDF_MAX_CONCURRENT: "1", PDF_MAX_QUEUE: "1" });
    let release = (): void => undefined;
    const released = new Promise<void>((resolve) => (release = resolve));
    const firstCookies = vi.fn(async () => {
      await released;
      return [{ name: "grant", value: "1", url: siteUrl }];
    });
    const secondCookies = vi.fn(() => Promise.resolve([]));
    const first = generatePdfFromUrl(`${siteUrl}/sheet`, { account, cookies: firstCookies });
    await expect.poll(() => firstCookies.mock.calls.length).toBe(1);
    const second = generatePdfFromUrl(`${siteUrl}/sheet`, { account, cookies: secondCookies });
    await expect(generatePdfFromHtml("<p>Third</p>", { account })).rejects.toMatchObject({
      code: "HTML_SANITIZE_BUSY",
      status: 503,
    });
    const body = { html: "<p>Fourth</p>" };
    expect(await api.call("POST", "/pdfdownload", { token, body })).toMatchObject({
      status: 503,
      body: { code: "HTML_SANITIZE_BUSY" },
    });
    expect(secondCookies).not.toHaveBeenCalled();
    release();
    expect([await textOf(first), await textOf(second)]).toEqual(["grant=1", "none"]);
  });

  test("isn't printed if nobody waits for it any more", async () => {
    loadTestSettings({ PDF_MAX_CONCURRENT: "1" });
    let release = (): void => undefined;
    const released = new Promise<void>((resolve) => (release = resolve));
    const cookies = () => released.then(() => []);
    const first = generatePdfFromUrl(`${siteUrl}/sheet`, { account, cookies });
    const closed = new AbortController();
    const second = generatePdfFromHtml("<p>Second</p>", { account, gone: closed.signal });
    closed.abort();
    release();
    await expect(second).rejects.toMatchObject({ name: "AbortError" });
    expect(await textOf(first)).toBe("none");
  });

  test("leaves a printer free for other offices", async () => {
    loadTestSettings({ PDF_MAX_CONCURRENT: "2" });
    let release = (): void => undefined;
    const released = new Promise<void>((resolve) => (release = resolve));
    const cookies = vi.fn(() => released.then(() => []));
    const ofOneOffice = [1, 2].map(() =>
      textOf(generatePdfFromUrl(`${siteUrl}/sheet`, { account, cookies })),
    );
    const letter = generatePdfFromHtml("<p>One line</p>", { account: "another office" });
    expect(await textOf(letter)).toBe("One line");
    expect(cookies).toHaveBeenCalledOnce();
    release();
    expect(await Promise.all(ofOneOffice)).toEqual(["none", "none"]);
  });

  test("ends at the time limit", async () => {
    loadTestSettings({ PDF_PRINT_TIMEOUT_MS: "300" });
    const print = generatePdfFromUrl(`${siteUrl}/hangs`, { account });
    await expect(print).rejects.toMatchObject({ code: "TIMED_OUT" });
    loadTestSettings();
    expect(await textOf(generatePdfFromUrl(`${siteUrl}/sheet`, { account }))).toBe("none");
  });

  test("gets a new printer if its process has ended", async () => {
    const endPrinter = async () => {
      await expect.poll(() => requests).toBe(1);
      const find = ["-P", String(process.pid), "-f", "printProcess"];
      process.kill(Number(execFileSync("pgrep", find, { encoding: "utf8" })), "SIGKILL");
    };
    const [print] = await Promise.allSettled([
      generatePdfFromUrl(`${siteUrl}/hangs`, { account }),
      endPrinter(),
    ]);
    expect(print).toMatchObject({ reason: { code: "CHILD_FAILED" } });
    expect(await textOf(generatePdfFromUrl(`${siteUrl}/sheet`, { account }))).toBe("none");
  });

  test("a page that can't be closed ends nobody else's print", async () => {
    const shared = new SharedBrowser(UNSANDBOXED_ARGS, { closePageMs: 100 });
    const browserOf = (page: Page) => page.context().browser();
    let release = (): void => undefined;
    const released = new Promise<void>((resolve) => (release = resolve));
    const letter = shared.withPage(async (page) => {
      await released;
      return [browserOf(page), await page.evaluate("1 + 1")];
    });
    const stuck = await shared.withPage((page) => {
      vi.spyOn(page.context(), "close").mockReturnValue(new Promise(() => {}));
      return Promise.resolve(browserOf(page));
    });
    expect(await shared.withPage((page) => Promise.resolve(browserOf(page)))).not.toBe(stuck);
    release();
    expect(await letter).toEqual([stuck, 2]);
    await expect.poll(() => stuck?.isConnected()).toBe(false);
    await shared.close();
  });

  test("a page that takes too much memory ends alone", async () => {
    const shared = new SharedBrowser(UNSANDBOXED_ARGS, { processMb: 500 });
    await shared.withPage(async (other) => {
      const large = shared.withPage((page) =>
        page.evaluate("for (const all = []; ; ) all.push(new Uint8Array(1e6).fill(1))"),
      );
      await expect(large).rejects.toMatchObject({ code: "PAGE_TOO_LARGE" });
      expect(await other.evaluate("1 + 1")).toBe(2);
    });
    await shared.close();
  });

  test("gets a new browser after a crash", async () => {
    const shared = new SharedBrowser(UNSANDBOXED_ARGS);
    const crash = shared.withPage(async (page) => {
      const session = await page.context().browser()?.newBrowserCDPSession();
      const { processInfo = [] } = (await session?.send("SystemInfo.getProcessInfo")) ?? {};
      for (const { type, id } of processInfo) if (type === "browser") process.kill(id, "SIGKILL");
      await page.pdf();
    });
    await expect(crash).rejects.toThrow(/closed/u);
    expect(await shared.withPage((page) => page.evaluate("1 + 1"))).toBe(2);
    await shared.close();
  });
});

test("an encrypted PDF opens with its password only, and allows printing but no changes", async () => {
  const pdf = await encryptPdf(
    await generatePdfFromHtml("<p>Net pay £5</p>", { account }),
    "ŞIFRE123",
  );
  const report = await showEncryption(pdf, "ŞIFRE123");
  const lines = [
    "R = 6",
    "print high resolution: allowed",
    "extract for any purpose: allowed",
    "modify annotations: not allowed",
    "modify other: not allowed",
  ];
  expect(report.split("\n")).toEqual(expect.arrayContaining(lines));
  expect(report).not.toContain("Supplied password is owner password");
  expect((await readPdf(pdf, "ŞIFRE123")).text).toContain("Net pay £5");
  await expect(showEncryption(pdf, "")).rejects.toThrow("invalid password");
  await expect(showEncryption(pdf, "SIFRE123")).rejects.toThrow("invalid password");
});

test.each<[DocumentReference, string]>([
  [{ kind: "payslip", html: "<p>" }, "Payslip-"],
  [{ kind: "payrun", resource: { payDate: "" } }, "Pay-run-summary"],
  [{ kind: "document", resource: { title: "Offer: Q3/2026" } }, "Offer_ Q3_2026"],
  [{ kind: "document", resource: { title: "" } }, "document"],
  [{ kind: "document", resource: { title: "ş".repeat(120) } }, "ş".repeat(80)],
])("the file name of %j", (reference, name) => {
  expect(docName(reference)).toBe(name);
});
