/** The largest bodies that a route takes, built from its declaration. */
import { USUAL_BODY } from "@quorvex/contracts/api/route";
import { measureJson } from "../../src/platform/requests/bodies/measureJson.ts";
import {
  exampleAt,
  type Ids,
  type Place,
  placesOf,
  type SweepRequest,
  type SweptRoute,
  urlOf,
  withValue,
} from "./requests.ts";
import { plausibleRequest, type SweepTarget } from "./sweep.ts";

type Target = Pick<SweepTarget, "routes" | "samples">;

const MB = 1024 * 1024;
/** Leaves room for the field's own name. */
const FULL = 0.99;
const WHOLE_TEXT = /html$|^(?:body|csv|xml|xsd|xslt)$/iu;
/** Below the limits of a letter, which is then cleaned and stored. One "ş" doubles a text's memory. */
const LETTER_CHARACTERS = 9 * MB;
const UNKNOWN_FIELD = "unknown";
/** Two quotes and a comma. */
const LIST_MARKS = 3;
const PARAGRAPH = `<p>${"x".repeat(1_000)}</p>`;

function sizeOf(value: unknown): { bytes: number; values: number } {
  const json = Buffer.from(JSON.stringify(value) ?? "null");
  return { bytes: json.length + 1, values: measureJson(json).values + 1 };
}

export interface WorstBody {
  /** The route, and the field that is as long as the route allows. */
  name: string;
  method: string;
  url: string;
  json: Buffer;
  /** Holds only a field that the route doesn't know, so the bodies of many routes are the same. */
  isIgnored: boolean;
}

/**
 * One for each list of the route and for each page of HTML that it takes. A route without either gets a long list in a
 * field that nobody knows, and in each field that takes anything.
 */
export function worstBodies(
  target: Target,
  route: SweptRoute,
  ids: Ids,
  letterCharacters = LETTER_CHARACTERS,
): WorstBody[] {
  const { maxMb, maxValues } = { ...USUAL_BODY, ...route.body };
  const plausible: SweepRequest = { body: {}, ...plausibleRequest(target, route, ids) };
  const rest = sizeOf(plausible.body);
  const bytes = (maxMb * MB - rest.bytes) * FULL;
  const values = (maxValues - rest.values) * FULL;

  const listOf = (item: unknown): unknown[] => {
    const each = sizeOf(item);
    const length = Math.floor(Math.min(bytes / each.bytes, values / each.values));
    return Array.from({ length }, () => item);
  };
  const withLong = (place: Place, value: unknown): WorstBody => {
    const request = withValue(plausible, place, value, (parent) => exampleAt(route, parent, ids));
    return {
      name: `${route.name} ${place.slice(1).join(".")}`,
      method: route.method,
      url: urlOf(route, request),
      json: Buffer.from(JSON.stringify(request.body)),
      isIgnored: place.at(-1) === UNKNOWN_FIELD,
    };
  };

  const places = placesOf(route.shape).filter(({ place }) => place[0] === "body");
  const lists = places.filter(({ shape }) => shape.kind === "list");
  const free = places.filter(({ shape }) => shape.kind === "text" && shape.takesAnything);
  const pages = places.filter(
    ({ place }) => maxMb > 1 && place.length > 1 && WHOLE_TEXT.test(String(place.at(-1))),
  );
  const page = `ş${PARAGRAPH.repeat(Math.min(bytes, letterCharacters) / PARAGRAPH.length)}`;
  const fullList = listOf("x".repeat(bytes / values - LIST_MARKS));
  const isPlain = lists.length + pages.length === 0;
  return [
    ...lists.map(({ place }) => withLong(place, listOf(exampleAt(route, [...place, 0], ids)))),
    ...pages.map(({ place }) => withLong(place, page)),
    ...(isPlain ? free : []).map(({ place }) => withLong(place, fullList)),
    ...(isPlain ? [withLong(["body", UNKNOWN_FIELD], listOf({}))] : []),
  ];
}

const isLast = ({ method, path }: SweptRoute): boolean =>
  method === "DELETE" || path.includes("/auth/");

export function worstBodiesOf(target: Target, ids: Ids) {
  const writes = target.routes.filter(({ method }) => method !== "GET");
  const bodiesOf = (routes: readonly SweptRoute[]) =>
    routes.flatMap((route) => worstBodies(target, route, ids));
  return {
    bodies: bodiesOf(writes.filter((route) => !isLast(route))),
    lastBodies: bodiesOf(writes.filter(isLast)),
  };
}
