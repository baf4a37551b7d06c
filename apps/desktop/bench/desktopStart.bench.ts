/** What the release build loads before anybody can sign in, and how long that takes. */
import { mkdtemp, readdir, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { launchBrowser, openPage } from "@quorvex/e2e/browser";
import type { Browser } from "playwright-core";
import { buildClient, serveFolder } from "../test/client.ts";

const RUNS = 5;

async function sizeOf(folder: string, scripts: string[]): Promise<string> {
  const files = await Promise.all(scripts.map((name) => readFile(join(folder, "assets", name))));
  const kilobytes = (sizes: number[]) => Math.round(sizes.reduce((a, b) => a + b, 0) / 1000);
  const plain = kilobytes(files.map((file) => file.length));
  const zipped = kilobytes(files.map((file) => gzipSync(file).length));
  return `${plain} kB (${zipped} kB gzipped) in ${scripts.length} files`;
}

async function coldStart(browser: Browser, origin: string) {
  const watched = await openPage(browser);
  await watched.page.goto(`${origin}/#/login`);
  const shown = await watched.page.waitForFunction(
    () => document.querySelector("input[type=password]") && performance.now(),
  );
  const ms = Number(await shown.jsonValue());
  const loaded = await watched.page.evaluate(() =>
    performance.getEntriesByType("resource").map(({ name }) => name),
  );
  await watched.close();
  return { ms, loaded: loaded.join(" ") };
}

export default async function bench(report: (what: string, figure: string) => void) {
  const folder = await mkdtemp(join(tmpdir(), "quorvex-desktop-"));
  await buildClient(folder, []);
  const [client, browser] = await Promise.all([serveFolder(folder), launchBrowser()]);
  try {
    const starts = [];
    for (let run = 0; run < RUNS; run++) starts.push(await coldStart(browser, client.origin));
    const median = starts.toSorted((a, b) => a.ms - b.ms)[RUNS >> 1];
    const page = await readFile(join(folder, "index.html"), "utf8");
    const scripts = (await readdir(join(folder, "assets"))).filter((name) => name.endsWith(".js"));
    const sizeWhere = (wanted: (name: string) => unknown) => sizeOf(folder, scripts.filter(wanted));
    const isForSignIn = (name: string) => median?.loaded.includes(name);

    report("first script, with its imports", await sizeWhere((name) => page.includes(name)));
    report("scripts up to the sign-in page", await sizeWhere(isForSignIn));
    report("scripts loaded on demand", await sizeWhere((name) => !isForSignIn(name)));
    report("time to the sign-in page", `${Math.round(median?.ms ?? 0)} ms (median of ${RUNS})`);
  } finally {
    await Promise.all([browser.close(), client.close()]);
    await rm(folder, { recursive: true, force: true });
  }
}
