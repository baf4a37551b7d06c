/** Paging of an employee's benefits and pension contributions. */
import type { PagePosition, PageQuery } from "./api/route.ts";

export interface RecordPageQuery extends PageQuery {
  /** By date; newest first by default. */
  sort?: "asc" | "desc";
}

export interface RecordPagination extends PagePosition {
  totalRecords: number;
  limit: number;
}
