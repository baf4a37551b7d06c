/*
 * Runs the pool with real worker processes, limited to one so that the order of tasks is
 * predictable. The tests share the pool's module state: its idle workers, its remembered results
 * and refusals, and the flag that lets it log only one failure. Their inputs therefore differ
 * where an earlier answer would get in the way, and settings are loaded again before each test.
 */
import { beforeEach, expect, type MockInstance, test, vi } from "vitest";
import { loadTestSettings } from "../../../test/settings.ts";
import { codeOf } from "../log.ts";
import type * as Workers from "../childProcesses/workerProcess.ts";
import * as pool from "./htmlSanitizePool.ts";

// A small heap makes the workers run out of memory quickly.
vi.mock("../childProcesses/workerProcess.ts", async (original) => {
  // The rest of the real module is kept, so `ChildFailure` is still the class that the pool checks
  // with `instanceof`.
  const workers = await original<typeof Workers>();
  class SmallWorker extends workers.WorkerProcess<object, object> {
    constructor(name: string, from: string) {
      // Leaves out the options that the pool passes, and with them its own heap size of 256 MB.
      super(name, from, { heapMb: 96 });
    }
  }
  return { ...workers, WorkerProcess: SmallWorker };
});

const sanitizeHtml = (kind: "rich" | "mail", html: string, options?: object) =>
  pool.sanitizeHtml(kind, html, "an office", options);

let errors: MockInstance;
beforeEach(() => {
  errors = vi.spyOn(console, "error").mockImplementation(() => {});
  loadTestSettings({ HTML_SANITIZE_WORKERS: "1" });
});

const SLOW = "<p>x</p>".repeat(100_000);

test("cleans outside the process that answers requests, and knows a large input again", async () => {
  expect(
    await sanitizeHtml("mail", '<a href="{{u}}">a</a>', { allowPlaceholderUrls: true }),
  ).toContain("{{u}}");
  // About 5,000 characters, which is above the 2,048 from which results are remembered.
  const page = `<p onclick="x">${"text ".repeat(1_000)}</p>`;
  const clean = await sanitizeHtml("rich", page);
  expect(clean).toBe(page.replace(' onclick="x"', ""));
  // From here a worker would have no time to answer, so the same page can only come from memory.
  loadTestSettings({ HTML_SANITIZE_TIMEOUT_MS: "-1" });
  expect(await sanitizeHtml("rich", page)).toBe(clean);
  expect(await sanitizeHtml("rich", "")).toBe("");
  expect(await sanitizeHtml("rich", "<div>".repeat(1_000))).toBeNull();
});

test("what takes too long is refused, and tried again after two minutes", async () => {
  loadTestSettings({ HTML_SANITIZE_TIMEOUT_MS: "100" });
  expect(await sanitizeHtml("rich", SLOW)).toBeNull();
  loadTestSettings({ HTML_SANITIZE_TIMEOUT_MS: "120000" });
  // Still null despite the generous timeout, because the refusal is remembered for 120,000 ms. The
  // clock then moves 121,000 ms ahead, just past that.
  expect(await sanitizeHtml("rich", SLOW)).toBeNull();
  const later = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 121_000);
  // Compared outside `expect`, so that a failure doesn't print 800,000 characters.
  expect((await sanitizeHtml("rich", SLOW)) === SLOW).toBe(true);
  later.mockRestore();
});

test("what brings down two workers is refused, and the next input finds a new one", async () => {
  loadTestSettings({ HTML_SANITIZE_TIMEOUT_MS: "120000" });
  const hungry = sanitizeHtml("rich", "<p>x</p>".repeat(199_000));
  const behind = sanitizeHtml("rich", "<i>next</i>");
  expect(await hungry).toBeNull();
  expect(await behind).toBe("<i>next</i>");
  // Two workers fail but one line is logged. The timeouts in the test before don't use up that one
  // report, since they return before it.
  expect(errors.mock.calls).toEqual([
    [expect.stringContaining("[htmlSanitizePool] worker failure:")],
  ]);
});

test("when too many wait, the next is told so at once", async () => {
  loadTestSettings({ HTML_SANITIZE_WORKERS: "1", HTML_SANITIZE_MAX_QUEUE: "2" });
  const [running, ...waiting] = ["a", "b", "c"].map((text) => sanitizeHtml("rich", text));
  await expect(sanitizeHtml("rich", "d")).rejects.toMatchObject({
    code: "HTML_SANITIZE_BUSY",
    status: 503,
  });
  expect(await Promise.all([running, ...waiting])).toEqual(["a", "b", "c"]);
});

test("an account's letters don't hold up another's", async () => {
  loadTestSettings({ HTML_SANITIZE_WORKERS: "1", HTML_SANITIZE_MAX_QUEUE: "3" });
  const ended: string[] = [];
  const clean = async (text: string) => {
    const [account = ""] = text;
    const outcome = await pool.sanitizeHtml("rich", text, account).catch(codeOf);
    ended.push(String(outcome));
  };
  await Promise.all(["a1", "a2", "a3", "a4", "b1"].map(clean));
  // a1 runs and a2 to a4 fill the queue. b1 makes it one too many, so a4, the newest of the
  // account with the most waiting, is turned away first. b1 then runs before a2, because its
  // account hasn't had a turn.
  expect(ended).toEqual(["HTML_SANITIZE_BUSY", "a1", "b1", "a2", "a3"]);
});
