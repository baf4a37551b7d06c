/** What the release build loads before anybody can sign in, and how long that takes. */
import { mkdtemp, readdir, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { launchBrowser, openPage } from "@quorvex/test-kit/browser";
import { inMs, type Report } from "@quorvex/server/bench/report";
import type { Browser } from "playwright-core";
import { GUIDE_TOPICS } from "../src/features/guide/content/topics.ts";
import { buildClient, serveFolder } from "../test/client.ts";

const RUNS = 5;

/**
 * Sizes are in units of 1,000 bytes and are rounded after adding up. The files are zipped one by
 * one, as they would be sent, not as one archive.
 */
async function sizeOf(folder: string, scripts: string[]): Promise<string> {
  const files = await Promise.all(scripts.map((name) => readFile(join(folder, "assets", name))));
  const kilobytes = (sizes: number[]) => Math.round(sizes.reduce((a, b) => a + b, 0) / 1000);
  const plain = kilobytes(files.map((file) => file.length));
  const zipped = kilobytes(files.map((file) => gzipSync(file).length));
  return `${plain} kB (${zipped} gzipped), ${scripts.length} ${scripts.length === 1 ? "file" : "files"}`;
}

/** How many of the guide's topics these scripts hold, found by their Turkish summaries. */
async function topicsIn(folder: string, scripts: string[]): Promise<number> {
  const code = await Promise.all(
    scripts.map((name) => readFile(join(folder, "assets", name), "utf8")),
  );
  // A topic counts once, however many of the scripts hold its summary.
  return GUIDE_TOPICS.filter(({ tr }) => code.some((text) => text.includes(tr.summary))).length;
}

async function coldStart(browser: Browser, origin: string) {
  const watched = await openPage(browser);
  await watched.page.goto(`${origin}/#/login`);
  // The wait ends with the first truthy value. While the password field is missing that value is
  // null; once it is there, it is the page's own clock, which started with the navigation, so
  // loading is included.
  const shown = await watched.page.waitForFunction(
    () => document.querySelector("input[type=password]") && performance.now(),
  );
  const ms = Number(await shown.jsonValue());
  // Read after the field has shown, so that the list holds what the page had loaded by then.
  const loaded = await watched.page.evaluate(() =>
    performance.getEntriesByType("resource").map(({ name }) => name),
  );
  await watched.close();
  // The URLs become one string, in which a script is looked up by its file name.
  return { ms, loaded: loaded.join(" ") };
}

export default async function bench(report: Report) {
  const folder = await mkdtemp(join(tmpdir(), "quorvex-desktop-"));
  await buildClient(folder, []);
  const [client, browser] = await Promise.all([serveFolder(folder), launchBrowser()]);
  try {
    const starts = [];
    // The starts run one after another, so that they don't slow each other down.
    for (let run = 0; run < RUNS; run++) starts.push(await coldStart(browser, client.origin));
    // 5 >> 1 is 2, the third of five sorted starts. The whole record is kept, because the list of
    // loaded scripts comes from the same start as the time.
    const middle = starts.toSorted((a, b) => a.ms - b.ms)[RUNS >> 1];
    const page = await readFile(join(folder, "index.html"), "utf8");
    const scripts = (await readdir(join(folder, "assets"))).filter((name) => name.endsWith(".js"));
    const sizeWhere = (wanted: (name: string) => unknown) => sizeOf(folder, scripts.filter(wanted));
    const isForSignIn = (name: string) => middle?.loaded.includes(name);

    // A script belongs here if the built index.html names it.
    report("first script, with its imports", await sizeWhere((name) => page.includes(name)));
    report("scripts up to the sign-in page", await sizeWhere(isForSignIn));
    // The exact opposite of the filter above, so a script falls in one of the two groups and not
    // in both.
    report("scripts loaded on demand", await sizeWhere((name) => !isForSignIn(name)));
    const early = await topicsIn(folder, scripts.filter(isForSignIn));
    const all = await topicsIn(folder, scripts);
    // No early topics proves something only if the summaries can be found at all. Were they
    // missing from the scripts altogether, `all` would be 0 and the check would fail.
    report("guide topics in the scripts up to the sign-in page", `${early} of ${all}`, {
      text: "none",
      isMet: early === 0 && all > 0,
    });
    report("time to the sign-in page", `${inMs(middle?.ms ?? 0)} (median of ${RUNS})`);
  } finally {
    // The server and the browser stop before the folder that is being served goes away.
    await Promise.all([browser.close(), client.close()]);
    await rm(folder, { recursive: true, force: true });
  }
}
