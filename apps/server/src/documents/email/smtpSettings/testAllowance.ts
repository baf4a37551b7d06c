/** Limits connection tests per account in any rolling hour. Each process counts its own. */
import { CodedError } from "../../../platform/codedError.ts";

const TESTS_PER_HOUR = 10;
const HOUR_MS = 3_600_000;
const MAX_ACCOUNTS = 5_000;

const testTimesMs = new Map<string, number[]>();

/** Counts a test, whatever its outcome will be. A refused one isn't counted. */
export function admitTest(agentId: string, nowMs = Date.now()): void {
  if (testTimesMs.size > MAX_ACCOUNTS) testTimesMs.clear();
  const recent = (testTimesMs.get(agentId) ?? []).filter((timeMs) => nowMs - timeMs < HOUR_MS);
  if (recent.length >= TESTS_PER_HOUR) {
    const message = "Bir saatte en fazla 10 test yapılabilir / At most 10 tests per hour";
    throw new CodedError("SMTP_TEST_RATE", message, 429);
  }
  testTimesMs.set(agentId, [...recent, nowMs]);
}
