import { useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { isUnanswered } from "../api/apiError";
import { fetchIntoCache, peekCached, subscribeToKey } from "../lib/queryCache";

interface QueryState<Data> {
  /** The last result. It stays during a reload, after a failure, and until another key's result arrives. */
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

interface KeyedState<Data> extends QueryState<Data> {
  /** The key that `data` belongs to; null once the server has refused it. */
  dataKey: string | null;
}

const NO_ERRORS = { error: null, reloadError: null };

/** Reads a key through the cache. A cached key costs no request; a null key disables the query. */
export function useQuery<Data>(
  key: string | null,
  fetcher: () => Promise<Data>,
  { enabled = true } = {},
): Query<Data> {
  const activeKey = enabled ? key : null;
  const [state, setState] = useState<KeyedState<Data>>(() => ({
    ...NO_ERRORS,
    data: peekCached(key)?.data as Data | undefined,
    dataKey: key,
    loading: activeKey !== null && !peekCached(key),
  }));
  const latestFetcher = useRef(fetcher);
  const latestRun = useRef(0);
  useLayoutEffect(() => {
    latestFetcher.current = fetcher;
  });

  /** A quiet run shows neither progress nor a failure. */
  const load = useCallback(
    async ({ isQuiet }: { isQuiet: boolean }) => {
      if (activeKey === null) return;
      const run = ++latestRun.current;
      if (!isQuiet) setState((before) => ({ ...before, ...NO_ERRORS, loading: true }));
      try {
        const data = await fetchIntoCache(activeKey, latestFetcher.current);
        if (run === latestRun.current)
          setState({ ...NO_ERRORS, data, dataKey: activeKey, loading: false });
      } catch (error) {
        if (run !== latestRun.current || isQuiet) return;
        setState((before) => {
          const hasData = before.data !== undefined && before.dataKey === activeKey;
          return hasData && isUnanswered(error)
            ? { ...before, reloadError: error, loading: false }
            : { ...before, error, dataKey: null, loading: false };
        });
      }
    },
    [activeKey],
  );
  const refetch = useCallback(() => load({ isQuiet: false }), [load]);

  useEffect(() => {
    if (activeKey === null) return undefined;
    function read(): void {
      const cached = peekCached(activeKey);
      if (!cached) return void refetch();
      latestRun.current += 1;
      setState({ ...NO_ERRORS, data: cached.data as Data, dataKey: activeKey, loading: false });
      if (cached.isOutdated) void load({ isQuiet: true });
    }
    read();
    return subscribeToKey(activeKey, read);
  }, [activeKey, load, refetch]);

  return { ...state, refetch };
}

/** A query for the active link's data. It waits while there is no link yet. */
export function useLinkQuery<Data>(
  linkId: string | null,
  key: string,
  fetcher: (linkId: string) => Promise<Data>,
): Query<Data> {
  return useQuery(linkId === null ? null : key, () => fetcher(linkId ?? ""));
}
