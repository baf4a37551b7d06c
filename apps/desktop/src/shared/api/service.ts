/** Turns route declarations into a service object. */
import type { BodyOf, QueryOf, Route } from "@quorvex/contracts/api/route";
import { type Answer, type CallOptions, type IsOptional, send } from "./client.ts";

type PathArguments<Path extends string> = Path extends `${string}:${infer Rest}`
  ? [id: string, ...PathArguments<Rest>]
  : [];

export type InputOf<R extends Route> = R["method"] extends "GET" ? QueryOf<R> : BodyOf<R>;

type Options<R extends Route> = CallOptions &
  (R["method"] extends "GET" ? unknown : { query?: QueryOf<R> });

type InputArguments<R extends Route> =
  IsOptional<InputOf<R>> extends true
    ? [input?: InputOf<R>, options?: Options<R>]
    : [input: InputOf<R>, options?: Options<R>];

/** Takes the path's parameters in order, then the query of a GET or the body of any other method. */
export type Operation<R extends Route> = (
  ...args: [...PathArguments<R["path"]>, ...InputArguments<R>]
) => Promise<Answer<R>>;

export type Service<Api extends Record<string, Route>> = {
  [Name in keyof Api]: Operation<Api[Name]>;
};

function parameterNames({ path }: Route): string[] {
  return path.match(/(?<=:)\w+/gu) ?? [];
}

export function operation<R extends Route>(route: R, defaults: CallOptions = {}): Operation<R> {
  const names = parameterNames(route);
  function request(...args: unknown[]): Promise<unknown> {
    const params = Object.fromEntries(names.map((name, index) => [name, args[index] as string]));
    const [input, options] = args.slice(names.length) as [object?, CallOptions?];
    const part = route.method === "GET" ? { query: input } : { body: input };
    return send(route, { ...defaults, ...options, params, ...part });
  }
  return request as Operation<R>;
}

export function service<Api extends Record<string, Route>>(
  api: Api,
  defaults?: CallOptions,
): Service<Api> {
  const operations = Object.entries(api).map(([name, route]) => [name, operation(route, defaults)]);
  return Object.fromEntries(operations) as Service<Api>;
}

type FieldArgument<Value> = undefined extends Value ? [value?: Value] : [value: Value];

/** An operation whose input is one field, passed by itself: `setStatus(id, "active")`. */
export function withField<R extends Route, Field extends keyof InputOf<R>>(
  route: R,
  field: Field,
  defaults?: CallOptions,
): (
  ...args: [...PathArguments<R["path"]>, ...FieldArgument<InputOf<R>[Field]>]
) => Promise<Answer<R>> {
  const request = operation(route, defaults) as (...args: unknown[]) => Promise<Answer<R>>;
  const count = parameterNames(route).length;
  return (...args) => request(...args.slice(0, count), { [field]: args[count] });
}

/** A removal that takes an optional reason for the audit log. Without one the body is empty. */
export function withReason<
  R extends Route<string, { body: { reason?: string }; response: unknown }>,
>(route: R): (id: string, reason?: string) => Promise<Answer<R>> {
  const request = operation(route) as (...args: unknown[]) => Promise<Answer<R>>;
  return (id, reason) => request(id, reason ? { reason } : {});
}
