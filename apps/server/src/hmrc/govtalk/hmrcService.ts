/** The HMRC RTI service (live or test) that this process uses, and its credentials. */
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";

/** Full Payment Submission, or Employer Payment Summary. */
export type MessageKind = "FPS" | "EPS";

export interface HmrcService {
  isLive: boolean;
  senderId: string;
  password: string;
  messageClass: Readonly<Record<MessageKind, string>>;
  tokenUrl: string;
  clientId: string;
  clientSecret: string;
  submitUrl: string;
  /** Where polls and deletions go unless HMRC has named another address. */
  pollUrl: string;
}

export function isLive(): boolean {
  return settings().HMRC_ENV === "live";
}

const NEEDED_LIVE = [
  "HMRC_SENDER_ID",
  "HMRC_PASSWORD",
  "HMRC_CLIENT_ID",
  "HMRC_CLIENT_SECRET",
  "HMRC_VENDOR_ID",
  "HMRC_TOKEN_URL",
  "HMRC_API_URL",
  "HMRC_POLL_URL",
] as const;

/** Called at start. Otherwise the first payday would show that nothing can be sent. */
export function warnIfNothingReachesHmrc(): void {
  const missing = NEEDED_LIVE.filter((name) => !settings()[name]);
  if (isLive() && missing.length > 0)
    logFor("hmrc").warn(`nothing can be sent to HMRC without ${missing.join(", ")}`);
}

export function hmrcService(): HmrcService {
  const env = settings();
  return isLive()
    ? {
        isLive: true,
        senderId: env.HMRC_SENDER_ID,
        password: env.HMRC_PASSWORD,
        messageClass: { FPS: env.HMRC_MESSAGE_CLASS, EPS: env.HMRC_EPS_MESSAGE_CLASS },
        tokenUrl: env.HMRC_TOKEN_URL,
        clientId: env.HMRC_CLIENT_ID,
        clientSecret: env.HMRC_CLIENT_SECRET,
        submitUrl: env.HMRC_API_URL,
        pollUrl: env.HMRC_POLL_URL,
      }
    : {
        isLive: false,
        senderId: env.HMRC_TEST_SENDER_ID,
        password: env.HMRC_TEST_PASSWORD,
        messageClass: { FPS: env.HMRC_TEST_MESSAGE_CLASS, EPS: env.HMRC_TEST_EPS_MESSAGE_CLASS },
        tokenUrl: env.HMRC_TEST_TOKEN_URL,
        clientId: env.HMRC_TEST_CLIENT_ID,
        clientSecret: env.HMRC_TEST_CLIENT_SECRET,
        submitUrl: env.HMRC_TEST_API_URL,
        pollUrl: env.HMRC_TEST_POLL_URL,
      };
}
