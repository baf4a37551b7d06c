/** Parses a request's page and page size, with upper limits that protect the database. */

export interface Paging {
  page: number;
  limit: number;
  skip: number;
}

const LAST_PAGE = 100_000;
const LONGEST_PAGE = 500;

/** A missing value, a non-number and 0 give the default. Other values are clamped to 1..max. */
export function wholeNumber(value: unknown, byDefault: number, max: number): number {
  const number = typeof value === "string" ? Number.parseInt(value, 10) : 0;
  return number ? Math.min(Math.max(number, 1), max) : byDefault;
}

export function readPaging(
  query: Readonly<Record<string, unknown>>,
  defaultLimit: number,
  maxLimit = LONGEST_PAGE,
): Paging {
  const page = wholeNumber(query["page"], 1, LAST_PAGE);
  const limit = wholeNumber(query["limit"], defaultLimit, maxLimit);
  return { page, limit, skip: (page - 1) * limit };
}
