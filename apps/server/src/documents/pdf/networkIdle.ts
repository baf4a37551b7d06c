/**
 * Tells when a page has finished loading from the network. Playwright's own "networkidle" state is sometimes
 * never reported for the first page of a new browser, and a print would then wait for its whole time limit.
 */
import { setTimeout as delay } from "node:timers/promises";
import type { Page, Request } from "playwright-core";
import { CodedError } from "../../platform/codedError.ts";

const QUIET_MS = 500;
const CHECK_EVERY_MS = 50;

/**
 * Call it before the page loads anything. The returned function waits until no request has been open for half
 * a second, and throws a `TimeoutError` as Playwright does.
 */
export function watchNetwork(
  page: Pick<Page, "on">,
): (limit: { timeout: number }) => Promise<void> {
  const open = new Set<Request>();
  let changedAt = performance.now();
  const end = (request: Request): void => {
    open.delete(request);
    changedAt = performance.now();
  };
  page.on("request", (request) => {
    open.add(request);
    changedAt = performance.now();
  });
  page.on("requestfinished", end);
  page.on("requestfailed", end);
  return async ({ timeout }) => {
    const startedAt = performance.now();
    while (open.size > 0 || performance.now() - changedAt < QUIET_MS) {
      if (performance.now() - startedAt > timeout) {
        throw new CodedError("TimeoutError", `${open.size} requests are still open`);
      }
      await delay(CHECK_EVERY_MS);
    }
  };
}
