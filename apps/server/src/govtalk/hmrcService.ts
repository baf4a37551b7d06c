/** Which of HMRC's two RTI services this process speaks to, and as whom. */
import { settings } from "../platform/settings.ts";

/** Full Payment Submission, or Employer Payment Summary. */
export type MessageKind = "FPS" | "EPS";

export interface HmrcService {
  isLive: boolean;
  senderId: string;
  password: string;
  messageClass: Readonly<Record<MessageKind, string>>;
}

export function isLive(): boolean {
  return settings().HMRC_ENV === "live";
}

export function hmrcService(): HmrcService {
  const env = settings();
  return isLive()
    ? {
        isLive: true,
        senderId: env.HMRC_SENDER_ID,
        password: env.HMRC_PASSWORD,
        messageClass: { FPS: env.HMRC_MESSAGE_CLASS, EPS: env.HMRC_EPS_MESSAGE_CLASS },
      }
    : {
        isLive: false,
        senderId: env.HMRC_TEST_SENDER_ID,
        password: env.HMRC_TEST_PASSWORD,
        messageClass: { FPS: env.HMRC_TEST_MESSAGE_CLASS, EPS: env.HMRC_TEST_EPS_MESSAGE_CLASS },
      };
}
