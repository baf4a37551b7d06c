/** The mail catcher for one test file, so that a test can read the mails and follow their links. */
import { setTimeout as delay } from "node:timers/promises";
import {
  type CaughtMail,
  type MailCatcher,
  type MailCatcherOptions,
  startMailCatcher,
} from "@quorvex/mail-catcher";

export interface TestMail extends MailCatcher {
  /** Pass these to `startTestApi` or `loadTestSettings`. */
  settings: Record<string, string>;
  /** Waits for the oldest mail to this address that no earlier call returned. */
  next(to: string): Promise<CaughtMail>;
}

const WAIT_TIMEOUT_MS = 60_000;
const POLL_MS = 20;

/** Instead of `vi.waitFor`, which doesn't work in a benchmark. */
async function retry<Result>(
  attempt: () => Result,
  deadline = Date.now() + WAIT_TIMEOUT_MS,
): Promise<Result> {
  try {
    return attempt();
  } catch (error) {
    if (Date.now() > deadline) throw error;
    await delay(POLL_MS);
    return retry(attempt, deadline);
  }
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
    next: (to) => retry(() => take(to)),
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
