/** Which part of a list a request asks for, within what the database can bear. */

export interface Paging {
  page: number;
  limit: number;
  skip: number;
}

const LAST_PAGE = 100_000;
const LONGEST_PAGE = 500;

/** Nothing, no number and 0 all stand for the default. */
function wholeNumber(value: unknown, byDefault: number, max: number): number {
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
