/** Simulates HMRC's transaction engine: its responses to submit, poll and delete requests. */
import type { Answer, HmrcError, Message } from "./govTalk.ts";
import type { Instruction } from "./instructions.ts";
import type { Submission, Submissions } from "./submissions.ts";

/**
 * The part of an answer that the engine decides. The caller adds the rest, such as the message
 * class and the poll interval.
 */
export type Said = Pick<Answer, "qualifier" | "correlationId" | "errors" | "receipt">;

const WRONG_CREDENTIALS: HmrcError = {
  raisedBy: "Gateway",
  number: "1046",
  type: "fatal",
  text: "Authentication Failure. The supplied user credentials failed validation for the requested service.",
};
const UNKNOWN_SUBMISSION: HmrcError = {
  raisedBy: "Gateway",
  number: "2000",
  type: "fatal",
  text: "Could not locate a record for the supplied correlation ID.",
};

function receiptOf({ messageClass, employer, irMark }: Submission): string {
  return `HMRC has received the ${messageClass} document ref: ${employer}. The associated IRmark was: ${irMark}.`;
}

/**
 * Every outcome other than "rejected" is answered with a receipt, so call this only once the
 * submission is decided.
 */
function outcomeOf(submission: Submission): Said {
  const { correlationId, outcome, errors } = submission;
  return outcome === "rejected"
    ? { qualifier: "error", correlationId, errors }
    : { qualifier: "response", correlationId, receipt: receiptOf(submission) };
}

export interface Sender {
  senderId: string;
  password: string;
}

export class Engine {
  readonly #submissions: Submissions;
  readonly #sender: Sender;

  constructor(submissions: Submissions, sender: Sender) {
    this.#submissions = submissions;
    this.#sender = sender;
  }

  knows({ senderId, password }: Sender): boolean {
    return senderId === this.#sender.senderId && password === this.#sender.password;
  }

  /**
   * Has no correlation ID, because nothing was received; answerXml then writes an empty element.
   */
  refusal(): Said {
    return { qualifier: "error", errors: [WRONG_CREDENTIALS] };
  }

  /**
   * By default the client gets only a correlation ID and has to poll for the outcome. The other
   * two answers give the outcome at once, and a scripted "response" discards the errors of its
   * instruction.
   */
  submit(xml: string, { answer = "acknowledgement", errors }: Instruction): Said {
    const submission = this.#submissions.receive(xml, answer === "response" ? [] : errors);
    const { correlationId } = submission;
    return answer === "acknowledgement"
      ? { qualifier: answer, correlationId }
      : outcomeOf(submission);
  }

  /**
   * Counts the poll even if its answer is scripted. A scripted answer comes first, also for an
   * unknown correlation ID, and leaves the submission's own outcome as it is. Without one, the
   * reply waits until the submission is decided.
   */
  async poll({ correlationId }: Message, { answer, errors }: Instruction): Promise<Said> {
    const submission = this.#submissions.find(correlationId);
    if (submission) submission.polls += 1;
    if (answer) return { qualifier: answer, correlationId, errors };
    if (!submission) return { qualifier: "error", correlationId, errors: [UNKNOWN_SUBMISSION] };
    await this.#submissions.decided(submission);
    return outcomeOf(submission);
  }

  /**
   * Only sets a flag on the submission. An unknown or already deleted ID gets the same response,
   * so a client can repeat the request.
   */
  delete({ correlationId }: Message): Said {
    const submission = this.#submissions.find(correlationId);
    if (submission) submission.isDeleted = true;
    return { qualifier: "response", correlationId };
  }
}
