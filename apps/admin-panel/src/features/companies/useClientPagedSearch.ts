/*
 * Filters rows by the search text, then cuts one page out of the matches, all worked out afresh on
 * each render. Only the text and the wanted page are state.
 */
import { containsText } from "@quorvex/rules/text/search";
import { useState } from "react";

const PAGE_SIZE = 8;

/** Searches and pages rows that are all in the browser already. */
export function useClientPagedSearch<Row>(rows: readonly Row[], fields: readonly (keyof Row)[]) {
  const [{ text, wantedPage }, setView] = useState({ text: "", wantedPage: 1 });
  const matches = rows.filter((row) =>
    containsText(
      fields.map((field) => String(row[field] ?? "")),
      text,
    ),
  );
  // With 9 matches there are 2 pages, and page 2 is slice(8, 16), one row. No matches still count
  // as 1 page.
  const pages = Math.max(1, Math.ceil(matches.length / PAGE_SIZE));
  const page = Math.min(wantedPage, pages);
  return {
    rows: matches.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE),
    search: { value: text, onChange: (next: string) => setView({ text: next, wantedPage: 1 }) },
    paging: {
      page,
      pages,
      total: matches.length,
      onPage: (next: number) => setView({ text, wantedPage: next }),
    },
  };
}
