import { readFile } from "node:fs/promises";
import type { P45Data } from "@quorvex/contracts/p45";
import type { P60Figures } from "@quorvex/contracts/p60";
import { demonstrationLink } from "@quorvex/demo";
import { launchBrowser, launchBrowserWithoutCookies } from "@quorvex/test-kit/browser";
import {
  startSystemWithSite,
  type SystemWithSite,
} from "@quorvex/server/test/wholeSystem/systemWithSite";
import { settle } from "@quorvex/test-kit/tour";
import { TEST_VALUES } from "@quorvex/server/test/settings";
import type { Browser, Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { ACCESS_CODE, LEAVER_NI, type LinkMaker, linkMaker, TOM, tokenOf, UTR } from "./links.ts";
import { answer, openVisitor, readPdf, unlock } from "./visitor.ts";

const PHONE = { viewport: { width: 360, height: 740 } };
const A4 = [210, 297];

let system: SystemWithSite;
let browser: Browser;
let links: LinkMaker;

beforeAll(async () => {
  [system, browser] = await Promise.all([startSystemWithSite(), launchBrowser()]);
  links = await linkMaker(system);
});
afterAll(() => Promise.all([browser.close(), system.stop()]));

const alertOf = (page: Page) => page.getByRole("main").getByRole("alert").textContent();
const printed = async (page: Page, name: string) =>
  readPdf(await page.pdf({ preferCSSPageSize: true }), name);
const styleOf = (element: Locator, property: string) =>
  element.evaluate((node, name) => getComputedStyle(node).getPropertyValue(name), property);

/** An amount as the forms print it: the pounds, a gap, the pence. */
function boxes(pounds = Number.NaN): RegExp {
  return new RegExp(
    pounds.toLocaleString("en-GB", { minimumFractionDigits: 2 }).replace(".", "\\s+"),
    "u",
  );
}

async function chooseDownload(page: Page, entry: string): Promise<void> {
  await page.getByRole("button", { name: "Download" }).click();
  await page.getByRole("link", { name: entry }).click();
}

async function saved(page: Page, start: () => Promise<void>) {
  const [download] = await Promise.all([page.waitForEvent("download"), start()]);
  return {
    name: download.suggestedFilename(),
    url: download.url(),
    bytes: await readFile(await download.path()),
  };
}

async function pdfFromApi(path: string, name: string) {
  const headers = { authorization: `Bearer ${links.token}`, "user-agent": "Quorvex-Desktop" };
  const response = await fetch(system.apiUrl + path, { headers });
  expect(response.status).toBe(200);
  return readPdf(Buffer.from(await response.arrayBuffer()), name);
}

test("a payslip is unlocked, read on a phone, printed and downloaded in all three formats", async () => {
  const url = await links.payslip();
  const visitor = await openVisitor(browser, PHONE);
  const { page } = visitor;
  visitor.allowProblem(/401 POST .*unlock/u);
  await page.goto(url);
  await answer(page, "AB999999A");
  expect(await alertOf(page)).toContain("Tries left: 4");
  await answer(page, "ab 10 01 02 a");
  await page.getByText("£2,478.24").waitFor();
  await settle(visitor);

  expect(await page.title()).toBe("Secure document | Quorvex");
  expect(await page.getByRole("contentinfo").textContent()).toContain("Views: 1©");
  expect(await page.getByRole("banner").isVisible()).toBe(true);
  expect(await styleOf(page.locator(".cols"), "display")).toBe("grid");
  await expect
    .poll(async () => (await page.getByRole("article").boundingBox())?.width)
    .toBeCloseTo(360);
  const print = await printed(page, "payslip");
  expect(print).toEqual({ sizeMm: A4.toReversed(), pages: [expect.stringContaining("£2,478.24")] });
  expect(print.pages[0]).not.toMatch(/Download|Shared on|Quorvex/u);

  const pdf = await saved(page, () => chooseDownload(page, "PDF"));
  const word = await saved(page, () => chooseDownload(page, "Word"));
  const html = await saved(page, () => chooseDownload(page, "Web page"));
  expect([pdf, word, html].map(({ name }) => name.split(".").at(-1))).toEqual([
    "pdf",
    "doc",
    "html",
  ]);
  for (const text of [
    readPdf(pdf.bytes, "payslip-download").pages[0],
    String(word.bytes),
    String(html.bytes),
  ]) {
    expect(text).toContain("2,478.24");
  }

  const [cookie] = await page.context().cookies();
  expect(cookie).toMatchObject({
    name: expect.stringMatching(/^qv_[\da-f]{20}$/u) as string,
    httpOnly: true,
    secure: true,
    sameSite: "Lax",
  });
  const source = await (await page.reload())?.text();
  expect(source).toContain("Views: 2");
  for (const secret of [String(cookie?.value), TEST_VALUES.PUBLIC_VIEWER_SECRET])
    expect(source).not.toContain(secret);
  expect(system.site.logs()).toContain("public_document_verify");
  for (const secret of [
    tokenOf(url),
    String(cookie?.value),
    TEST_VALUES.PUBLIC_VIEWER_SECRET,
    TOM.ni,
  ]) {
    expect(system.site.logs() + system.logs()).not.toContain(secret);
  }

  await page.setViewportSize({ width: 1360, height: 860 });
  await expect.poll(async () => (await page.getByRole("article").boundingBox())?.width).toBe(1123);
  expect(visitor.takeProblems()).toEqual([]);
});

test("a download after the grant has run out leads to the unlock page and saves nothing", async () => {
  const visitor = await openVisitor(browser);
  const { page } = visitor;
  const downloads: string[] = [];
  page.on("download", (download) => downloads.push(download.url()));
  await unlock(page, await links.payslip(), TOM.ni);
  await settle(visitor);
  await page.context().clearCookies();
  await chooseDownload(page, "PDF");
  await page.getByRole("heading", { name: "Confirm it’s you" }).waitFor();
  expect(downloads).toEqual([]);
});

test("a link opens by date of birth, and ends on the not-found page once it is revoked", async () => {
  const url = await links.payslip();
  const { page } = await openVisitor(browser);
  await page.goto(url);
  await page.getByRole("radio", { name: "Date of birth" }).check();
  await page.getByLabel("Day").fill(TOM.dob[0]);
  await page.getByLabel("Month").fill(TOM.dob[1]);
  await page.getByLabel("Year").fill(TOM.dob[2].slice(2));
  await page.getByRole("button", { name: "Open the document" }).click();
  await page.getByRole("alert").getByText("Enter a real date").waitFor();
  await page.getByLabel("Year").fill(TOM.dob[2]);
  await page.getByRole("button", { name: "Open the document" }).click();
  await page.getByText("£2,478.24").waitFor();
  await links.revokePayslip();
  await page.goto(url);
  await page.waitForURL("**/error/not-found");
  expect(await page.getByRole("heading").textContent()).toBe("We can’t find this document");
});

test("a visitor whose browser blocks cookies is told so, instead of being asked in a circle", async () => {
  const url = await links.p45();
  const strict = await launchBrowserWithoutCookies();
  for (const [locale, explanation] of [
    ["en-GB", "Your browser blocks cookies"],
    ["tr-TR", "Tarayıcınız çerezleri engellediği için"],
  ] as const) {
    const { page } = await openVisitor(strict, { ...PHONE, locale });
    await page.goto(url);
    await page.getByRole("alert").getByText(explanation).waitFor();
    expect(await page.getByRole("textbox").count()).toBe(0);
  }
  await strict.close();
});

test("five wrong answers lock the link, also for the right answer and the next visitor", async () => {
  const url = await links.contract();
  const { page } = await openVisitor(browser);
  await page.goto(url);
  for (const left of [4, 3, 2, 1]) {
    await answer(page, "1111111111");
    await page.getByText(`Tries left: ${left}`).waitFor();
  }
  await answer(page, "1111111111");
  await page.getByText(/locked until \d\d:\d\d/u).waitFor();

  const { page: next } = await openVisitor(browser);
  await next.goto(url);
  expect(await alertOf(next)).toMatch(/locked until \d\d:\d\d/u);
  const [refusal] = await Promise.all([next.waitForResponse("**/unlock"), answer(next, UTR)]);
  expect(refusal.status()).toBe(429);
});

test("a document keeps its headings, lists and utility classes in the dark theme, and prints over pages", async () => {
  const visitor = await openVisitor(browser, { colorScheme: "dark" });
  const { page } = visitor;
  await unlock(page, await links.contract(), UTR);
  await page.locator("html.dark").waitFor();
  const paper = page.getByRole("article");
  expect(await styleOf(paper, "background-color")).toBe("rgb(255, 255, 255)");
  expect(await styleOf(paper.getByRole("heading"), "font-size")).toBe("32px");
  expect(await styleOf(paper.getByRole("list"), "list-style-type")).toBe("disc");
  expect(await styleOf(paper.getByText("£45.00"), "color")).toBe("rgb(10, 93, 46)");
  expect(await styleOf(paper.getByText("£45.00"), "border-top-style")).toBe("solid");

  const { sizeMm, pages } = await printed(page, "contract");
  expect(sizeMm).toEqual(A4);
  expect(pages.length).toBeGreaterThan(1);
  expect(pages.at(-1)).toContain("Signed at Leeds");

  await page.getByRole("button", { name: "System theme" }).click();
  await page.reload();
  await page.getByRole("button", { name: "Light theme" }).waitFor();
  expect(await page.locator("html.dark").count()).toBe(0);
  expect(visitor.takeProblems()).toEqual([]);
});

test("a shared file arrives from the object store", async () => {
  const { page } = await openVisitor(browser);
  await unlock(page, await links.file("Tom, 160 hours"), ACCESS_CODE);
  expect(await page.getByRole("main").textContent()).toContain("14 B");
  const file = await saved(page, () =>
    page.getByRole("link", { name: "Download the file" }).click(),
  );
  expect(file.url).toContain(system.store.url);
  expect([file.name, String(file.bytes)]).toEqual(["October hours.txt", "Tom, 160 hours"]);
});

test("the main API prints a P45 of three A4 pages, and the demonstration link shows it", async () => {
  const path = `/employees/${links.idOf(LEAVER_NI)}/p45`;
  const { data } = await links.client.bureau.call<{ data: P45Data }>("POST", path, {});
  const { sizeMm, pages } = await pdfFromApi(`${path}/pdf`, "p45");
  expect(sizeMm).toEqual(A4);
  expect(pages.map((text) => /P45\(Online\)\(Part (\w+)\)/u.exec(text)?.[1])).toEqual([
    "1A",
    "2",
    "3",
  ]);
  for (const text of pages) {
    expect(text).toContain("Price");
    expect(text).toMatch(/19\s+06\s+2026/u);
    expect(text).toMatch(boxes(data.lastEntries.totalPayToDate));
    expect(text).toMatch(boxes(data.lastEntries.totalTaxToDate));
  }

  const [, ni = "", url = ""] =
    /(\w+): (http\S+)$/u.exec(await demonstrationLink(links.client)) ?? [];
  const visitor = await openVisitor(browser, PHONE);
  const { page } = visitor;
  await unlock(page, url, ni);
  await settle(visitor);
  const [first, second] = await page
    .locator(".p45-sheet")
    .evaluateAll((sheets) =>
      sheets.map((sheet) => sheet.getBoundingClientRect().toJSON() as DOMRect),
    );
  expect(first?.width).toBeCloseTo(360, 0);
  expect(Number(second?.top) - Number(first?.bottom)).toBeCloseTo(16, 0);
  expect((await printed(page, "p45-phone")).pages).toEqual(pages);
  const download = await saved(page, () => chooseDownload(page, "PDF"));
  expect(readPdf(download.bytes, "p45").pages).toHaveLength(3);
});

test("the main API prints a P60 of one A4 page, and its link shows the same", async () => {
  await system.restart("2027-04-20");
  links = await linkMaker(system);
  const path = `/employees/${links.idOf(TOM.ni)}/p60`;
  const { data } = await links.client.bureau.call<{ data: P60Figures }>(
    "GET",
    `${path}?taxYear=2026`,
  );
  const pdf = await pdfFromApi(`${path}/pdf?taxYear=2026`, "p60");
  expect(pdf).toEqual({
    sizeMm: A4,
    pages: [expect.stringContaining("P60(2026 to 2027)(Substitute)(Quorvex)")],
  });
  for (const amount of [data.total.pay, data.total.tax, data.ni[0]?.employeeNic]) {
    expect(pdf.pages[0]).toMatch(boxes(amount));
  }
  const { page } = await openVisitor(browser, PHONE);
  await unlock(page, await links.p60(), TOM.ni);
  expect(await printed(page, "p60-phone")).toEqual(pdf);
});

test("with the main API stopped, a link ends on the error page and the form says that it failed", async () => {
  const url = await links.contract();
  const { page } = await openVisitor(browser);
  await page.goto(url);
  await page.getByRole("textbox").waitFor();
  await system.stopProcesses();
  await answer(page, UTR);
  expect(await alertOf(page)).toContain("We couldn’t check your answer");
  await page.goto(url);
  await page.waitForURL("**/error/server-error");
});
