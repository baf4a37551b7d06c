/** Serves declared routes in the mobile API's envelope. A handler returns the `data`, or throws a refusal. */
import type { ResponseOf, Route } from "@quorvex/contracts/api/route";
import type { Express, Request, RequestHandler } from "express";
import {
  featureRouter,
  type RouteData,
  type RouteHandler,
  type RouteRequest,
} from "../../../platform/requests/routes.ts";
import { answerErrors } from "./errors.ts";
import type { RefusalName } from "./refusals.ts";
import { noteRoute } from "./requestLog.ts";

/** `Record<string, never>` is the `data` of a route that has nothing to report. */
type Result<R extends Route> =
  ResponseOf<R> extends { data: Record<string, never> } ? void : RouteData<R>;

interface RouterOptions {
  /** Starts the log line of an unexpected error. */
  logPrefix: string;
  unexpected?: RefusalName;
  /** Run before each route's own guards. */
  guards?: readonly RequestHandler[];
}

export interface MobileRouter {
  answer: <R extends Route>(
    route: R,
    guards: readonly RequestHandler[],
    respond: (req: RouteRequest<R>) => Promise<Result<R>> | Result<R>,
  ) => void;
  /** For a route that writes its response itself. */
  serve(route: Route, guards: readonly RequestHandler[], handler: RequestHandler): void;
  mountOn(app: Express): void;
}

export function mobileRouter(basePath: string, options: RouterOptions): MobileRouter {
  const router = featureRouter(basePath);
  const serve: MobileRouter["serve"] = (route, guards, handler) => {
    router.serve(
      route,
      noteRoute(route),
      ...(options.guards ?? []),
      ...guards,
      handler as RouteHandler<Route>,
    );
  };
  return {
    serve,
    answer(route, guards, respond) {
      serve(route, guards, async (req, res) => {
        const data = await respond(req as unknown as RouteRequest<typeof route>);
        res.json({ success: true, data: data ?? {} });
      });
    },
    mountOn(app) {
      app.use(basePath, router, answerErrors(options.logPrefix, options.unexpected));
    },
  };
}

/** A middleware from a check that throws a refusal. */
export function guard(
  check: (req: Request<Record<string, string>, unknown, Record<string, unknown>>) => unknown,
): RequestHandler {
  return async (req, _res, next) => {
    await check(req as Parameters<typeof check>[0]);
    next();
  };
}
