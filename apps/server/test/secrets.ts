/** Collects the secrets that a test uses, so that the logs can be searched for them. */
import type { CaughtMail } from "@quorvex/mail-catcher";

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

const lettersAndDigits = (text: string) => text.toLowerCase().replaceAll(/[^a-z\d]/gu, "");

/** Also finds a secret that is logged in another case, URL-encoded, or with spaces added. */
function finderIn(text: string): (secret: string) => boolean {
  const forms = [text, text.replaceAll(/%[\da-f]{2}/giu, "")].map(lettersAndDigits);
  const words = new Set(text.split(/[^a-z\d]/iu));
  // Six digits also occur by chance inside ids and timestamps.
  return (secret) =>
    /^\d+$/u.test(secret)
      ? words.has(secret)
      : forms.some((form) => form.includes(lettersAndDigits(secret)));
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

  /** Keeps every token of a server's JSON response. */
  addFromJson(text: string): void {
    this.add("session token", ...(text.match(TOKEN_FIELD) ?? []));
  }

  addFromSettings(settings: Readonly<Record<string, string>>): void {
    for (const [name, value] of Object.entries(settings)) {
      if (/SECRET|KEY/u.test(name)) this.add("server key", value);
    }
  }

  kinds(): Set<Kind> {
    return new Set(this.#kinds.values());
  }

  /** One entry for each line of the log that contains a secret. */
  foundIn(log: string): string[] {
    const isInLog = finderIn(log);
    const leaked = [...this.#kinds].filter(([secret]) => isInLog(secret));
    return leaked.flatMap(([secret, kind]) =>
      log
        .split("\n")
        .filter((line) => finderIn(line)(secret))
        .map((line) => `${kind}: ${line}`),
    );
  }
}
