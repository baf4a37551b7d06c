/** Sanitises every request's body, query and parameters, and validates single fields and ids. */
import type { RequestHandler } from "express";
import { isRecordId } from "../../platform/database/recordId.ts";
import { refused, refusedInWords } from "../../platform/requests/refused.ts";
import { withoutScripts } from "./scriptElements.ts";

const DEEPEST = 100;
/** An object with its own `toString` or `valueOf` makes `String()` and `Number()` throw. */
const UNSAFE_KEYS = new Set(["__proto__", "constructor", "prototype", "toString", "valueOf"]);

/** A body that none of our clients would send. The error handler answers 400. */
export class UnreadableBody extends Error {}

/** Database operators, dotted update paths, keys that BSON cannot store, and keys that allow prototype pollution. */
function isUnsafeKey(key: string): boolean {
  return key.startsWith("$") || key.includes(".") || key.includes("\0") || UNSAFE_KEYS.has(key);
}

function isPlainObject(value: object): value is Record<string, unknown> {
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

function cleanCopy(value: unknown, cleanText: (text: string) => string, depth = 0): unknown {
  if (typeof value === "string") return cleanText(value);
  if (typeof value !== "object" || value === null) return value;
  if (depth > DEEPEST) throw new UnreadableBody("nested too deeply");
  if (Array.isArray(value)) return value.map((item) => cleanCopy(item, cleanText, depth + 1));
  if (!isPlainObject(value)) return value;
  const clean: Record<string, unknown> = {};
  for (const [key, item] of Object.entries(value)) {
    if (!isUnsafeKey(key)) clean[key] = cleanCopy(item, cleanText, depth + 1);
  }
  return clean;
}

/** A copy without unsafe keys and script elements. */
export function sanitizeValue(value: unknown): unknown {
  return cleanCopy(value, withoutScripts);
}

/** A copy without unsafe keys. Texts stay as they are. */
export function withoutUnsafeKeys(value: unknown): unknown {
  return cleanCopy(value, (text) => text);
}

/** Runs after the body parser. A request without a body gets `{}`. */
export const sanitizeInput: RequestHandler = (req, _res, next) => {
  const body: unknown = req.body ?? {};
  if (!Object.hasOwn(req, "unsanitizedBody")) {
    Object.defineProperty(req, "unsanitizedBody", { value: body });
  }
  req.body = sanitizeValue(body);
  req.params = sanitizeValue(req.params) as typeof req.params;
  // In Express 5 `req.query` is a getter that parses the URL on every read.
  Object.defineProperty(req, "query", { value: sanitizeValue(req.query), writable: true });
  next();
};

/**
 * Requires `fields` to be strings when present, and `required` not to be empty. An object or a list in
 * place of an e-mail address, password or token would act as a database operator.
 */
export function requireStringFields(
  fields: readonly string[],
  required: readonly string[] = [],
): RequestHandler {
  return (req, res, next) => {
    const body = (req.body ?? {}) as Record<string, unknown>;
    const wrong = fields.find((field) => {
      const value = body[field] ?? "";
      return typeof value !== "string" || (value === "" && required.includes(field));
    });
    if (wrong === undefined) {
      next();
      return;
    }
    const texts = { tr: `Geçersiz alan: ${wrong}`, en: `Invalid field: ${wrong}` };
    refused(400, { code: "INVALID_INPUT", ...texts }, { field: wrong }).send(res);
  };
}

export const validateCompanyId: RequestHandler = (req, res, next) => {
  const value = req.params["companyId"];
  if (isRecordId(value)) {
    next();
    return;
  }
  const msg = "Geçersiz company ID formatı";
  const errors = [{ type: "field", location: "params", path: "companyId", value, msg }];
  refusedInWords(400, "Validation hatası", { errors }).send(res);
};
