/** Connects the route declarations of `@quorvex/contracts/api` to Express. */
import type {
  BodyOf,
  DataOf,
  FileResponse,
  Method,
  ParamsOf,
  QueryOf,
  ResponseOf,
  Route,
} from "@quorvex/contracts/api/route";
import { type Request, type RequestHandler, type Response, Router } from "express";
import { sendServerError } from "./answers.ts";
import { Refused } from "./refused.ts";
import type { Rows } from "./rowByRow.ts";

/**
 * Any value that `res.json` turns into `T`: a date or an object id may stand where `T` has a string, and `Rows` where it
 * has a list.
 */
export type Serialisable<T> = T extends string
  ? string extends T
    ? string | Date | { toHexString(): string }
    : T
  : T extends readonly (infer Item)[]
    ? readonly Serialisable<Item>[] | Rows<Serialisable<Item>>
    : T extends object
      ? { readonly [Key in keyof T]: Serialisable<T[Key]> }
      : T;

/** The declared field names with unknown values: a client can send anything, so handlers still parse. */
export type Untrusted<T> = {
  [Key in T extends object ? keyof T : never]?: unknown;
};

type UntrustedQuery<T> = {
  [Key in T extends object ? keyof T : never]?: Request["query"][string];
};

export type RouteRequest<R extends Route> = Request<
  ParamsOf<R>,
  unknown,
  Untrusted<BodyOf<R>>,
  UntrustedQuery<QueryOf<R>>
>;

export type RouteResponse<R extends Route> = Response<
  ResponseOf<R> extends FileResponse ? Buffer | string : Serialisable<ResponseOf<R>>
>;

/** What a handler may put in the `data` of its response. */
export type RouteData<R extends Route> = Serialisable<DataOf<R>>;

/** A request handler that was type-checked against route `R`. */
export type RouteHandler<R extends Route> = RequestHandler & { readonly checkedAgainst: R };

/** What a handler does with a request of route `R`. */
export type Responder<R extends Route> = (req: RouteRequest<R>, res: RouteResponse<R>) => unknown;

type OnError = (res: Response, error: unknown, name: string) => unknown;

/** The frame of every handler: sends the `Refused` that it returns, and answers an unexpected error. */
export function handler(
  name: string,
  respond: (req: Request, res: Response) => unknown,
  onError: OnError = sendServerError,
): RequestHandler {
  return async (req, res) => {
    let outcome: unknown;
    try {
      outcome = await respond(req, res);
    } catch (error) {
      outcome = await onError(res, error, name);
    }
    if (outcome instanceof Refused) outcome.send(res);
  };
}

/**
 * A handler for one declared route: `routeHandler<typeof notesApi.update>("updateNote", ...)`. It responds, or returns
 * a `Refused`. An unexpected error is logged under `name` and answered with the standard error body, unless the
 * route's clients expect another body: then pass `onError`.
 */
export function routeHandler<R extends Route>(
  name: string,
  respond: Responder<R>,
  onError?: OnError,
): RouteHandler<R> {
  const respondTo = respond as unknown as Parameters<typeof handler>[1];
  return handler(name, respondTo, onError) as RouteHandler<R>;
}

export interface FeatureRouter extends Router {
  /** Adds a declared route: its guards in order, then its handler. */
  serve<R extends Route>(
    route: R,
    ...handlers: [...guards: RequestHandler[], handler: RouteHandler<NoInfer<R>>]
  ): void;
}

/** A router for declared routes. The process must mount it at `basePath`. */
export function featureRouter(basePath: string): FeatureRouter {
  const router = Router();
  function serve({ method, path }: Route, ...handlers: RequestHandler[]): void {
    if (!`${path}/`.startsWith(`${basePath}/`)) throw new Error(`${path} is outside ${basePath}`);
    const verb = method.toLowerCase() as Lowercase<Method>;
    router[verb](path.slice(basePath.length) || "/", ...handlers);
  }
  return Object.assign(router, { serve });
}
