import { Decimal128, Long } from "bson";
import type { Value } from "./value.ts";

/**
 * Numbers come as JavaScript numbers, 64-bit integers (Long) and decimals (Decimal128). They compare
 * by their exact value whatever the type, and a sum or product takes the wider type of the two.
 */
export type NumberValue = number | Long | Decimal128;

export function isNumber(value: Value): value is NumberValue {
  return typeof value === "number" || value instanceof Long || value instanceof Decimal128;
}

/** The nearest JavaScript number. */
export function toDouble(value: NumberValue): number {
  if (typeof value === "number") return value;
  return value instanceof Long ? value.toNumber() : Number(value.toString());
}

/** A finite number written exactly, as digits × 10^exponent. */
interface Exact {
  digits: bigint;
  exponent: number;
}

function exactFromText(text: string): Exact {
  const [mantissa = "", exponent = "0"] = text.toLowerCase().split("e");
  const [whole = "", fraction = ""] = mantissa.split(".");
  return { digits: BigInt(whole + fraction), exponent: Number(exponent) - fraction.length };
}

/** The exact value, to the last binary digit: 0.1 is a little more than a tenth. */
function exactValue(value: NumberValue): Exact {
  if (typeof value !== "number") return exactFromText(value.toString());
  let whole = value;
  let halvings = 0;
  while (!Number.isInteger(whole)) {
    whole *= 2;
    halvings++;
  }
  // whole / 2^n = whole × 5^n / 10^n
  return { digits: BigInt(whole) * 5n ** BigInt(halvings), exponent: -halvings };
}

function plus(a: Exact, b: Exact): Exact {
  const exponent = Math.min(a.exponent, b.exponent);
  const scaled = (x: Exact) => x.digits * 10n ** BigInt(x.exponent - exponent);
  return { digits: scaled(a) + scaled(b), exponent };
}

function minus(a: Exact, b: Exact): Exact {
  return plus(a, { digits: -b.digits, exponent: b.exponent });
}

function doubleFrom(exact: Exact): number {
  return Number(`${exact.digits}e${exact.exponent}`);
}

/** Below zero, zero or above it, as `a` is less than, equal to or more than `b`. NaN comes first. */
export function compareNumbers(a: NumberValue, b: NumberValue): number {
  const x = toDouble(a);
  const y = toDouble(b);
  if (x < y) return -1;
  if (x > y) return 1;
  if (Number.isNaN(x) || Number.isNaN(y)) return Number(Number.isNaN(y)) - Number(Number.isNaN(x));
  if ((typeof a === "number" && typeof b === "number") || !Number.isFinite(x)) return 0;
  const { digits } = minus(exactValue(a), exactValue(b)); // equal as doubles: compare exactly
  return digits < 0n ? -1 : digits > 0n ? 1 : 0;
}

/**
 * The error of converting a 64-bit integer or a decimal to a double, expressed as two doubles. Empty if the
 * conversion is exact.
 */
export function remainderOf(value: NumberValue): number[] {
  const nearest = toDouble(value);
  if (typeof value === "number" || !Number.isFinite(nearest)) return [];
  const left = minus(exactValue(value), exactValue(nearest));
  if (left.digits === 0n) return [];
  const first = doubleFrom(left);
  return [first, doubleFrom(minus(left, exactValue(first)))];
}

/**
 * The value for decimal arithmetic. A double is rounded to 15 significant digits, its guaranteed precision.
 */
function decimalValue(value: NumberValue): Exact {
  const held = typeof value === "number" ? Number(value.toPrecision(15)) : value;
  return exactFromText(held.toString());
}

type Operation = "add" | "multiply";

function calculate(operation: Operation, a: NumberValue, b: NumberValue): NumberValue {
  const asDoubles = () =>
    operation === "add" ? toDouble(a) + toDouble(b) : toDouble(a) * toDouble(b);
  if (typeof a === "number" && typeof b === "number") return asDoubles();
  if (a instanceof Decimal128 || b instanceof Decimal128) {
    if (!Number.isFinite(toDouble(a)) || !Number.isFinite(toDouble(b))) {
      return Decimal128.fromString(String(asDoubles()));
    }
    const x = decimalValue(a);
    const y = decimalValue(b);
    const { digits, exponent } =
      operation === "add"
        ? plus(x, y)
        : { digits: x.digits * y.digits, exponent: x.exponent + y.exponent };
    return Decimal128.fromStringWithRounding(`${digits}E${exponent}`);
  }
  if (!Number.isInteger(toDouble(a)) || !Number.isInteger(toDouble(b))) return asDoubles();
  const x = BigInt(a.toString());
  const y = BigInt(b.toString());
  const result = operation === "add" ? x + y : x * y;
  return BigInt.asIntN(64, result) === result ? Long.fromBigInt(result) : Number(result);
}

export function add(a: NumberValue, b: NumberValue): NumberValue {
  return calculate("add", a, b);
}

export function multiply(a: NumberValue, b: NumberValue): NumberValue {
  return calculate("multiply", a, b);
}

export function subtract(a: NumberValue, b: NumberValue): NumberValue {
  return typeof a === "number" && typeof b === "number" ? a - b : add(a, multiply(b, -1));
}

/** Rounds to `places` decimal places, with halves rounded to even. */
export function round(value: NumberValue, places: number): NumberValue {
  if (!Number.isFinite(toDouble(value))) return value;
  const { digits, exponent } = exactValue(value);
  const surplus = -places - exponent;
  if (surplus <= 0) return value;
  const unit = 10n ** BigInt(surplus);
  const half = unit / 2n;
  const rest = ((digits % unit) + unit) % unit;
  let units = (digits - rest) / unit;
  if (rest > half || (rest === half && units % 2n !== 0n)) units += 1n;
  const text = `${units}E${-places}`;
  if (value instanceof Decimal128) return Decimal128.fromStringWithRounding(text);
  return value instanceof Long ? Long.fromBigInt(units * 10n ** BigInt(-places)) : Number(text);
}

/** Compensated summation: tracks the rounding error of each addition, so that sums of money don't drift. */
export class Total {
  private sum = 0;
  private lost = 0;
  private wider: NumberValue | undefined;

  add(value: NumberValue): void {
    if (typeof value !== "number") {
      this.wider = this.wider === undefined ? value : add(this.wider, value);
      return;
    }
    const sum = this.sum + value;
    const added = sum - this.sum;
    this.lost += this.sum - (sum - added) + (value - added);
    this.sum = sum;
  }

  get value(): NumberValue {
    const sum = Number.isFinite(this.sum) ? this.sum + this.lost : this.sum;
    if (this.wider === undefined) return sum;
    return sum === 0 ? this.wider : add(this.wider, sum);
  }
}
