import type { Sort } from "@quorvex/ui/sorting.ts";
import { useEffect, useState } from "react";

export interface ListView {
  search: string;
  frequency: string;
  sort?: Sort;
  page: number;
}

const START: ListView = { search: "", frequency: "any", page: 1 };

let last: { companyId: string; view: ListView } | undefined;

/** What the list shows, as it was before a look at a profile. Another company's list starts anew. */
export function useListView(companyId: string) {
  const [view, setView] = useState(() => (last?.companyId === companyId ? last.view : START));
  useEffect(() => {
    last = { companyId, view };
  }, [companyId, view]);
  return [
    view,
    (change: Partial<ListView>) => setView((current) => ({ ...current, ...change })),
  ] as const;
}
