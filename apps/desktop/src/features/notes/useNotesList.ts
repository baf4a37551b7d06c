import { useEffect, useRef, useState } from "react";
import { setItem } from "../../shared/storage.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { storedNotesPageSize } from "../../shared/state/loaders.ts";
import { fetchNotes } from "../../shared/state/slices/notes.ts";

const TYPING_PAUSE_MS = 250;

/** The shown page of notes. The route's loader has fetched the first one, so mounting sends nothing. */
export function useNotesList() {
  const dispatch = useAppDispatch();
  const notes = useAppSelector((state) => state.notes);
  const [query, setQuery] = useState(() => ({ page: 1, limit: storedNotesPageSize(), search: "" }));
  const [hasFailed, setHasFailed] = useState(notes.error !== null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  function show(change: Partial<typeof query>, delayMs = 0): void {
    const next = { ...query, ...change };
    const load = async (): Promise<void> => {
      setHasFailed((await dispatch(fetchNotes(next))).meta.requestStatus === "rejected");
    };
    setQuery(next);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => void load(), delayMs);
  }

  return {
    ...query,
    notes: notes.items,
    total: notes.pagination.total,
    isLoading: notes.loading.list,
    failure: hasFailed ? notes.error : null,
    reload: () => show({}),
    setPage: (page: number) => show({ page }),
    setSearch: (search: string) => show({ search, page: 1 }, TYPING_PAUSE_MS),
    setLimit: (limit: number) => {
      setItem("notes.pageSize", limit);
      show({ limit, page: 1 });
    },
  };
}
