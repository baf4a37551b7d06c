/**
 * What an edit of a stored payroll may change. Its figures were worked out here and reported as they are, so only the
 * notes may; whatever else is asked for is refused by name and never dropped in silence.
 */

export const PAYROLL_EDITABLE_FIELDS: readonly string[] = ["notes"];

/** Clients send them with every edit. They are worked out and never written. */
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

/** The names by which a key is refused. */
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

/** `body` is the request's as it came: the operators and dotted keys are still in it. */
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
