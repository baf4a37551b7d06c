/** Scripts the stand-in's next responses, so that a developer or a test can reproduce rare failures. */
import type { HmrcError } from "./govTalk.ts";

export type Call = "token" | "submit" | "poll" | "delete";

export interface Instruction {
  /** The call that it applies to. Defaults to "submit". */
  on?: Call;
  /** How many calls it applies to. Defaults to 1. */
  times?: number;
  delayMs?: number;
  /** Drops the connection before the message is read, or after it is received. */
  drop?: "before" | "after";
  /** Answers with this HTTP status and no message. */
  status?: number;
  /** Responds immediately with this qualifier. */
  answer?: "acknowledgement" | "response" | "error";
  /** The errors of that response. For an acknowledged submission, the errors that its polls return. */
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

  /** Consumes one use of the oldest instruction for this call. */
  take(call: Call): Instruction {
    const next = this.#waiting.find(({ on }) => on === call);
    if (!next) return {};
    next.times -= 1;
    this.#waiting = this.#waiting.filter(({ times }) => times > 0);
    return next;
  }
}
