/** Turns a declared route into the `query` and `transformResponse` of an endpoint. */
import {
  type BodyOf,
  type DataOf,
  type ParamsOf,
  pathOf,
  type QueryOf,
  type ResponseOf,
  type Route,
} from "@quorvex/contracts/api/route";
import type { FetchArgs } from "@reduxjs/toolkit/query/react";

interface Input<R extends Route> {
  params?: ParamsOf<R>;
  query?: QueryOf<R>;
  body?: BodyOf<R>;
}

interface Endpoint<Arg, Answer, Result> {
  query: (arg: Arg) => FetchArgs;
  transformResponse: (answer: Answer) => Result;
}

function queryOf<R extends Route, Arg>(route: R, toInput?: (arg: Arg) => Input<R>) {
  return (arg: Arg): FetchArgs => {
    const { params, query, body } = toInput?.(arg) ?? {};
    const url = pathOf(route, params ?? ({} as ParamsOf<R>));
    return { method: route.method, url, params: query as FetchArgs["params"], body };
  };
}

/**
 * The screen receives the envelope's `data`:
 *
 *     build.query({ ...endpoint(api.get, (id: string) => ({ params: { id } })), providesTags })
 */
export function endpoint<R extends Route, Arg = void>(
  route: R,
  toInput?: (arg: Arg) => Input<R>,
): Endpoint<NoInfer<Arg>, { data: DataOf<R> }, DataOf<R>> {
  return { query: queryOf(route, toInput), transformResponse: (answer) => answer.data };
}

/** For a paged list: the screen receives `data` and `meta`. */
export function pagedEndpoint<R extends Route, Arg = void>(
  route: R,
  toInput?: (arg: Arg) => Input<R>,
): Endpoint<NoInfer<Arg>, ResponseOf<R>, ResponseOf<R>> {
  return { query: queryOf(route, toInput), transformResponse: (answer) => answer };
}
