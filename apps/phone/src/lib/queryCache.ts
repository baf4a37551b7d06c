import { errorOf, isUnanswered } from "../api/apiError";

/** Why a result has to be fetched again. It is shown until then. */
export type Outdated =
  /** An event or an own write has changed the record: say so if it can't be fetched. */
  | "changed"
  /** Events may have been missed. */
  | "unsure";

interface CachedResult {
  data: unknown;
  outdated?: Outdated;
}

interface RunningFetch {
  key: string;
  outdated?: Outdated;
  result?: Promise<unknown>;
}

/** Resolves when the reader has read its key again, or has failed to. */
type Reader = () => Promise<void>;

/**
 * The server's responses by key, in memory only. They never expire, and leave only at the lock or when the server
 * refuses them: on a bad line an old result is better than none.
 */
const results = new Map<string, CachedResult>();
const subscribers = new Map<string, Set<Reader>>();
/** The fetches whose result may still be cached, oldest first. */
let running: RunningFetch[] = [];
/** The keys that the server refused last time. */
const refused = new Set<string>();

/** What the server answers when access to a company has ended, or no longer includes something. */
const ACCESS_REFUSALS = new Set<unknown>([
  "MOBILE_PERMISSION_DENIED",
  "MOBILE_FORBIDDEN",
  "MOBILE_NOT_FOUND",
]);

export const peekCached = (key: string | null): Readonly<CachedResult> | undefined =>
  key === null ? undefined : results.get(key);

export function subscribeToKey(key: string, readAgain: Reader): () => void {
  const set = subscribers.get(key) ?? new Set();
  subscribers.set(key, set.add(readAgain));
  return () => {
    set.delete(readAgain);
    if (set.size === 0) subscribers.delete(key);
  };
}

async function notifyReaders(matches: (key: string) => boolean): Promise<void> {
  const readers = [...subscribers].flatMap(([key, set]) => (matches(key) ? [...set] : []));
  await Promise.all(readers.map((readAgain) => readAgain()));
}

/** Caches a result, and gives it to every reader of the key. */
export function store(key: string, data: unknown): void {
  running = running.filter((fetch) => fetch.key !== key);
  results.set(key, { data });
  void notifyReaders((other) => other === key);
}

/** The result isn't cached if a later fetch or a write has filled the key meanwhile, or after a sign-out. */
export function fetchIntoCache<Data>(key: string, fetcher: () => Promise<Data>): Promise<Data> {
  const fetch: RunningFetch = { key };
  running.push(fetch);
  async function run(): Promise<Data> {
    try {
      const data = await fetcher();
      const position = running.indexOf(fetch);
      if (position >= 0) {
        running = running.filter((other, index) => index > position || other.key !== key);
        refused.delete(key);
        results.set(key, { data, outdated: fetch.outdated });
        void notifyReaders((other) => other === key);
      }
      return data;
    } catch (error) {
      const isRefused = running.includes(fetch) && !isUnanswered(error);
      // Readers that show the result get the same refusal, because they join this fetch.
      if (isRefused && results.delete(key)) void notifyReaders((other) => other === key);
      // What the other screens show may be refused by now, too. Only at a key's first refusal: otherwise, two refused
      // screens would reload each other for ever.
      if (isRefused && !refused.has(key) && ACCESS_REFUSALS.has(errorOf(error).code)) {
        refused.add(key);
        void markOutdated((other) => other !== key, "changed");
      }
      throw error;
    } finally {
      running = running.filter((other) => other !== fetch);
    }
  }
  const result = run();
  fetch.result = result;
  return result;
}

/** Waits for a fetch of the key that is already running, unless the record may have changed since it began. */
export function joinFetch<Data>(key: string, fetcher: () => Promise<Data>): Promise<Data> {
  const current = running.findLast((fetch) => fetch.key === key && !fetch.outdated);
  return (current?.result as Promise<Data> | undefined) ?? fetchIntoCache(key, fetcher);
}

function markOutdated(matches: (key: string) => boolean, reason: Outdated): Promise<void> {
  const cached = [...results].flatMap(([key, result]) => (matches(key) ? [result] : []));
  for (const one of [...cached, ...running.filter(({ key }) => matches(key))])
    if (one.outdated !== "changed") one.outdated = reason;
  return notifyReaders(matches);
}

/** Each of these makes the mounted readers fetch their keys again, and the others when they are next on the screen. */
export const invalidate = (key: string): void =>
  void markOutdated((other) => other === key, "changed");
export const invalidatePrefix = (prefix: string): void =>
  void markOutdated((key) => key.startsWith(prefix), "changed");
/** The homes of both roles count open requests and unread messages. */
export const invalidateHomes = (): void =>
  void markOutdated((key) => key.endsWith(":home"), "changed");
/** A company's contact list says whether an open transfer has frozen its team. */
export const invalidateTeams = (): void =>
  void markOutdated((key) => key.endsWith(":contacts"), "changed");
/** After a time without live events. Resolves when everything on the screen has been read again, or has failed to. */
export const markAllOutdated = (): Promise<void> => markOutdated(() => true, "unsure");
/** For one key whose event may have been missed. A key without a result is being fetched anyway. */
export function refresh(key: string): void {
  if (results.has(key)) void markOutdated((other) => other === key, "unsure");
}

/** For the lock and a sign-out. */
export function clearCache(): void {
  running = [];
  refused.clear();
  results.clear();
  void notifyReaders(() => true);
}
