import type { RequestHandler } from "express";
import { Refused } from "../../platform/requests/refused.ts";

/** Longer than any name, address or remark on a form. */
export const MAX_SHORT_TEXT = 2_000;

const TOO_LONG = [
  `Bir metin en fazla ${MAX_SHORT_TEXT.toLocaleString("tr-TR")} karakter olabilir`,
  `A text can have at most ${MAX_SHORT_TEXT.toLocaleString("en-GB")} characters`,
].join(" / ");

/** The path of the first longer text, such as "targets.0.userName". */
function longTextIn(value: unknown, except: readonly string[], path: string[] = []): string | null {
  if (typeof value === "string") return value.length > MAX_SHORT_TEXT ? path.join(".") : null;
  if (typeof value !== "object" || value === null) return null;
  for (const [name, item] of Object.entries(value)) {
    const found = except.includes(name) ? null : longTextIn(item, [], [...path, name]);
    if (found !== null) return found;
  }
  return null;
}

/** For a form whose texts have no limits of their own. `except` names the body's fields that do. */
export function shortTexts(...except: string[]): RequestHandler {
  return (req, res, next) => {
    const field = longTextIn(req.body, except);
    if (field === null) return next();
    const refusal = { code: "TEXT_TOO_LONG", message: TOO_LONG, field, limit: MAX_SHORT_TEXT };
    new Refused(400, refusal).send(res);
  };
}
