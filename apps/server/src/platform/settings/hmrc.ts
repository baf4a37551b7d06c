/** How this system reaches HMRC's live and test services. */
import { z } from "zod";
import { address, atMost, count, optional } from "./fields.ts";

export const hmrcSettings = {
  /** Only "live" reaches HMRC's live service; anything else is its test service. */
  HMRC_ENV: optional,
  /** The system's own Government Gateway accounts (live and test), never an agent's. */
  HMRC_SENDER_ID: optional,
  HMRC_PASSWORD: optional,
  HMRC_TEST_SENDER_ID: optional,
  HMRC_TEST_PASSWORD: optional,
  HMRC_MESSAGE_CLASS: z.string().default("HMRC-PAYE-RTI-FPS"),
  HMRC_TEST_MESSAGE_CLASS: z.string().default("HMRC-PAYE-RTI-FPS-TIL"),
  HMRC_EPS_MESSAGE_CLASS: z.string().default("HMRC-PAYE-RTI-EPS"),
  HMRC_TEST_EPS_MESSAGE_CLASS: z.string().default("HMRC-PAYE-RTI-EPS-TIL"),
  /** The client credentials and the addresses of HMRC's API platform and of its transaction engine. */
  HMRC_TOKEN_URL: address,
  HMRC_CLIENT_ID: optional,
  HMRC_CLIENT_SECRET: optional,
  HMRC_API_URL: address,
  HMRC_POLL_URL: address,
  HMRC_TEST_TOKEN_URL: address,
  HMRC_TEST_CLIENT_ID: optional,
  HMRC_TEST_CLIENT_SECRET: optional,
  HMRC_TEST_API_URL: address,
  HMRC_TEST_POLL_URL: address,
  /** Total timeouts of each call. Lock durations and the worker's kill timeout assume these maximums. */
  HMRC_TOKEN_TIMEOUT_MS: atMost(30_000),
  HMRC_SUBMIT_TIMEOUT_MS: atMost(60_000),
  HMRC_POLL_TIMEOUT_MS: atMost(30_000),
  /** Minimum waits before a poll, and before a retry after an HMRC outage. HMRC throttles faster polling. */
  HMRC_POLL_WAIT_MS: count(10_000),
  HMRC_RETRY_WAIT_MS: count(30_000),
  /** A day (YYYY-MM-DD) on which HMRC's date rules judge. It has no effect in production. */
  HMRC_GATE_TODAY: optional,
  /** How this software identifies itself to HMRC, which issues the vendor ID. */
  HMRC_VENDOR_ID: optional,
  HMRC_PRODUCT_NAME: z.string().default("Quorvex"),
  HMRC_PRODUCT_VERSION: z.string().default("1.0"),
};
