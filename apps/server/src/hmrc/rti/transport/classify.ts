/** What an answer of HMRC means for a submission. Nothing but HMRC's own "error" rejects one. */
import type { HmrcError } from "@quorvex/contracts/payRun";
import { pollAddress } from "./pollAddress.ts";
import type { Reply } from "./postOnce.ts";
import { type GovTalkAnswer, readAnswer } from "./readAnswer.ts";

interface Rejection {
  hmrcErrors: HmrcError[];
  /** The first of them in words. */
  errorText: string | null;
}

/** The answer to the one POST. */
export type SubmitAnswer =
  /** HMRC has the message and will say more when asked; the interval is in seconds. */
  | {
      state: "pending";
      correlationId: string;
      pollUrl: string;
      pollInterval: number | null;
      raw: string;
    }
  | { state: "accepted"; correlationId: string | null; raw: string }
  | ({ state: "rejected"; correlationId: string | null; raw: string } & Rejection)
  /** HMRC certainly hasn't got it. */
  | { state: "submit_error"; message: string }
  /** It left, and nobody knows whether it arrived. */
  | { state: "submit_unknown"; message: string };

export interface PollAnswer extends Rejection {
  state: "accepted" | "rejected" | "pending";
  correlationId: string | null;
  pollUrl: string | null;
  pollInterval: number | null;
  /** HMRC could not be asked, or could not answer. */
  transient: boolean;
  raw: string | null;
}

export function isSuccess({ status }: Reply): boolean {
  return status >= 200 && status <= 299;
}

/** An acknowledgement names the submission, so it counts in whatever reply it comes. */
function submitState(reply: Reply, answer: GovTalkAnswer): SubmitAnswer["state"] {
  const { qualifier, correlationId } = answer;
  if (qualifier === "acknowledgement" && correlationId) return "pending";
  if (!isSuccess(reply)) return "submit_unknown";
  if (qualifier === "response") return "accepted";
  return qualifier === "error" ? "rejected" : "submit_unknown";
}

export function classifySubmission(reply: Reply): SubmitAnswer {
  const { text: raw, status } = reply;
  const answer = readAnswer(raw);
  const { correlationId, pollInterval, errors: hmrcErrors, errorText } = answer;
  const state = submitState(reply, answer);
  switch (state) {
    case "pending": {
      const pollUrl = pollAddress(answer.pollUrl);
      return { state, correlationId: correlationId ?? "", pollUrl, pollInterval, raw };
    }
    case "accepted":
      return { state, correlationId, raw };
    case "rejected":
      return { state, correlationId, hmrcErrors, errorText, raw };
    case "submit_error":
    case "submit_unknown":
      return { state, message: `HMRC's answer can't be read (HTTP ${status})` };
  }
}

/** Only HMRC's engine failed, and asks to come back later: that says nothing of the message. */
function isEngineFailure({ qualifier, errors }: GovTalkAnswer): boolean {
  const isRecoverable = ({ type }: HmrcError): boolean => type?.toLowerCase() === "recoverable";
  return qualifier === "error" && errors.length > 0 && errors.every(isRecoverable);
}

function pollState(answer: GovTalkAnswer): PollAnswer["state"] {
  if (answer.qualifier === "response") return "accepted";
  return answer.qualifier === "error" && !isEngineFailure(answer) ? "rejected" : "pending";
}

export function classifyPoll({ text: raw }: Reply, asked: string): PollAnswer {
  const answer = readAnswer(raw);
  const { correlationId, pollInterval, errors, errorText } = answer;
  const state = pollState(answer);
  const isRejected = state === "rejected";
  return {
    state,
    correlationId,
    pollUrl: answer.pollUrl ? pollAddress(answer.pollUrl) : asked,
    pollInterval,
    hmrcErrors: isRejected ? errors : [],
    errorText: isRejected ? errorText : null,
    transient: isEngineFailure(answer),
    raw,
  };
}
