/** Builds requests for a declared route: a plausible one, and copies of it with one value replaced. */
import type { Route } from "@quorvex/contracts/api/route";
import { TEST_VALUES } from "../settings.ts";
import { findRouteTypes, type TableSource } from "./declarations.ts";
import { type Shape, shapeOf } from "./shapes.ts";

/** A valid id that no record has. */
export const UNKNOWN_ID = "0123456789abcdef01234567";
const DEEPEST_FIELD = 5;

/** Fixture ids by key; see `fixtureKey`. */
export type Ids = Readonly<Record<string, string>>;
export type Values = Readonly<Record<string, unknown>>;

export interface SweepRequest {
  params: Values;
  query?: Values;
  body?: unknown;
}

export interface SweptRoute extends Route {
  /** "feature.route". */
  name: string;
  /** The shape of a `SweepRequest` for this route. */
  shape: Shape;
}

/** A place in a request, such as ["body", "moves", 0, "toMemberId"]. */
export type Place = readonly (string | number)[];

export type RouteTable = Readonly<Record<string, Readonly<Record<string, Route>>>>;

export function sweptRoutes(table: RouteTable, source: TableSource): SweptRoute[] {
  return Object.entries(table).flatMap(([feature, routes]) =>
    Object.entries(routes).map(([name, route]) => {
      const types = shapeOf(findRouteTypes(source, feature, name));
      const { query, body } = types.kind === "object" ? types.fields : {};
      const param = { shape: { kind: "text" }, isOptional: false } as const;
      const names = route.path.match(/(?<=:)\w+/gu) ?? [];
      const params: Shape = {
        kind: "object",
        fields: Object.fromEntries(names.map((one) => [one, param])),
      };
      const fields = {
        params: { shape: params, isOptional: false },
        ...(query && { query: { ...query, isOptional: false } }),
        ...(body && { body: { ...body, isOptional: false } }),
      };
      return { ...route, name: `${feature}.${name}`, shape: { kind: "object", fields } };
    }),
  );
}

function fieldName(place: Place): string {
  return String(place.findLast((step) => typeof step === "string"));
}

/** The key of a place's fixture: the path up to the parameter, else "feature.name", else the name. */
export function fixtureKey(route: SweptRoute, place: Place, ids: Ids): string | undefined {
  const name = fieldName(place).replace(/Ids$/u, "Id");
  const prefix = place[0] === "params" ? `${route.path.split(`:${name}`)[0]}:${name}` : "";
  const inFeature = `${route.name.split(".")[0]}.${name}`;
  return [prefix, inFeature, name].find((key) => Object.hasOwn(ids, key));
}

const TEXT_BY_NAME: readonly (readonly [RegExp, string])[] = [
  [/(?:^id|Ids?)$/u, UNKNOWN_ID],
  [/email|^(?:to|cc|bcc)$/iu, "sweep@example.com"],
  [/date|At$/iu, TEST_VALUES.QUORVEX_TODAY],
  [/^taxYear$/u, "2026-27"],
  [/year/iu, "2026"],
  // No request of a test may leave this machine.
  [/host/iu, "127.0.0.1"],
];

function plainExample(shape: Shape, name: string): unknown {
  if (shape.kind === "choice") return shape.values[0];
  if (shape.kind === "boolean") return true;
  if (shape.kind === "number") return /year/iu.test(name) ? 2026 : 1;
  if (shape.kind === "day") return TEST_VALUES.QUORVEX_TODAY;
  return TEXT_BY_NAME.find(([pattern]) => pattern.test(name))?.[1] ?? "Plausible text";
}

function shapeAt(shape: Shape | undefined, [step, ...rest]: Place): Shape | undefined {
  if (step === undefined || !shape) return shape;
  if (shape.kind === "list") return shapeAt(shape.item, rest);
  return shape.kind === "object" ? shapeAt(shape.fields[step]?.shape, rest) : undefined;
}

/** A plausible value for a place: required fields only, with fixture ids where there are any. */
export function exampleAt(route: SweptRoute, place: Place, ids: Ids): unknown {
  const shape = shapeAt(route.shape, place);
  if (shape?.kind === "list") return [exampleAt(route, [...place, 0], ids)];
  if (shape?.kind === "object") {
    const required = Object.keys(shape.fields).filter((name) => !shape.fields[name]?.isOptional);
    return Object.fromEntries(
      required.map((name) => [name, exampleAt(route, [...place, name], ids)]),
    );
  }
  return (
    ids[fixtureKey(route, place, ids) ?? ""] ?? (shape && plainExample(shape, fieldName(place)))
  );
}

/** Every place below `place`, optional fields included. */
export function placesOf(shape: Shape, place: Place = []): { place: Place; shape: Shape }[] {
  if (place.length > DEEPEST_FIELD) return [];
  const children: [string | number, Shape][] = shape.kind === "list" ? [[0, shape.item]] : [];
  if (shape.kind === "object") {
    for (const [name, field] of Object.entries(shape.fields)) children.push([name, field.shape]);
  }
  return children.flatMap(([step, child]) => [
    { place: [...place, step], shape: child },
    ...placesOf(child, [...place, step]),
  ]);
}

/** A copy of `request` with `value` at `place`. `fill` supplies the optional parents that it lacks. */
export function withValue(
  request: SweepRequest,
  place: Place,
  value: unknown,
  fill: (parent: Place) => unknown,
): SweepRequest {
  const copy = structuredClone(request);
  let parent = copy as unknown as Record<string | number, unknown>;
  for (const [index, step] of place.entries()) {
    if (index === place.length - 1) parent[step] = value;
    else parent = (parent[step] ??= fill(place.slice(0, index + 1))) as typeof parent;
  }
  return copy;
}

function asText(value: unknown): string {
  return typeof value === "string" ? value : JSON.stringify(value);
}

/** A list repeats its name, and an object uses brackets: `status[$ne]=x`. */
function queryPairs([name, value]: [string, unknown]): [string, string][] {
  if (Array.isArray(value)) return value.map((item) => [name, asText(item)]);
  if (typeof value !== "object" || value === null) return [[name, asText(value ?? null)]];
  return Object.entries(value).map(([key, item]) => [`${name}[${key}]`, asText(item)]);
}

export function urlOf({ path }: Route, { params, query = {} }: SweepRequest): string {
  const filled = path.replaceAll(/:(\w+)/gu, (_match, name: string) =>
    encodeURIComponent(asText(params[name])),
  );
  const search = new URLSearchParams(Object.entries(query).flatMap(queryPairs)).toString();
  return search ? `${filled}?${search}` : filled;
}
