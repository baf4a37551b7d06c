/** The wrapper for the password and e-mail confirmation handlers. */
import type { ResponseOf, Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { sendServerError } from "../platform/requests/answers.ts";
import { Refused, refusedInWords } from "../platform/requests/refused.ts";
import { pingDatabase } from "../platform/database/connection.ts";
import { wasTurnedAway } from "../platform/limits/accountTaskLimit.ts";
import { codeOf, type Log } from "../platform/log.ts";
import { routeHandler, type RouteHandler, type RouteRequest } from "../platform/requests/routes.ts";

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
      return outcome instanceof Refused ? outcome : res.json(outcome);
    },
    (res, error) => {
      if (wasTurnedAway(error)) return sendServerError(res, error);
      log.error(`${res.req.method} ${res.req.path} not completed: ${codeOf(error)}`);
      return refusedInWords(500, "Sunucu hatası / Server error").send(res);
    },
  );
}
