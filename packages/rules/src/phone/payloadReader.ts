/** Reads the fields of a request's payload and collects every error, so that one answer can name them all. */
import type { FieldErrorCode, FieldErrors } from "@quorvex/contracts/requestPayloads";
import { isoDateInput } from "../rti/dateInput.ts";

const MAX_MONEY = 9_999_999.99;

export type PlainObject = Readonly<Record<string, unknown>>;

export function isPlainObject(value: unknown): value is PlainObject {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** A copy without the members that are undefined. */
export function present<T extends object>(fields: T): T {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as T;
}

/**
 * A method that finds an error records it and returns a placeholder of the right type. The caller must
 * discard the result when `errors` isn't empty.
 */
export class PayloadReader {
  readonly errors: FieldErrors;
  readonly #source: PlainObject;
  readonly #prefix: string;

  constructor(source: PlainObject, errors: FieldErrors = {}, prefix = "") {
    this.#source = source;
    this.errors = errors;
    this.#prefix = prefix;
  }

  raw(field: string): unknown {
    return this.#source[field];
  }

  /** Null counts as present. */
  has(field: string): boolean {
    return this.raw(field) !== undefined;
  }

  fail(field: string, code: FieldErrorCode): void {
    this.errors[`${this.#prefix}${field}`] = code;
  }

  /** A reader of a sub-object, whose errors get dotted paths; undefined when the field is no object. */
  child(field: string, prefix = `${this.#prefix}${field}.`): PayloadReader | undefined {
    const value = this.raw(field);
    return isPlainObject(value) ? new PayloadReader(value, this.errors, prefix) : undefined;
  }

  /** Anything but a string counts as empty. */
  text(field: string): string {
    const value = this.raw(field);
    return typeof value === "string" ? value.trim() : "";
  }

  optionalText(field: string, maxLength: number): string | undefined {
    const text = this.text(field);
    if (text.length > maxLength) this.fail(field, "too_long");
    return text || undefined;
  }

  requiredText(field: string, maxLength: number): string {
    const text = this.optionalText(field, maxLength);
    if (!text) this.fail(field, "required");
    return text ?? "";
  }

  /** `text` is the field's text after the caller's own normalisation. */
  matching(field: string, pattern: RegExp, text = this.text(field)): string {
    if (!pattern.test(text)) this.fail(field, "invalid");
    return text;
  }

  choice<Value>(
    field: string,
    choices: readonly [Value, ...Value[]],
    { text = this.text(field), code = "invalid" }: { text?: string; code?: FieldErrorCode } = {},
  ): Value {
    const chosen = choices.find((choice) => String(choice) === text);
    if (chosen === undefined) this.fail(field, code);
    return chosen ?? choices[0];
  }

  /** An invalid date counts as absent. */
  optionalDay(field: string): string | undefined {
    return isoDateInput(this.raw(field)) ?? undefined;
  }

  requiredDay(field: string): string {
    const day = this.optionalDay(field);
    if (!day) this.fail(field, "required");
    return day ?? "";
  }

  /** Rounded to two decimals. An invalid amount counts as absent. */
  optionalMoney(field: string): number | undefined {
    const value = this.raw(field);
    const amount = typeof value === "number" ? value : Number(this.text(field) || Number.NaN);
    return amount >= 0 && amount <= MAX_MONEY ? Math.round(amount * 100) / 100 : undefined;
  }

  requiredMoney(field: string): number {
    const amount = this.optionalMoney(field);
    if (amount === undefined) this.fail(field, "invalid");
    return amount ?? 0;
  }

  /** True only for `true` itself; undefined when the field is absent. */
  flag(field: string): boolean | undefined {
    return this.has(field) ? this.raw(field) === true : undefined;
  }
}
