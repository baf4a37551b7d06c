/** A mail server for a test file: the test reads what the program sends, links included. */
import {
  type CaughtMail,
  type MailCatcher,
  type MailCatcherOptions,
  startMailCatcher,
} from "@quorvex/mail-catcher";
import { vi } from "vitest";

export interface TestMail extends MailCatcher {
  /** For `startTestApi` or `loadTestSettings`. */
  settings: Record<string, string>;
  /** Waits for the oldest mail to this address that no earlier call returned. */
  next(to: string): Promise<CaughtMail>;
}

export async function startTestMail(options?: MailCatcherOptions): Promise<TestMail> {
  const server = await startMailCatcher(options);
  const taken = new Set<CaughtMail>();
  const take = (to: string): CaughtMail => {
    const mail = server.messages().findLast((one) => one.to.includes(to) && !taken.has(one));
    if (!mail) throw new Error(`no mail to ${to}`);
    taken.add(mail);
    return mail;
  };
  return {
    ...server,
    settings: {
      EMAIL_PROVIDER: "smtp",
      SMTP_HOST: "127.0.0.1",
      SMTP_PORT: String(server.smtpPort),
      EMAIL_FROM: "no-reply@quorvex.test",
    },
    next: (to) => vi.waitFor(() => take(to), { timeout: 60_000, interval: 10 }),
  };
}

/** Keeps the server from accepting messages until `release` is called. */
export function holdMessages(server: MailCatcher): { count(): number; release(): void } {
  const held: (() => void)[] = [];
  server.delay(() => new Promise<void>((resolve) => void held.push(resolve)));
  return {
    count: () => held.length,
    release: () => {
      server.delay();
      for (const accept of held) accept();
    },
  };
}
