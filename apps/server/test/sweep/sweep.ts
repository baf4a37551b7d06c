/** The route sweep: tests that hold for every declared route of an API. See README.md in this folder. */
import { format } from "node:util";
import { USUAL_BODY } from "@quorvex/contracts/api/route";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { finishWork } from "../../src/processes/finishWork.ts";
import type { Answer, Caller } from "../httpCaller.ts";
import { mostCalled } from "./callCount.ts";
import { type Change, type DatabaseWatch, watchDatabase } from "./databaseWatch.ts";
import {
  exampleAt,
  fixtureKey,
  type Ids,
  type Place,
  placesOf,
  type SweepRequest,
  type SweptRoute,
  UNKNOWN_ID,
  urlOf,
  type Values,
  withValue,
} from "./requests.ts";
import type { Shape } from "./shapes.ts";

export interface Visitor {
  token?: string;
  /** The ids of the visitor's own records. */
  ids: Ids;
}

/** What a stranger must neither see nor change. */
export interface Protected {
  /** Fixture ids to try in the stranger's requests. */
  ids: Ids;
  documentIds: ReadonlySet<string>;
  /** Words that only the protected records contain. */
  words: readonly string[];
}

export interface SweepSetup {
  call: Caller;
  /** Owns the protected records. Malformed input is sent in this name, so that it reaches the handlers. */
  owner: Visitor;
  strangers: Readonly<Record<string, Visitor & { protected: Protected }>>;
  stop(): Promise<void>;
}

/** Values that a route needs to get past its first checks; they override the generated ones. */
export type Sample = (ids: Ids) => { params?: Values; query?: Values; body?: Values };

export interface SweepTarget {
  routes: readonly SweptRoute[];
  /** By the route's name. "notes.list?employeeId" is for the requests that have that filter. */
  samples: Readonly<Record<string, Sample>>;
  /** The code with which a route refuses even its plausible request, because a test can't send what it needs. */
  refuses?: Readonly<Record<string, string>>;
  /** Routes that respond 2xx to somebody else's id in the path without doing anything, by name. */
  ignoresForeignIds: readonly string[];
  /** By route name, the one field that may hold the id of somebody in another account. */
  foreignIdFields?: Readonly<Record<string, string>>;
  start(): Promise<SweepSetup>;
}

/** Only ends a test that hangs. */
const BACKGROUND_LIMIT_MS = 60_000;

const BAD_VALUES: readonly unknown[] = [
  null,
  ["x", "y"],
  { toString: 1 },
  { $ne: null },
  "a\0b",
  1e308,
  "0000-01-01",
];
const BAD_SEGMENTS: readonly unknown[] = [...BAD_VALUES, "0000", UNKNOWN_ID];
/** A search for this is longer than any pattern that the database takes. */
const BAD_QUERY: readonly unknown[] = [...BAD_VALUES, "x".repeat(40_000)];
const BAD: Readonly<Record<string, readonly unknown[]>> = {
  params: BAD_SEGMENTS,
  query: BAD_QUERY,
};

interface Sent extends Pick<Answer, "status" | "body"> {
  /** The request in one line, for a failure message. */
  sent: string;
}

interface Outcome extends Answer, Sent {
  changes: Change[];
}

type Samples = Pick<SweepTarget, "samples">;

function withSample(request: SweepRequest, sample: Sample | undefined, ids: Ids): SweepRequest {
  const { params, query, body } = sample?.(ids) ?? {};
  return {
    ...request,
    ...(params && { params: { ...request.params, ...params } }),
    ...(query && { query: { ...request.query, ...query } }),
    ...(body && { body: { ...(request.body as object), ...body } }),
  };
}

/** A request that the route would accept from the owner of the records with these ids. */
export function plausibleRequest({ samples }: Samples, route: SweptRoute, ids: Ids): SweepRequest {
  return withSample(exampleAt(route, [], ids) as SweepRequest, samples[route.name], ids);
}

/** The plausible request, and one for each filter that a list can have. */
export function filteredRequests(
  { samples }: Samples,
  route: SweptRoute,
  ids: Ids,
): SweepRequest[] {
  const plain = plausibleRequest({ samples }, route, ids);
  const fill = (at: Place) => exampleAt(route, at, ids);
  const filters = placesOf(route.shape).filter(
    ({ place }) => place[0] === "query" && place.length === 2,
  );
  const filtered = filters.map(({ place }) =>
    withSample(
      withValue(plain, place, fill(place), fill),
      samples[`${route.name}?${place[1]}`],
      ids,
    ),
  );
  return [plain, ...filtered];
}

