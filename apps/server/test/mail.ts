/** A mail server for a test file: what the program sends is here to read, links and all. */
import { type CaughtMail, type MailCatcher, startMailCatcher } from "@quorvex/mail-catcher";
import { vi } from "vitest";

export interface TestMail extends Pick<MailCatcher, "messages" | "refuse" | "stop" | "webPort"> {
  /** For `startTestApi` or `loadTestSettings`. */
  settings: Record<string, string>;
  /** The first mail to this address that was not asked for yet; waits for it. */
  next(to: string): Promise<CaughtMail>;
}

export async function startTestMail(): Promise<TestMail> {
  const server = await startMailCatcher();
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
      SMTP_HOST: "127.0.0.1",
      SMTP_PORT: String(server.smtpPort),
      EMAIL_FROM: "no-reply@quorvex.test",
    },
    next: (to) => vi.waitFor(() => take(to), { timeout: 5_000, interval: 10 }),
  };
}
