/** The largest bodies that a route takes, built from its declaration. */
import { MAX_ITEMS, USUAL_BODY } from "@quorvex/contracts/api/route";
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
/** Below the limits of a letter, which is then cleaned and stored. One "ş" doubles a text's memory. */
const LETTER_CHARACTERS = 9 * MB;
const LONGEST_PAGE = 5_000;
const UNKNOWN_FIELD = "unknown";
/** Two quotes and a comma. */
const LIST_MARKS = 3;
const PARAGRAPH = `<p>${"x".repeat(1_000)}</p>`;

function sizeOf(value: unknown): { bytes: number; values: number } {
  const json = Buffer.from(JSON.stringify(value) ?? "null");
  const values = measureJson(json, { ...USUAL_BODY, maxValues: Infinity });
  return { bytes: json.length + 1, values: values + 1 };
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

/** Stands for the large value while the rest of the body is made. */
const LARGE_VALUE = "the large value";

/** In place of `JSON.stringify`, which takes a third of a second for a letter. */
const plainText = (characters: number): Buffer => Buffer.from(`"${"x".repeat(characters)}"`);

const letters = new Map<number, Buffer>();

/** Most routes that take a letter take one of the same length. */
function letterOf(characters: number): Buffer {
  const known = letters.get(characters);
  if (known) return known;
  const letter = Buffer.from(`"ş${PARAGRAPH.repeat(characters / PARAGRAPH.length)}"`);
  letters.set(characters, letter);
  return letter;
}

/** The owner's request with another value at one place. */
function requestWith(
  target: Target,
  route: SweptRoute,
  { ids, place, value }: { ids: Ids; place: Place; value: unknown },
): SweepRequest {
  const plausible: SweepRequest = { body: {}, ...plausibleRequest(target, route, ids) };
  return withValue(plausible, place, value, (parent) => exampleAt(route, parent, ids));
}

const asSent = (route: SweptRoute, request: SweepRequest, place: Place, json: Buffer) => ({
  name: `${route.name} ${place.slice(1).join(".")}`,
  method: route.method,
  url: urlOf(route, request),
  json,
  isIgnored: place.at(-1) === UNKNOWN_FIELD,
});

/** The owner's request with a large value, given as JSON, at one place of its body. */
function bodyWith(
  target: Target,
  route: SweptRoute,
  { ids, place, large }: { ids: Ids; place: Place; large: Buffer },
): WorstBody {
  const request = requestWith(target, route, { ids, place, value: LARGE_VALUE });
  const [before = "", after = ""] = JSON.stringify(request.body).split(`"${LARGE_VALUE}"`);
  const json = Buffer.concat([Buffer.from(before), large, Buffer.from(after)]);
  return asSent(route, request, place, json);
}

const bodyPlaces = ({ shape }: SweptRoute) =>
  placesOf(shape).filter(({ place }) => place[0] === "body");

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
  const { maxMb, maxValues, longTexts, longLists } = { ...USUAL_BODY, ...route.body };
  const rest = sizeOf(plausibleRequest(target, route, ids).body);
  const bytes = (maxMb * MB - rest.bytes) * FULL;
  const values = (maxValues - rest.values) * FULL;

  const listOf = (item: unknown, name = UNKNOWN_FIELD): unknown[] => {
    const each = sizeOf(item);
    const most = longLists.includes(name) ? Infinity : MAX_ITEMS;
    const length = Math.floor(Math.min(bytes / each.bytes, values / each.values, most));
    return Array.from({ length }, () => item);
  };
  const withLarge = (place: Place, large: Buffer) => bodyWith(target, route, { ids, place, large });
  const withList = (place: Place, list: unknown[]) =>
    withLarge(place, Buffer.from(JSON.stringify(list)));
  const withItems = (place: Place) =>
    withList(place, listOf(exampleAt(route, [...place, 0], ids), String(place.at(-1))));

  const places = bodyPlaces(route);
  const lists = places.filter(({ shape }) => shape.kind === "list");
  const free = places.filter(({ shape }) => shape.kind === "text" && shape.takesAnything);
  const pages = places.filter(({ place }) => maxMb > 1 && longTexts.includes(String(place.at(-1))));
  const letter = () => letterOf(Math.min(bytes, letterCharacters));
  const fullList = listOf("x".repeat(bytes / values - LIST_MARKS));
  const isPlain = lists.length + pages.length === 0;
  return [
    ...lists.map(({ place }) => withItems(place)),
    ...pages.map(({ place }) => withLarge(place, letter())),
    ...(isPlain ? free : []).map(({ place }) => withList(place, fullList)),
    ...(isPlain ? [withList(["body", UNKNOWN_FIELD], listOf({}))] : []),
  ];
}

/** One text as long as the body may be, in a field that is for a short one. */
function longText(target: Target, route: SweptRoute, ids: Ids): WorstBody {
  const { maxMb, longTexts } = { ...USUAL_BODY, ...route.body };
  const field = bodyPlaces(route).find(
    ({ place: [, name, ...rest], shape }) =>
      shape.kind === "text" && rest.length === 0 && !longTexts.includes(String(name)),
  );
  const place = field?.place ?? ["body", UNKNOWN_FIELD];
  const rest = sizeOf(plausibleRequest(target, route, ids).body);
  const large = plainText((maxMb * MB - rest.bytes) * FULL);
  return bodyWith(target, route, { ids, place, large });
}

const hasPages = ({ shape }: SweptRoute): boolean =>
  placesOf(shape).some(({ place }) => place.join(".") === "query.limit");

const isLast = ({ method, path }: SweptRoute): boolean =>
  method === "DELETE" || path.includes("/auth/");

export function worstBodiesOf(target: Target, ids: Ids) {
  const reads = target.routes.filter((route) => route.method === "GET" && hasPages(route));
  const writes = target.routes.filter(({ method }) => method !== "GET");
  const bodiesOf = (routes: readonly SweptRoute[]) =>
    routes.flatMap((route) => worstBodies(target, route, ids));
  return {
    bodies: bodiesOf(writes.filter((route) => !isLast(route))),
    lastBodies: bodiesOf(writes.filter(isLast)),
    /** The longest pages. Like the others they have a body, although no read needs one. */
    longReads: reads.map((route) => {
      const place = ["query", "limit"];
      const request = requestWith(target, route, { ids, place, value: LONGEST_PAGE });
      return asSent(route, request, place, Buffer.from(JSON.stringify(request.body)));
    }),
    /** Made one by one: together they would fill the memory. */
    longTexts: writes.map((route) => () => longText(target, route, ids)),
  };
}
