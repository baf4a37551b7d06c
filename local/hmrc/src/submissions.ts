/** The submissions that HMRC has got. */
import { randomBytes } from "node:crypto";
import { checkSubmission } from "./checks.ts";
import { type HmrcError, readMessage, textOf, withoutPassword } from "./govTalk.ts";

export interface Submission {
  correlationId: string;
  receivedAt: string;
  messageClass: string;
  /** The employer's PAYE reference, "123/A246". */
  employer: string;
  taxYear: string;
  irMark: string;
  outcome: "checking" | "accepted" | "rejected";
  errors: HmrcError[];
  polls: number;
  /** The sender has deleted HMRC's response. */
  isDeleted: boolean;
  /** Without the password. */
  xml: string;
}

/** More than any test sends. The oldest are dropped first. */
const KEPT = 5_000;

export class Submissions {
  readonly #today: () => string;
  #all: Submission[] = [];
  /**
   * Checks still running, by correlation ID. Each removes its own entry when it ends, so a missing
   * entry means there is nothing to wait for.
   */
  readonly #verdicts = new Map<string, Promise<void>>();

  constructor(today: () => string) {
    this.#today = today;
  }

  /** Newest last. */
  all(): readonly Submission[] {
    return this.#all;
  }

  clear(): void {
    // Running checks are left alone: they finish on their own submission object and then remove
    // their entry.
    this.#all = [];
  }

  find(correlationId: string): Submission | undefined {
    // A deleted submission can't be found here, but `all()` still lists it.
    return this.#all.find((one) => one.correlationId === correlationId && !one.isDeleted);
  }

  /** Validates in the background, unless `verdict` is given. */
  receive(xml: string, verdict?: readonly HmrcError[]): Submission {
    const submission: Submission = {
      correlationId: randomBytes(16).toString("hex").toUpperCase(),
      receivedAt: new Date().toISOString(),
      messageClass: readMessage(xml).messageClass,
      employer: `${textOf(xml, "OfficeNo")}/${textOf(xml, "PayeRef")}`,
      taxYear: textOf(xml, "RelatedTaxYear"),
      irMark: textOf(xml, "IRmark"),
      outcome: "checking",
      errors: [],
      polls: 0,
      isDeleted: false,
      xml: withoutPassword(xml),
    };
    // Builds a new array, so a list returned earlier by `all()` keeps its length. The submission
    // objects are shared, so their outcome still changes in it.
    this.#all = [...this.#all, submission].slice(-KEPT);
    const decided = (errors: readonly HmrcError[]): void => {
      submission.errors = [...errors];
      submission.outcome = errors.length > 0 ? "rejected" : "accepted";
      this.#verdicts.delete(submission.correlationId);
    };
    // An empty array counts as given: `[]` accepts the submission at once, before this method
    // returns.
    if (verdict) {
      decided(verdict);
    } else {
      const failed = (error: unknown) => [{ number: "3000", text: String(error) }];
      // `catch` comes before `then`, so a check that fails with an exception also gets a verdict:
      // rejected, with error 3000. Otherwise the outcome would stay "checking".
      const checking = checkSubmission(xml, this.#today()).catch(failed).then(decided);
      this.#verdicts.set(submission.correlationId, checking);
    }
    return submission;
  }

  async decided({ correlationId }: Submission): Promise<void> {
    // Returns without waiting for a verdict if the check has ended or none was started.
    await this.#verdicts.get(correlationId);
  }
}
