/** Collects the secrets that the story's browsers receive. */
import type { Secrets } from "@quorvex/server/test/secrets";
import type { Page } from "playwright-core";

const COOKIE_VALUE = /(?<=^[^=]+=)[^;]{16,}/u;

/** Keeps every token and cookie that a server gives to the page. */
export function watchSecrets(page: Page, secrets: Secrets): void {
  page.on("response", (response) => {
    const read = async () => {
      const cookies = await response.headerValues("set-cookie");
      secrets.add("cookie", ...cookies.flatMap((cookie) => COOKIE_VALUE.exec(cookie)?.[0] ?? []));
      if (!response.headers()["content-type"]?.includes("json")) return;
      secrets.addFromJson(await response.text());
    };
    read().catch(() => {}); // The page has navigated away, and the body is gone.
  });
}
