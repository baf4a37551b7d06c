/**
 * All calls to HMRC: submit, poll and delete. Never retries and never throws. If it is unknown whether HMRC
 * received a message, the result says so.
 */
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import { hmrcService, type MessageKind } from "../../govtalk/hmrcService.ts";
import { logFor, messageOf } from "../../../platform/log.ts";
import { settings } from "../../../platform/settings.ts";
import { tokenSource } from "./accessToken.ts";
import {
  classifyPoll,
  classifySubmission,
  isSuccess,
  type PollAnswer,
  type SubmitAnswer,
} from "./classify.ts";
import { _controlXML, type ControlAction } from "./controlMessage.ts";
import { pollAddress } from "./pollAddress.ts";
import { postOnce, type Reply } from "./postOnce.ts";
import { _maskXml } from "./readAnswer.ts";
import { auditExchange } from "./transportAudit.ts";

export interface Sending {
  /** Writes the whole message; it may throw. */
  build: () => string;
  /** Called just before the message is written. Throwing prevents the send. */
  lastLook?: () => Promise<void>;
}

export interface Follow {
  /** The poll URL that HMRC returned. */
  pollUrl?: string | null;
  /**
   * `poll` uses it when it audits a final outcome; without an actor or agent in it, no entry is
   * written. `delete` doesn't read it.
   */
  auditContext?: AuditContext;
}

export interface Deletion {
  success: boolean;
  error?: string;
  /**
   * The body as received, even from a failed request. Null if the failure came before there was a
   * reply, such as a refused connection.
   */
  raw: string | null;
}

export interface HmrcTransport {
  submit(sending: Sending): Promise<SubmitAnswer>;
  /** Audits the POST's outcome. A separate call, so that the record can store HMRC's answer first. */
  auditSubmission(answer: SubmitAnswer, context: AuditContext): Promise<void>;
  poll(correlationId: string, follow?: Follow): Promise<PollAnswer>;
  delete(correlationId: string, follow?: Follow): Promise<Deletion>;
}

/** HMRC's reply was an HTTP error or was cut off. */
class NoAnswer extends Error {
  readonly raw: string;

  /**
   * A reply that broke off is reported as such whatever its status, so a 200 cut short doesn't
   * read as "HTTP 200".
   */
  constructor({ status, text, isComplete }: Reply) {
    super(isComplete ? `HTTP ${status}` : "the answer broke off");
    this.raw = text;
  }
}

function rawOf(error: unknown): string | null {
  return error instanceof NoAnswer ? error.raw : null;
}

/**
 * Runs before a token is requested or a connection opened. The error names the missing setting and
 * never includes its value.
 */
function demandSettings(address: string): void {
  const { senderId, password } = hmrcService();
  const needed = { "sender id": senderId, password, address };
  for (const [name, value] of Object.entries(needed)) {
    if (value === "") throw new Error(`HMRC's ${name} is not set`);
  }
}

/**
 * Both error states are audited as "failed" with only their message, since they carry no HMRC
 * verdict. For "submit_unknown" that entry doesn't mean that HMRC has nothing.
 */
function auditSubmission(kind: MessageKind, answer: SubmitAnswer, context: AuditContext) {
  switch (answer.state) {
    case "pending":
      return auditExchange(kind, "submitted", context, { correlationId: answer.correlationId });
    case "accepted":
    case "rejected":
      return auditOutcome(kind, answer, context);
    case "submit_error":
    case "submit_unknown":
      return auditExchange(kind, "failed", context, { errorText: answer.message });
  }
}

type Outcome =
  | Extract<SubmitAnswer, { state: "accepted" | "rejected" }>
  | (PollAnswer & { state: "accepted" | "rejected" });

function auditOutcome(kind: MessageKind, outcome: Outcome, context: AuditContext): Promise<void> {
  const { state, correlationId } = outcome;
  // An outcome without `hmrcErrors` makes this `false`, and spreading `false` adds no fields. With
  // an empty list, `errorNumber` is undefined.
  const reason = "hmrcErrors" in outcome && {
    errorText: outcome.errorText,
    errorNumber: outcome.hmrcErrors[0]?.number,
  };
  return auditExchange(kind, state, context, { correlationId, ...reason });
}

