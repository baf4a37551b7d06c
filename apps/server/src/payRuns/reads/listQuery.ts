/** What the lists of payrolls and runs have in common: what a request asks for, and which part of it comes. */
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { type Paging, readPaging } from "../../platform/paging.ts";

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

/** A parameter as text. A list or an object, which would act as a database operator, asks for nothing. */
export function asked({ query }: Request, name: string): string {
  return textOf(query[name]);
}

/** The working state and the month. What isn't given isn't asked for. */
export function askedFields(req: Request): Record<string, unknown> {
  const fields = {
    status: asked(req, "status"),
    year: Number.parseInt(asked(req, "year"), 10),
    month: Number.parseInt(asked(req, "month"), 10),
  };
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => Boolean(value)));
}

/** "true" or anything else, under the record's own name for it. */
export function askedFlag(req: Request, name: string): Record<string, boolean> {
  const flag = asked(req, name);
  return flag === "" ? {} : { [name]: flag === "true" };
}
