/** Filters and paging shared by the payroll and run lists. */
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { type Paging, readPaging } from "../../platform/requests/paging.ts";

const USUAL_PAGE = 10;
const LONGEST_PAGE = 1_000;

export function pagingOf({ query }: Request): Paging {
  return readPaging(query, USUAL_PAGE, LONGEST_PAGE);
}

export function paginationOf<Total extends string>(
  { page, limit }: Paging,
  name: Total,
  total: number,
) {
  return {
    currentPage: page,
    totalPages: Math.ceil(total / limit),
    ...({ [name]: total } as Record<Total, number>),
    hasNext: page * limit < total,
    hasPrev: page > 1,
  };
}

/** A query parameter as text. Arrays and objects give empty text, so that they can't inject an operator. */
export function asked({ query }: Request, name: string): string {
  return textOf(query[name]);
}

/** A filter on status, year and month, from the parameters that are present. */
export function askedFields(req: Request): Record<string, unknown> {
  const fields = {
    status: asked(req, "status"),
    year: Number.parseInt(asked(req, "year"), 10),
    month: Number.parseInt(asked(req, "month"), 10),
  };
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => Boolean(value)));
}

/** A filter on the boolean field `name`: true for "true", false for any other non-empty value. */
export function askedFlag(req: Request, name: string): Record<string, boolean> {
  const flag = asked(req, name);
  return flag === "" ? {} : { [name]: flag === "true" };
}
