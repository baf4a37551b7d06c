/** Removes what could act as a database operator. Texts stay unchanged: XML and HTML must arrive as sent. */
import type { RequestHandler } from "express";
import { withoutUnsafeKeys } from "../../core/access/inputGuards.ts";

function lastValues(fields: unknown): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(fields as Record<string, unknown>).map(([name, value]) => [
      name,
      Array.isArray(value) ? (value as unknown[]).at(-1) : value,
    ]),
  );
}

/** Runs after the body parsers. A missing body becomes `{}`; a repeated parameter keeps its last value. */
export const cleanInput: RequestHandler = (req, _res, next) => {
  const body = withoutUnsafeKeys(req.body ?? {});
  req.body = req.is("urlencoded") ? lastValues(body) : body;
  // In Express 5 `req.query` is a getter that parses the URL on every read.
  Object.defineProperty(req, "query", { value: lastValues(withoutUnsafeKeys(req.query)) });
  req.headers = withoutUnsafeKeys(req.headers) as typeof req.headers;
  next();
};
