/** The pages that the tests of one file open, and how a test goes on in the page of the one before. */
import type { Page } from "playwright-core";
import { type WatchedPage, WINDOW_SIZE } from "./browser.ts";
import { screenshot, settle } from "./tour.ts";

/** Runs in the page. Whether it holds an unsaved change or shows a message. */
function leavesTraces(): boolean {
  return (
    document.querySelector("[data-changed=true], [role=alertdialog], .Toastify__toast") !== null
  );
}

/** Follows an address inside a single-page app, as the browser's Back does. The app's router takes it from there. */
export function follow(page: Page, url: string): Promise<void> {
  return page.evaluate((address) => {
    history.pushState(null, "", address);
    dispatchEvent(new PopStateEvent("popstate"));
  }, url);
}

/**
 * Goes to another address of a single-page app, and leaves nothing of the last one: no dialog, toast or size.
 * The app is loaded afresh only where something would stay, or for `reload`, as that takes longer.
 */
export async function goOnTo(
  watched: WatchedPage,
  url: string,
  { viewport = WINDOW_SIZE, reload = false } = {},
): Promise<void> {
  const { page } = watched;
  await Promise.all([page.mouse.move(0, 0), page.setViewportSize(viewport)]);
  const isOn = (): boolean => page.url().split("?")[0] === url.split("?")[0];
  if (!reload && !isOn() && !(await page.evaluate(leavesTraces))) {
    await follow(page, url);
    await settle(watched);
    // Otherwise the page was refused, because it was allowed only after the app had loaded.
    if (isOn()) return;
  }
  // By way of another page, as a change of the hash alone loads nothing.
  await page.goto("about:blank");
  await page.goto(url);
  await settle(watched);
}

interface FinishedTest {
  name: string;
  result?: { state: string };
}

/** Each page is closed after its test, except those that `visit` keeps for the next one. */
export class TestPages<Tab extends WatchedPage> {
  readonly #app: string;
  readonly #mostKept: number;
  /** Those of the running test. */
  #open: Tab[] = [];
  readonly #kept = new Map<string, Tab>();

  /** A kept page takes some 100 MB. */
  constructor(app: string, { mostKept = 1 } = {}) {
    this.#app = app;
    this.#mostKept = mostKept;
  }

  add(page: Tab): void {
    this.#open.push(page);
  }

  /**
   * Goes on in the page that an earlier visit with the same key left open. Otherwise it opens one, which takes
   * longer. `open` adds the page itself, so that a start that fails leaves a screenshot too.
   */
  async visit(
    key: string,
    { open, goOn }: { open: () => Promise<Tab>; goOn: (page: Tab) => Promise<void> },
  ): Promise<Tab> {
    const known = this.#kept.get(key);
    if (known) {
      this.add(known);
      await goOn(known);
    }
    const page = known ?? (await open());
    // In the order of their last visits.
    this.#kept.delete(key);
    this.#kept.set(key, page);
    for (const [oldest, unused] of [...this.#kept].slice(0, -this.#mostKept)) {
      this.#kept.delete(oldest);
      await unused.close();
    }
    return page;
  }

  /** The next visit opens a new page. */
  forget(page: Tab): void {
    for (const [key, kept] of this.#kept) if (kept === page) this.#kept.delete(key);
  }

  /** For `afterEach`. Returns the problems that the test hasn't taken. A failed test leaves a screenshot, and no page. */
  async endTest({ name, result }: FinishedTest): Promise<string[]> {
    const open = this.#open.splice(0);
    const problems = open.flatMap((page) => page.takeProblems());
    const hasFailed = result?.state === "fail";
    const last = open.findLast(({ page }) => !page.isClosed());
    if (last && hasFailed)
      console.log(await screenshot(last.page, `${this.#app}/failures`, name.slice(0, 80)));
    if (hasFailed || problems.length > 0) for (const page of open) this.forget(page);
    const kept = new Set(this.#kept.values());
    await Promise.all(open.filter((page) => !kept.has(page)).map((page) => page.close()));
    return problems;
  }
}
