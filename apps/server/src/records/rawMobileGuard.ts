/**
 * Finds code that uses the raw companies, users or teams in a phone process, where only their views may be read.
 * Mongoose ignores hooks added to a compiled model, so the three schemas always carry them, and they do nothing
 * until `installRawMobileGuard` is called.
 */
import mongoose, { type Query, type Schema } from "mongoose";
import { CodedError } from "../platform/codedError.ts";
import { settings } from "../platform/settings.ts";

const GUARDED_MODELS = ["Companies", "Users", "Teams"];
const QUERY_OPERATIONS = /^(?:find|count|distinct|estimatedDocumentCount|update|replace|delete)/u;
const MAX_VIOLATIONS = 1_000;

type GuardMode = "throw" | "log";

let guardMode: GuardMode | undefined;
const violations: string[] = [];

function check(collection: string, operation: string): void {
  if (!guardMode || settings().QV_MOBILE_PROCESS !== "1") return;
  const message = `[raw-mobile-guard] mobil süreçte ham '${collection}' ${operation} YASAK — view (mobile_v_*) / readModel kullan`;
  if (violations.length < MAX_VIOLATIONS) violations.push(message);
  if (guardMode === "throw") throw new CodedError("QV_RAW_MOBILE_FORBIDDEN", message);
  console.error(message);
}

/** A schema plugin. */
export function guardRawAccess(schema: Schema, { collection }: { collection: string }): void {
  schema.pre(
    QUERY_OPERATIONS,
    { query: true, document: false },
    function checkQuery(this: Query<unknown, unknown> & { op?: string }) {
      check(collection, this.op ?? "query");
    },
  );
  schema.pre("insertMany", () => check(collection, "insertMany"));
  schema.pre("aggregate", () => check(collection, "aggregate"));
  schema.pre("save", () => check(collection, "save"));
}

/** Only the first call of a process has an effect. */
export function installRawMobileGuard({ mode }: { mode?: string } = {}) {
  if (guardMode) return { already: true } as const;
  guardMode = mode === "throw" ? "throw" : "log";
  return { installed: GUARDED_MODELS.filter((name) => name in mongoose.models), mode: guardMode };
}

export function rawGuardViolations(): string[] {
  return [...violations];
}
