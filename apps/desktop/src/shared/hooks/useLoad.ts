import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { type Failure, toFailure } from "../api/failure.ts";

type LoadState<Data> =
  | { status: "loading"; data: undefined; error: null }
  | { status: "failed"; data: undefined; error: Failure }
  /** `error` is set if a reload failed; the data is then the last that was loaded. */
  | { status: "empty" | "loaded"; data: Data; error: Failure | null };

export type Load<Data> = LoadState<Data> & {
  /** True while a request runs, also when older data is still shown. */
  isFetching: boolean;
  /** Loads again. What is shown stays until the answer comes. */
  reload: () => void;
  /** Shows what a write has answered. A request that is running may be older, and is made again. */
  setData: (update: (data: Data) => Data) => void;
};

export interface LoadOptions<Data> {
  /** By default null and the empty array are empty. */
  isEmpty?: (data: Data) => boolean;
  /** While false, nothing is requested and the status is "loading". */
  enabled?: boolean;
  /**
   * Page number, search text and filters. A change loads again like `reload`: unlike a change of
   * the subject, it keeps the old rows on screen.
   */
  view?: unknown;
}

interface Outcome<Data> {
  subject: string;
  view: string;
  request: string;
  loaded?: { data: Data };
  error: Failure | null;
}

function isNothing(data: unknown): boolean {
  return data === null || (Array.isArray(data) && data.length === 0);
}

function stateOf<Data>(
  outcome: Outcome<Data> | undefined,
  isFetching: boolean,
  isEmpty: (data: Data) => boolean,
): LoadState<Data> {
  if (outcome?.loaded) {
    const { data } = outcome.loaded;
    return { status: isEmpty(data) ? "empty" : "loaded", data, error: outcome.error };
  }
  return outcome?.error && !isFetching
    ? { status: "failed", data: undefined, error: outcome.error }
    : { status: "loading", data: undefined, error: null };
}

/**
 * Loads what a view shows. `subjectKeys` says what the data is about (a company id, a tax year)
 * and is compared as JSON. Data of another subject is never returned, and a late answer is dropped.
 */
export function useLoad<Data>(
  load: (signal: AbortSignal) => Promise<Data>,
  subjectKeys: readonly unknown[],
  options: LoadOptions<NoInfer<Data>> = {},
): Load<Data> {
  const { isEmpty = isNothing, enabled = true } = options;
  const [reloads, setReloads] = useState(0);
  const [last, setLast] = useState<Outcome<Data>>();
  const subject = JSON.stringify(subjectKeys);
  const view = JSON.stringify(options.view ?? null);
  const request = `${subject} ${view} ${reloads}`;
  const run = useEffectEvent(load);
  const isRunning = useRef(false);

  useEffect(() => {
    if (!enabled) return undefined;
    const controller = new AbortController();
    const { signal } = controller;
    const asked = { subject, view, request };
    async function fetchData(): Promise<void> {
      isRunning.current = true;
      try {
        const data = await run(signal);
        if (!signal.aborted) setLast({ ...asked, loaded: { data }, error: null });
      } catch (thrown) {
        if (signal.aborted) return;
        const error = toFailure(thrown);
        setLast((previous) => {
          const isReload = previous?.subject === subject && previous.view === view;
          return { ...asked, loaded: isReload ? previous.loaded : undefined, error };
        });
      } finally {
        if (!signal.aborted) isRunning.current = false;
      }
    }
    void fetchData();
    return () => controller.abort();
  }, [enabled, subject, view, request]);

  const reload = useCallback(() => setReloads((count) => count + 1), []);
  const setData = useCallback(
    (update: (data: Data) => Data) => {
      setLast((previous) =>
        previous?.loaded && previous.subject === subject
          ? { ...previous, loaded: { data: update(previous.loaded.data) } }
          : previous,
      );
      if (isRunning.current) reload();
    },
    [subject, reload],
  );

  const outcome = enabled && last?.subject === subject ? last : undefined;
  const isFetching = enabled && outcome?.request !== request;
  return { ...stateOf(outcome, isFetching, isEmpty), isFetching, reload, setData };
}
