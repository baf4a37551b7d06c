import { execFileSync } from "node:child_process";
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { openPage, type PageOptions } from "@quorvex/test-kit/browser";
import { ROOT } from "@quorvex/test-kit/buildOnce";
import type { Browser, Page } from "playwright-core";

let visitors = 0;

/** Each visitor has an address of their own, as the reverse proxy would report it, and so their own limits. */
export function nextAddress(): { "x-forwarded-for": string } {
  visitors += 1;
  return { "x-forwarded-for": `198.19.${visitors >> 8}.${visitors & 0xff}` };
}

export function openVisitor(browser: Browser, options: PageOptions = {}) {
  return openPage(browser, { extraHTTPHeaders: nextAddress(), ...options });
}

export async function answer(page: Page, value: string): Promise<void> {
  await page.getByRole("textbox").fill(value);
  await page.getByRole("textbox").press("Enter");
}

export async function unlock(page: Page, url: string, value: string): Promise<void> {
  await page.goto(url);
  await answer(page, value);
  await page
    .getByRole("button", { name: /^(Print|Yazdır)$/u })
    .or(page.getByRole("link", { name: /^(Download the file|Dosyayı indir)$/u }))
    .waitFor();
  await page.waitForLoadState();
}

/** Reads a PDF, and saves its pages as pictures among the screenshots. */
export function readPdf(input: Buffer, name: string) {
  const folder = join(ROOT, ".screenshots/site");
  mkdirSync(folder, { recursive: true });
  execFileSync("pdftoppm", ["-png", "-r", "80", "-", join(folder, `print-${name}`)], { input });
  const info = execFileSync("pdfinfo", ["-"], { input, encoding: "utf8" });
  const text = execFileSync("pdftotext", ["-layout", "-", "-"], { input, encoding: "utf8" });
  const [, width, height] = /Page size:\s+([\d.]+) x ([\d.]+)/u.exec(info) ?? [];
  const sizeMm = [width, height].map((points) => Math.round((Number(points) * 25.4) / 72));
  return { sizeMm, pages: text.split("\f").slice(0, -1) };
}