/** A plausible request that stops at the first checks would prove nothing. */
export function expectHandled(
  { refuses = {} }: Pick<SweepTarget, "refuses">,
  { name }: SweptRoute,
  { status, body, sent }: Sent,
): void {
  const { code } = body as { code?: string };
  const expected = refuses[name] ? `400 ${refuses[name]}:` : "(?!40[013])";
  expect(`${status} ${code}: ${sent}`).toMatch(new RegExp(`^${expected}`, "u"));
}

/** Starts the target for this test file. */
export function startForFile(target: SweepTarget) {
  let setup: SweepSetup;
  let watch: DatabaseWatch;
  let count = 0;
  beforeAll(async () => {
    setup = await target.start();
    watch = await watchDatabase();
  });
  afterAll(async () => {
    watch?.stop();
    await setup?.stop();
  });

  async function sendText(
    method: string,
    url: string,
    { token, body }: { token?: string | undefined; body?: string | undefined },
  ): Promise<Outcome> {
    count += 1;
    // Each request comes from another address, so that no rate limit by address hides a handler.
    const headers = { "x-forwarded-for": `10.0.${(count >> 8) & 255}.${count & 255}` };
    const answer = await setup.call(method, url, { token, headers, body });
    await finishWork(Promise.resolve(), BACKGROUND_LIMIT_MS);
    return { ...answer, sent: `${url} ${body ?? ""}`, changes: await watch.undo() };
  }

  function send(route: SweptRoute, request: SweepRequest, token?: string): Promise<Outcome> {
    const body = route.method === "GET" ? undefined : JSON.stringify(request.body);
    return sendText(route.method, urlOf(route, request), { token, body });
  }

  const plausible = (route: SweptRoute, ids: Ids) => plausibleRequest(target, route, ids);

  function varied(route: SweptRoute, ids: Ids, place: Place, value: unknown): SweepRequest {
    return withValue(plausible(route, ids), place, value, (at) => exampleAt(route, at, ids));
  }

  return { setup: () => setup, send, sendText, plausible, varied };
}

export const titled = (routes: readonly SweptRoute[]) =>
  routes.map((route) => [`${route.name}: ${route.method} ${route.path}`, route] as const);

function leaksOf({ body, sent, changes }: Outcome, { documentIds, words }: Protected): string[] {
  const shown = JSON.stringify(body);
  const ids = [...documentIds];
  const secrets = [...words, ...ids.filter((id) => !sent.includes(id))];
  const written = changes.filter(({ id, isNew, json }) =>
    isNew ? [...words, ...ids].some((one) => json.includes(one)) : documentIds.has(id),
  );
  return [
    ...secrets.filter((secret) => shown.includes(secret)).map((secret) => `shows ${secret}`),
    ...written.map(({ collection }) => `writes to ${collection}`),
  ];
}

/** No stranger reads or changes the owner's data, whichever of the owner's ids it sends. */
export function sweepStrangers(target: SweepTarget): void {
  const { setup, send, plausible, varied } = startForFile(target);

  /** First with all the protected ids, then with one of them among the stranger's own. */
  function attempts(route: SweptRoute, own: Ids, foreign: Ids): SweepRequest[] {
    const mixed = placesOf(route.shape).flatMap(({ place, shape }) => {
      if (target.foreignIdFields?.[route.name] === String(place.at(-1))) return [];
      const key = shape.kind === "text" ? fixtureKey(route, place, own) : undefined;
      const id = key && foreign[key];
      return id ? [varied(route, own, place, id)] : [];
    });
    return [plausible(route, { ...own, ...foreign }), ...mixed];
  }

  test.each(titled(target.routes))("%s", async (_title, route) => {
    const faults: string[] = [];
    for (const [who, stranger] of Object.entries(setup().strangers)) {
      for (const request of attempts(route, stranger.ids, stranger.protected.ids)) {
        const outcome = await send(route, request, stranger.token);
        const found = leaksOf(outcome, stranger.protected);
        // Figures contain no protected word, so a request for a foreign record must also be refused.
        const mustRefuse =
          Object.values(request.params).some((id) =>
            stranger.protected.documentIds.has(String(id)),
          ) && !target.ignoresForeignIds.includes(route.name);
        if (outcome.status === 500 || (mustRefuse && outcome.status < 400)) {
          found.push(`responds ${outcome.status}`);
        }
        if (found.length > 0) faults.push(`${who}: ${found.join(", ")}: ${outcome.sent}`);
      }
    }
    expect(faults).toEqual([]);
  });
}

