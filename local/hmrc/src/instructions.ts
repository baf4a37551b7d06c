/** What a person or a test wants HMRC to do next, so that what is rare there can be seen here. */
import type { HmrcError } from "./govTalk.ts";

export type Call = "token" | "submit" | "poll" | "delete";

export interface Instruction {
  /** The call that it is for; a submission when none is named. */
  on?: Call;
  /** How many such calls; one when it doesn't say. */
  times?: number;
  delayMs?: number;
  /** Breaks the connection before the message is read, or when HMRC has it. */
  drop?: "before" | "after";
  /** Answers with this HTTP status and no message. */
  status?: number;
  /** Answers so at once. */
  answer?: "acknowledgement" | "response" | "error";
  /** The errors of that answer; of a submission that is acknowledged, those that polls will be told. */
  errors?: HmrcError[];
}

export class Instructions {
  #waiting: Required<Pick<Instruction, "on" | "times">>[] = [];

  add({ on = "submit", times = 1, ...rest }: Instruction): void {
    this.#waiting.push({ ...rest, on, times });
  }

  clear(): void {
    this.#waiting = [];
  }

  /** The oldest one for this call, which is used up by it. */
  take(call: Call): Instruction {
    const next = this.#waiting.find(({ on }) => on === call);
    if (!next) return {};
    next.times -= 1;
    this.#waiting = this.#waiting.filter(({ times }) => times > 0);
    return next;
  }
}
