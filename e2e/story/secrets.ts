/** Collects the secrets that the story uses, so that the logs can be searched for them. */
import type { CaughtMail } from "@quorvex/mail-catcher";
import type { Page } from "playwright-core";

export const SECRET_KINDS = [
  "password",
  "NI number",
  "PIN",
  "mailed code",
  "mailed token",
  "session token",
  "cookie",
  "server key",
] as const;

type Kind = (typeof SECRET_KINDS)[number];

const MAILED_CODE = /(?<=^|\s)\d{6}(?=\s|$)/gu;
const LINK_TOKEN = /(?<=[/=])[\w-]{32,}$/u;
const TOKEN_FIELD = /(?<="\w*[tT]oken":")[^"]{16,}/gu;
const COOKIE_VALUE = /(?<=^[^=]+=)[^;]{16,}/u;

/** Also matches a secret that is logged in another case, URL-encoded, or with spaces added. */
function patternOf(secret: string): RegExp {
  // Six digits also occur by chance inside ids and timestamps.
  if (/^\d+$/u.test(secret)) return new RegExp(`(?<![\\da-z])${secret}(?![\\da-z])`, "iu");
  const characters = secret.match(/[a-z\d]/giu) ?? [];
  return new RegExp(characters.join(String.raw`(?:[^a-z\d]|%[\da-f]{2}){0,3}`), "iu");
}

export class Secrets {
  readonly #kinds = new Map<string, Kind>();

  add(kind: Kind, ...values: string[]): void {
    for (const value of values) this.#kinds.set(value, kind);
  }

  addFromMail({ text, links }: CaughtMail): void {
    this.add("mailed code", ...(text.match(MAILED_CODE) ?? []));
    this.add("mailed token", ...links.flatMap((link) => LINK_TOKEN.exec(link)?.[0] ?? []));
  }

  /** Keeps every token and cookie that a server gives to the page. */
  watch(page: Page): void {
    page.on("response", (response) => {
      const read = async () => {
        const cookies = await response.headerValues("set-cookie");
        this.add("cookie", ...cookies.flatMap((cookie) => COOKIE_VALUE.exec(cookie)?.[0] ?? []));
        if (!response.headers()["content-type"]?.includes("json")) return;
        this.add("session token", ...((await response.text()).match(TOKEN_FIELD) ?? []));
      };
      read().catch(() => {}); // The page has navigated away, and the body is gone.
    });
  }

  kinds(): Set<Kind> {
    return new Set(this.#kinds.values());
  }

  /** One entry for each line of the log that contains a secret. */
  foundIn(log: string): string[] {
    const lines = log.split("\n");
    return [...this.#kinds].flatMap(([secret, kind]) => {
      const pattern = patternOf(secret);
      return lines.filter((line) => pattern.test(line)).map((line) => `${kind}: ${line}`);
    });
  }
}
