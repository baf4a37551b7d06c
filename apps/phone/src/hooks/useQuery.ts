import { useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { fetchIntoCache, peekCached, subscribeToKey } from "../lib/queryCache";

interface QueryState<Data> {
  /** The last result. It stays during a reload, after a failure, and until another key's result arrives. */
  data: Data | undefined;
  error: unknown;
  loading: boolean;
}

export interface Query<Data> extends QueryState<Data> {
  /** Never rejects. */
  refetch: () => Promise<void>;
}

/** Reads a key through the cache. A cached key costs no request; a null key disables the query. */
export function useQuery<Data>(
  key: string | null,
  fetcher: () => Promise<Data>,
  { enabled = true } = {},
): Query<Data> {
  const activeKey = enabled ? key : null;
  const [state, setState] = useState<QueryState<Data>>(() => ({
    data: peekCached(key)?.data as Data | undefined,
    error: null,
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
      if (!isQuiet) setState(({ data }) => ({ data, error: null, loading: true }));
      try {
        const data = await fetchIntoCache(activeKey, latestFetcher.current);
        if (run === latestRun.current) setState({ data, error: null, loading: false });
      } catch (error) {
        if (run === latestRun.current && !isQuiet)
          setState(({ data }) => ({ data, error, loading: false }));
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
      setState({ data: cached.data as Data, error: null, loading: false });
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
