/** Classifies HMRC's responses. Only HMRC's own "error" qualifier counts as a rejection. */
import type { HmrcError } from "@quorvex/contracts/payRun";
import { pollAddress } from "./pollAddress.ts";
import type { Reply } from "./postOnce.ts";
import { type GovTalkAnswer, readAnswer } from "./readAnswer.ts";

interface Rejection {
  hmrcErrors: HmrcError[];
  /** The first error as text. */
  errorText: string | null;
}

/** The result of the submission POST. */
export type SubmitAnswer =
  /** HMRC has the message; poll for the outcome. The interval is in seconds. */
  | {
      state: "pending";
      correlationId: string;
      pollUrl: string;
      pollInterval: number | null;
      raw: string;
    }
  | { state: "accepted"; correlationId: string | null; raw: string }
  | ({ state: "rejected"; correlationId: string | null; raw: string } & Rejection)
  /** HMRC definitely did not receive the message. */
  | { state: "submit_error"; message: string }
  /** The message was sent, but may not have arrived. */
  | { state: "submit_unknown"; message: string };

export interface PollAnswer extends Rejection {
  state: "accepted" | "rejected" | "pending";
  correlationId: string | null;
  pollUrl: string | null;
  pollInterval: number | null;
  /** HMRC was unreachable or temporarily unable to answer. */
  transient: boolean;
  raw: string | null;
}

export function isSuccess({ status }: Reply): boolean {
  return status >= 200 && status <= 299;
}

/** An acknowledgement with a correlation ID counts whatever the HTTP status. */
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

/** A recoverable failure of HMRC's transaction engine: retry later. It says nothing about the submission. */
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