/**
 * The token source is created once here, so submit, poll and delete of one transport share it.
 */
export function hmrcTransport(kind: MessageKind): HmrcTransport {
  const getAccessToken = tokenSource(kind);

  async function post(
    url: string,
    body: string,
    limits: { timeoutMs: number; lastLook?: () => Promise<void> },
  ): Promise<Reply> {
    // The token is awaited before `postOnce` starts its deadline, so that wait isn't part of
    // `timeoutMs`. If it fails, nothing has been sent.
    const headers = {
      "content-type": "application/xml;charset=UTF-8",
      accept: "application/xml",
      authorization: `Bearer ${await getAccessToken()}`,
    };
    return postOnce({ url, headers, body, ...limits });
  }

  async function send({ build, lastLook }: Sending): Promise<SubmitAnswer> {
    // Separates "surely not sent" from "perhaps sent". It stays false through the settings check,
    // `build`, the token, the connection and the caller's `lastLook`.
    let hasLeft = false;
    try {
      const { submitUrl } = hmrcService();
      demandSettings(submitUrl);
      // `build()` is evaluated before `post` starts, so a message that can't be built costs
      // neither a token request nor a connection.
      const reply = await post(submitUrl, build(), {
        timeoutMs: settings().HMRC_SUBMIT_TIMEOUT_MS,
        lastLook: async () => {
          await lastLook?.();
          // Must come after the caller's check: if that throws, nothing was written and the flag
          // has to stay false. `postOnce` writes the body as soon as this callback resolves.
          hasLeft = true;
        },
      });
      const answer = classifySubmission(reply);
      // A reply can arrive and still not show whether HMRC has the message. Its masked text is
      // logged as evidence.
      if (answer.state === "submit_unknown") {
        logFor(`${kind} submit`).error(`${answer.message}: ${_maskXml(reply.text)}`);
      }
      return answer;
    } catch (error) {
      // A refused connection gives "submit_error"; "no answer in time" after the body was written
      // gives "submit_unknown". Treating the second like the first could lead to a message being
      // sent twice.
      return { state: hasLeft ? "submit_unknown" : "submit_error", message: messageOf(error) };
    }
  }

  async function control(action: ControlAction, correlationId: string, url: string) {
    demandSettings(url);
    const message = _controlXML(kind, action, correlationId);
    const reply = await post(url, message, { timeoutMs: settings().HMRC_POLL_TIMEOUT_MS });
    // Makes a failed status or broken connection an exception that keeps the body for `rawOf`. A
    // reply that `postOnce` truncated for its length still counts as complete and passes.
    if (!isSuccess(reply) || !reply.isComplete) throw new NoAnswer(reply);
    return reply;
  }

  return {
    submit: send,
    auditSubmission: (answer, context) => auditSubmission(kind, answer, context),

    async poll(correlationId, { pollUrl = null, auditContext = {} } = {}) {
      const asked = pollAddress(pollUrl);
      try {
        const answer = classifyPoll(await control("poll", correlationId, asked), asked);
        // Awaited inside the `try`, so if it rejects, the caller gets the pending result below
        // instead of the final answer.
        if (answer.state !== "pending") await auditOutcome(kind, answer as Outcome, auditContext);
        if (answer.transient) logFor(`${kind} poll`).error(`no answer: ${_maskXml(answer.raw)}`);
        return answer;
      } catch (error) {
        logFor(`${kind} poll`).error("transient error:", error);
        // A failed poll says nothing about the submission, so it stays pending, with `transient`
        // marking the failure. `pollUrl` is the one the caller passed, not the address chosen from
        // it, so the next poll chooses again.
        return {
          state: "pending",
          correlationId,
          pollUrl,
          pollInterval: null,
          hmrcErrors: [],
          errorText: null,
          transient: true,
          raw: rawOf(error),
        };
      }
    },

    async delete(correlationId, { pollUrl } = {}) {
      try {
        // Success means a complete reply with a successful status. The body is returned but not
        // interpreted.
        const { text: raw } = await control("delete", correlationId, pollAddress(pollUrl));
        return { success: true, raw };
      } catch (error) {
        logFor(`${kind} delete`).error("non-fatal error:", error);
        return { success: false, error: messageOf(error), raw: rawOf(error) };
      }
    },
  };
}