/** No malformed value gets a 500. Each test file takes one shard of the routes, so that they run in parallel. */
export function sweepBadInput(target: SweepTarget, shard: number, shards: number): void {
  const { setup, send, plausible, varied } = startForFile(target);
  let lastError = "";
  beforeEach(() => {
    vi.spyOn(console, "error").mockImplementation((...parts: unknown[]) => {
      lastError = format(...parts)
        .split("\n")
        .slice(0, 3)
        .join("");
    });
  });

  const routes = target.routes.filter((_route, index) => index % shards === shard - 1);
  test.each(titled(routes))(
    "%s",
    async (_title, route) => {
      const { token, ids } = setup().owner;
      const control = await send(route, plausible(route, ids), token);
      expectHandled(target, route, control);
      const faults = control.status === 500 ? [`${control.sent}: ${lastError}`] : [];
      for (const { place } of placesOf(route.shape)) {
        if (place.length === 1 && place[0] !== "body") continue;
        for (const value of BAD[String(place[0])] ?? BAD_VALUES) {
          const { status } = await send(route, varied(route, ids, place, value), token);
          if (status === 500)
            faults.push(`${place.join(".")} = ${JSON.stringify(value).slice(0, 50)}: ${lastError}`);
        }
      }
      expect(faults).toEqual([]);
    },
    300_000,
  );
}

const LONG_TEXT = "x".repeat(100_000);
const SHORT_TEXT = "free-form text ".padEnd(500, "x");
/** Only a limit on the whole value stops these: each text is short, and a usual body may hold as many. */
const MANY_TEXTS = Array.from({ length: 1_000 }, () => SHORT_TEXT);
const FREE_FORM = { unlisted: MANY_TEXTS.slice(0, 60) };
/** More than a plausible body has. */
const OTHER_VALUES = 150;

/** Whether more than 20 KB of it got into the record. */
function isStored({ json }: Change): boolean {
  return json.includes(LONG_TEXT) || json.split(SHORT_TEXT).length > 40;
}

/** What a request could put into a place: a long text, and an object with fields that the route doesn't know. */
function largeValues(shape: Shape, plausible: unknown): unknown[] {
  if (shape.kind === "list") return shape.item.kind === "text" ? [MANY_TEXTS] : [];
  const freeForm = shape.kind === "object" ? { ...(plausible as object), ...FREE_FORM } : FREE_FORM;
  return shape.kind === "text" ? [LONG_TEXT, freeForm] : [freeForm];
}

/** The ids of all files of a company are as many, and each is looked at once. */
const MOST_CALLS = 25_000;

/** As many items as the route's body can hold. */
function fullList({ body }: SweptRoute): unknown[] {
  const { maxValues } = { ...USUAL_BODY, ...body };
  return Array.from({ length: maxValues / 2 - OTHER_VALUES }, () => ({}));
}

/**
 * Everything that a user sends has a limit. A larger value is refused or cut, and never stored; only a letter, a
 * payslip or another page can be as long as its body. A long list is refused before anything is done with its items.
 * `storesAnything` names the routes that store any JSON by design.
 */
export function sweepLongTexts(target: SweepTarget, storesAnything: readonly string[] = []): void {
  const { setup, send, varied } = startForFile(target);
  const writes = target.routes.filter(({ method }) => method !== "GET");
  test.each(titled(writes))("%s", async (_title, route) => {
    const { token, ids } = setup().owner;
    const faults: string[] = [];
    const { maxMb, longTexts = [] } = route.body ?? {};
    for (const { place, shape } of placesOf(route.shape)) {
      const field = place.slice(1).join(".");
      const isLong = longTexts.includes(String(place.at(-1)));
      if (place[0] !== "body" || (isLong && maxMb)) continue;
      const sendWith = (value: unknown) => send(route, varied(route, ids, place, value), token);
      for (const value of largeValues(shape, exampleAt(route, place, ids))) {
        const { status, sent, changes } = await sendWith(value);
        const stored = changes.find(isStored);
        if (stored && !storesAnything.includes(route.name)) {
          faults.push(
            `${field} has no limit: a very large value is stored in ${stored.collection}`,
          );
        }
        const isRead = !isLong && status !== 400 && sent.includes(LONG_TEXT);
        if (isRead) faults.push(`${field} has no limit: a very long text is answered ${status}`);
      }
      if (shape.kind !== "list") continue;
      const list = fullList(route);
      const { name, calls } = await mostCalled(() => sendWith(list));
      if (calls > MOST_CALLS) faults.push(`${field} costs ${calls} calls of ${name}`);
    }
    expect(faults).toEqual([]);
  });
}
