/** The HMRC stand-in for one test file. The test decides whether a submission is accepted or rejected. */
import { type HmrcStandIn, startHmrcStandIn } from "@quorvex/hmrc-stand-in";

export interface TestHmrc extends HmrcStandIn {
  /** Pass these to `startTestApi` or `loadTestSettings`. The poll and retry delays are short. */
  settings: Record<string, string>;
}

export async function startTestHmrc(
  today: string | (() => string) = "2026-10-26",
): Promise<TestHmrc> {
  const hmrc = await startHmrcStandIn({ today, pollInterval: 0 });
  return {
    ...hmrc,
    settings: {
      HMRC_TEST_TOKEN_URL: `${hmrc.url}/oauth/token`,
      HMRC_TEST_CLIENT_ID: "stand-in",
      HMRC_TEST_CLIENT_SECRET: "stand-in",
      HMRC_TEST_API_URL: `${hmrc.url}/submission`,
      HMRC_TEST_POLL_URL: `${hmrc.url}/poll`,
      HMRC_TEST_SENDER_ID: "STANDIN",
      HMRC_TEST_PASSWORD: "stand-in",
      HMRC_POLL_WAIT_MS: "50",
      HMRC_RETRY_WAIT_MS: "100",
    },
  };
}
