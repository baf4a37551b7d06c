/** The mobile API and its worker. The variables that they check at start are in `phone/api/config.ts`. */
import { z } from "zod";
import { atMost, optional } from "./fields.ts";

export const mobileApiSettings = {
  /** "1" turns the mobile API's rate limits off, but only when NODE_ENV is "test". */
  MOBILE_RATE_DISABLE: optional,
  /** How long an export waits after the main API has refused a PDF with 429. */
  MOBILE_EXPORT_RETRY_MS: atMost(15_000),
  /** How often the mobile worker publishes missed payslips and releases held ones. */
  MOBILE_RECONCILE_MS: atMost(15 * 60_000),
  /** The longest exchange with a push provider. */
  PUSH_TIMEOUT_MS: atMost(15_000),

  APNS_KEY_ID: optional,
  APNS_TEAM_ID: optional,
  /** The PEM file of the ES256 signing key. */
  APNS_KEY_PATH: optional,
  /** The app's bundle identifier. */
  APNS_TOPIC: z.string().default("example.quorvex.app"),
  /** "production", or anything else for Apple's sandbox. */
  APNS_ENV: optional,
  /** Replace Apple's endpoint, for a local stand-in. */
  APNS_HOST: optional,
  APNS_SCHEME: optional,

  FCM_PROJECT_ID: optional,
  /** The JSON file of the service account. */
  FCM_SA_PATH: optional,
  /** Replace Google's endpoints, for a local stand-in. */
  FCM_ENDPOINT: optional,
  FCM_TOKEN_URI: optional,
};
