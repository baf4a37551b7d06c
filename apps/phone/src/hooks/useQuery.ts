import { useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { isUnanswered } from "../api/apiError";
import { fetchIntoCache, joinFetch, peekCached, subscribeToKey } from "../lib/queryCache";

interface QueryState<Data> {
  /** The last result. It stays until another key's result arrives, or until the server refuses it. */
  data: Data | undefined;
  /** Why there is no result for the key, or none that may still be shown. */
  error: unknown;
  /** Why `data` may be out of date: its last reload got no answer. */
  reloadError: unknown;
  loading: boolean;
}

export interface Query<Data> extends QueryState<Data> {
  /** Never rejects. */
  refetch: () => Promise<void>;
}

/** What a surface needs to reload its content. */
export type Reloadable = Pick<Query<unknown>, "refetch" | "reloadError">;

const SETTLED = { error: null, reloadError: null, loading: false };

/**
 * Reads a key through the cache. A cached key costs no request; a null key disables the query. What was read for one
 * `linkId` is never shown for another, nor after the link has ended.
 */
export function useQuery<Data>(
  key: string | null,
  fetcher: () => Promise<Data>,
  { enabled = true, linkId }: { enabled?: boolean; linkId?: string | null } = {},
): Query<Data> {
  const activeKey = enabled ? key : null;
  const startState = (): QueryState<Data> => ({
    ...SETTLED,
    data: peekCached(key)?.data as Data | undefined,
    loading: activeKey !== null && !peekCached(key),
  });
  const [state, setState] = useState(startState);
  const [shownLinkId, setShownLinkId] = useState(linkId);
  if (shownLinkId !== linkId) {
    setShownLinkId(linkId);
    setState(startState());
  }
  const latestFetcher = useRef(fetcher);
  const latestRun = useRef(0);
  useLayoutEffect(() => {
    latestFetcher.current = fetcher;
  });

  /** A quiet run shows neither progress nor a missing answer. A refusal always shows. */
  const load = useCallback(
    async (fetch: typeof joinFetch, { isQuiet = false } = {}) => {
      if (activeKey === null) return;
      const run = ++latestRun.current;
      if (!isQuiet) setState((before) => ({ ...before, ...SETTLED, loading: true }));
      try {
        // The cache gives the result to every reader of the key.
        await fetch(activeKey, latestFetcher.current);
      } catch (error) {
        if (run !== latestRun.current) return;
        const cached = peekCached(activeKey);
        setState((before) =>
          cached
            ? { ...SETTLED, data: cached.data as Data, reloadError: isQuiet ? null : error }
            : { ...SETTLED, data: isUnanswered(error) ? before.data : undefined, error },
        );
      }
    },
    [activeKey],
  );
  const refetch = useCallback(() => load(fetchIntoCache), [load]);

  useEffect(() => {
    // A load of the earlier key may still be running.
    latestRun.current += 1;
    if (activeKey === null) return undefined;
    async function read(): Promise<void> {
      const cached = peekCached(activeKey);
      if (!cached) return load(joinFetch);
      latestRun.current += 1;
      setState({ ...SETTLED, data: cached.data as Data });
      if (cached.outdated) await load(joinFetch, { isQuiet: cached.outdated === "unsure" });
    }
    void read();
    return subscribeToKey(activeKey, read);
  }, [activeKey, load]);

  return { ...state, refetch };
}

/** A query for the active link's data. It waits while there is no link yet. */
export function useLinkQuery<Data>(
  linkId: string | null,
  key: string,
  fetcher: (linkId: string) => Promise<Data>,
): Query<Data> {
  return useQuery(linkId === null ? null : key, () => fetcher(linkId ?? ""), { linkId });
}
