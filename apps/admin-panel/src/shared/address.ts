/** A list keeps its filters in the page's address, so that coming back to it restores them. */
import { useLocation, useNavigate, useSearchParams } from "react-router";

export type Filters<Key extends string> = Partial<Record<Key | "page", string>>;

/** `set` replaces the history entry. An empty value removes its key, and every change but `page` goes to page 1. */
export function useAddressFilters<Key extends string>(keys: readonly Key[]) {
  const [search, setSearch] = useSearchParams();
  const filters: Filters<Key> = {};
  for (const key of [...keys, "page" as const]) {
    const value = search.get(key);
    if (value) filters[key] = value;
  }

  function replace(next: Filters<Key>) {
    const entries = Object.entries(next).filter((entry): entry is [string, string] => !!entry[1]);
    setSearch(entries, { replace: true });
  }

  return {
    filters,
    page: Math.max(1, Number.parseInt(filters.page ?? "", 10) || 1),
    isFiltered: keys.some((key) => filters[key]),
    set: (changes: Filters<Key>) => replace({ ...filters, page: "", ...changes }),
    /** Drops every other filter. */
    replace,
  };
}

/** Opens a record from its list. The record's `useBackToList` then returns to the same filters. */
export function useOpenFromList() {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  return (id: string) => navigate(`${pathname.replace(/\/$/u, "")}/${id}`, { state: { search } });
}

export function useBackToList(pathname: string) {
  const navigate = useNavigate();
  const state = useLocation().state as { search?: string } | null;
  return () => navigate({ pathname, search: state?.search ?? "" });
}
