/** The wrapper for the password and e-mail confirmation handlers. */
import type { ResponseOf, Route } from "@quorvex/contracts/api/route";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Response } from "express";
import { refuse, refuseInWords, sendServerError } from "../platform/requests/answers.ts";
import { pingDatabase } from "../platform/database/connection.ts";
import { wasTurnedAway } from "../platform/limits/accountTaskLimit.ts";
import { codeOf, type Log } from "../platform/log.ts";
import { routeHandler, type RouteHandler, type RouteRequest } from "../platform/requests/routes.ts";

interface Refused {
  refusal: Refusal;
  status: number;
}

export function refused(refusal: Refusal, status = 400): Refused {
  return { refusal, status };
}

function isRefused(outcome: unknown): outcome is Refused {
  return typeof outcome === "object" && outcome !== null && "refusal" in outcome;
}

/** Only an error's code is logged: its text may quote the request, and with it a password or a link. */
export function answering<R extends Route>(
  log: Log,
  work: (req: RouteRequest<R>) => Promise<Refused | ResponseOf<R>>,
): RouteHandler<R> {
  return routeHandler<R>(
    "auth",
    async (req, res: Response) => {
      await pingDatabase();
      const outcome = await work(req);
      return isRefused(outcome) ? refuse(res, outcome.status, outcome.refusal) : res.json(outcome);
    },
    (res, error) => {
      if (wasTurnedAway(error)) return sendServerError(res, error);
      log.error(`${res.req.method} ${res.req.path} not completed: ${codeOf(error)}`);
      return refuseInWords(res, 500, "Sunucu hatası / Server error");
    },
  );
}
