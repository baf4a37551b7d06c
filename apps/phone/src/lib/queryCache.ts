interface CachedResult {
  data: unknown;
  /** Live events may have been missed since: show it, and fetch it again. */
  isOutdated: boolean;
}

/** The server's responses by key, in memory only. They never expire: live events and screens drop them. */
const results = new Map<string, CachedResult>();
const subscribers = new Map<string, Set<() => void>>();
/** The running fetches whose result may still be cached, oldest first. */
let cacheable: { key: string }[] = [];

export const peekCached = (key: string | null): Readonly<CachedResult> | undefined =>
  key === null ? undefined : results.get(key);

export function subscribeToKey(key: string, readAgain: () => void): () => void {
  const set = subscribers.get(key) ?? new Set();
  subscribers.set(key, set.add(readAgain));
  return () => {
    set.delete(readAgain);
    if (set.size === 0) subscribers.delete(key);
  };
}

/** The result isn't cached if the key was dropped meanwhile, or filled by a later fetch. */
export async function fetchIntoCache<Data>(
  key: string,
  fetcher: () => Promise<Data>,
): Promise<Data> {
  const ticket = { key };
  cacheable.push(ticket);
  try {
    const data = await fetcher();
    const position = cacheable.indexOf(ticket);
    if (position >= 0) results.set(key, { data, isOutdated: false });
    cacheable = cacheable.filter((other, index) => index > position || other.key !== key);
    return data;
  } finally {
    cacheable = cacheable.filter((other) => other !== ticket);
  }
}

function notifyReaders(matches: (key: string) => boolean): void {
  const readers = [...subscribers].flatMap(([key, set]) => (matches(key) ? [...set] : []));
  for (const readAgain of readers) readAgain();
}

function drop(matches: (key: string) => boolean): void {
  cacheable = cacheable.filter(({ key }) => !matches(key));
  for (const key of results.keys()) if (matches(key)) results.delete(key);
  notifyReaders(matches);
}

/** Drops nothing: each result is fetched again when it is next on the screen, and is shown until then. */
export function markAllOutdated(): void {
  cacheable = [];
  for (const result of results.values()) result.isOutdated = true;
  notifyReaders(() => true);
}

/** Fetches one result again, and shows the old one until then. A key without a result is being fetched anyway. */
export function refresh(key: string): void {
  const result = results.get(key);
  if (!result) return;
  result.isOutdated = true;
  notifyReaders((other) => other === key);
}

/** Each of these makes the mounted readers of the dropped keys fetch again. */
export const invalidate = (key: string): void => drop((other) => other === key);
export const invalidatePrefix = (prefix: string): void => drop((key) => key.startsWith(prefix));
/** The homes of both roles count open requests and unread messages. */
export const invalidateHomes = (): void => drop((key) => key.endsWith(":home"));
/** A company's contact list says whether an open transfer has frozen its team. */
export const invalidateTeams = (): void => drop((key) => key.endsWith(":contacts"));
export const clearCache = (): void => drop(() => true);
