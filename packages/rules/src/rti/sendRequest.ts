import type { HmrcExchange, SubmissionStatus } from "@quorvex/contracts/payRun";

interface Requested {
  submissionStatus?: SubmissionStatus;
  hmrc?: Pick<HmrcExchange, "sendRequest" | "submittedAt">;
}

const timeOf = (date: HmrcExchange["submittedAt"]) => new Date(date ?? 0).getTime();

/** Since when a pay run or an EPS has been waiting for the worker to send it, or null if it isn't. */
export function waitingSince({ submissionStatus, hmrc }: Requested): number | null {
  const { sendRequest, submittedAt } = hmrc ?? {};
  if (submissionStatus !== "ready" || !sendRequest) return null;
  // A worker of the last release leaves the request on a record that it takes.
  const wasTaken = timeOf(submittedAt) !== timeOf(sendRequest.lastAttempt);
  return wasTaken ? null : timeOf(sendRequest.at);
}
