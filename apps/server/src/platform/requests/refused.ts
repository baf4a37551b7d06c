/** Refusals: how a request is answered that can't be done. What isn't foreseen is thrown instead. */
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Response } from "express";

interface Body {
  code?: string;
  message?: string;
  /** The one input field at fault. */
  field?: string;
  [more: string]: unknown;
}

/**
 * The one value that holds a refusal: a handler, or a step that it calls, returns it, and `routeHandler` sends it. Code
 * outside a handler, such as a guard, calls `send`. It is abstract so that only the functions below make one.
 */
export abstract class Refused {
  readonly status: number;
  readonly body: Readonly<Body>;

  constructor(status: number, body: Body) {
    this.status = status;
    this.body = { success: false, ...body };
  }

  send(res: Response): Response {
    return res.status(this.status).json(this.body);
  }
}

class Answer extends Refused {}

export function bothLanguages({ tr, en }: Pick<Refusal, "tr" | "en">): string {
  return `${tr} / ${en}`;
}

interface Reason extends Refusal {
  /** Further detail, such as the names of the fields that caused the refusal. */
  detail?: string;
}

const aboutOf = ({ field, detail }: Reason) => ({
  ...(field !== undefined && { field }),
  ...(detail !== undefined && { detail }),
});

/** The usual refusal, and the form of every new one. `more` holds what else the route documents. */
export function refused(status: number, reason: Reason, more: object = {}): Refused {
  const message = bothLanguages(reason);
  return new Answer(status, { code: reason.code, message, ...aboutOf(reason), ...more });
}

/**
 * The languages apart: `message` Turkish, `messageEn` English. For leavers, directors, pensions and interrupted runs,
 * whose clients show one of the two.
 */
export function refusedApart(status: number, reason: Reason, more: object = {}): Refused {
  const { code, tr: message, en: messageEn } = reason;
  return new Answer(status, { code, message, ...aboutOf(reason), messageEn, ...more });
}

/** For the forms of companies, accounts and EPS settings, whose clients show the text beside the field. */
export function refusedField(status: number, reason: Refusal & { field: string }): Refused {
  return refused(status, reason, { cat: "data", tr: reason.tr, en: reason.en });
}

/** Only a sentence. For older routes, whose clients show it as it is and never branch on it. */
export function refusedInWords(status: number, message: string, more: object = {}): Refused {
  return new Answer(status, { message, ...more });
}

/** The pay run's rules write the whole answer, because the desktop shows it before it sends the run. */
export function refusedByRules({ status, body }: { status: number; body: object }): Refused {
  return new Answer(status, { ...body });
}

/** Only a code, or one with a text in one language. For files, links and support, whose clients have their own texts. */
export function refusedByCode(status: number, code: string, more: object = {}): Refused {
  return new Answer(status, { code, ...more });
}
