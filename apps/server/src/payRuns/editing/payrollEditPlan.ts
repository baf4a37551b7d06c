/**
 * Decides what an edit of a stored payroll may change. Its figures are calculated and reported by the server,
 * so only the notes are editable. Any other field is refused by name, never silently dropped.
 */

export const PAYROLL_EDITABLE_FIELDS: readonly string[] = ["notes"];

/** Derived fields that clients send with every edit. Never written. */
export const IGNORED_FIELDS: readonly string[] = ["year", "month", "grossPay", "netPay"];

type Fields = Readonly<Record<string, unknown>>;

export type PayrollEditPlan =
  | { ok: true; notes?: unknown; paymentDate?: unknown }
  | { ok: false; code: "UPDATE_OPERATORS_NOT_ALLOWED" }
  | { ok: false; code: "PAYROLL_FIELD_NOT_EDITABLE"; fields: string[] };

function isPlainObject(value: unknown): value is Fields {
  if (typeof value !== "object" || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** The body has been parsed from JSON, and its size is limited. */
function hasOperator(value: Fields): boolean {
  const waiting = [value];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    if (Object.keys(next).some((key) => key.startsWith("$"))) return true;
    waiting.push(...Object.values(next).filter(isPlainObject));
  }
  return false;
}

/** The field paths to name in the refusal for this key. */
function refusedIn([key, value]: [string, unknown]): string[] {
  if (PAYROLL_EDITABLE_FIELDS.includes(key) || key === "payment.paymentDate") return [];
  const inner = isPlainObject(value) ? Object.keys(value) : [];
  if (key !== "payment") return inner.length > 0 ? inner.map((name) => `${key}.${name}`) : [key];
  if (!isPlainObject(value)) return [key];
  return inner.filter((name) => name !== "paymentDate").map((name) => `${key}.${name}`);
}

function paymentDateOf(body: Fields): unknown {
  const { payment } = body;
  return isPlainObject(payment) && "paymentDate" in payment
    ? payment["paymentDate"]
    : body["payment.paymentDate"];
}

export function withoutIgnored(body: unknown): unknown {
  if (!isPlainObject(body)) return body;
  return Object.fromEntries(Object.entries(body).filter(([key]) => !IGNORED_FIELDS.includes(key)));
}

/** `body` is the raw request body, still with its operators and dotted keys. */
export function payrollEditPlan(body: unknown): PayrollEditPlan {
  if (!isPlainObject(body)) return { ok: false, code: "PAYROLL_FIELD_NOT_EDITABLE", fields: [] };
  if (hasOperator(body)) return { ok: false, code: "UPDATE_OPERATORS_NOT_ALLOWED" };
  const refused = new Set(Object.entries(body).flatMap(refusedIn));
  if (refused.size > 0) {
    return { ok: false, code: "PAYROLL_FIELD_NOT_EDITABLE", fields: [...refused].toSorted() };
  }
  const paymentDate = paymentDateOf(body);
  return {
    ok: true,
    ...("notes" in body && { notes: body["notes"] }),
    ...(paymentDate !== undefined && { paymentDate }),
  };
}
