/** How the password and confirmation routes answer: a result, a refusal, or a failure that tells nothing. */
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Request, RequestHandler } from "express";
import { refuse, refuseInWords } from "../platform/answers.ts";
import { hearDatabase } from "../platform/database.ts";
import { codeOf, type Log } from "../platform/log.ts";

interface Refused {
  refusal: Refusal;
  status: number;
}
export type Outcome = Refused | { success: true; message?: string; [key: string]: unknown };

export function refused(refusal: Refusal, status = 400): Refused {
  return { refusal, status };
}

function isRefused(outcome: Outcome): outcome is Refused {
  return "refusal" in outcome;
}

/** Only an error's code is logged: its text may quote the request, and with it a password or a link. */
export function answering(log: Log, work: (req: Request) => Promise<Outcome>): RequestHandler {
  return async (req, res) => {
    try {
      await hearDatabase();
      const outcome = await work(req);
      if (isRefused(outcome)) refuse(res, outcome.status, outcome.refusal);
      else res.json(outcome);
    } catch (error) {
      log.error(`${req.method} ${req.path} not completed: ${codeOf(error)}`);
      refuseInWords(res, 500, "Sunucu hatası / Server error");
    }
  };
}
