/*
 * Turns the loaded documents into what the page shows: one page of those that match the search and
 * the type, and dates worded as ages. The functions keep no state, and the current time is passed
 * in, so the same arguments give the same result.
 */
import type { DocumentSummary } from "@quorvex/contracts/api/documents";
import type { DocumentType } from "@quorvex/contracts/document";
import { containsText } from "@quorvex/rules/text/search";
import { pageCount } from "@quorvex/ui/paging.ts";
import { ageOf } from "../../shared/formats/age.ts";
import type { T } from "./texts.ts";

export type TypeFilter = DocumentType | "all";

interface View {
  search: string;
  type: TypeFilter;
  /**
   * Counted from 1.
   */
  page: number;
  pageSize: number;
}

/** One page of the matching documents. A page beyond the last shows the last. */
export function pageOf<Row extends Pick<DocumentSummary, "title" | "type">>(
  documents: readonly Row[],
  view: View,
) {
  const matches = documents.filter(
    ({ title, type }) =>
      containsText(title, view.search) && (view.type === "all" || view.type === type),
  );
  // With 3 matches and a page size of 2, page 9 becomes page 2 and the slice starts at index 2.
  const page = Math.min(view.page, pageCount(matches.length, view.pageSize));
  const start = (page - 1) * view.pageSize;
  return { rows: matches.slice(start, start + view.pageSize), total: matches.length, page };
}

/** "3 days ago". Empty for a missing or invalid date. */
export function formatRelative(date: string | undefined, t: T, nowMs: number): string {
  const age = ageOf(date, nowMs);
  if (!age) return "";
  const params = { n: age.n, count: age.n };
  return t(`documentsModule.page.relativeTime.${age.unit}`, params);
}
