export type Parsed<Value> = { ok: true; value: Value } | { ok: false };

/** Commas between groups of three digits separate thousands. Any other comma is a decimal comma. */
const WITH_COMMAS = /^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/;
const WITH_SPACES = /^[1-9]\d{0,2}(\s\d{3})+([.,]\d*)?$/;
const PLAIN = /^(\d+([.,]\d*)?|[.,]\d+)$/;
/** Refused, because they may mean thousands: "15.000" is 15 to some people and 15,000 to others. */
const UNCLEAR = /^([1-9]\d{0,2}\.\d\d0|(?!0+,)\d+,\d{3})$/;

/** The digits with a decimal point, or null if they can't be read in one way only. */
function decimalText(typed: string): string | null {
  if (WITH_COMMAS.test(typed)) return typed.replaceAll(",", "");
  const digits = WITH_SPACES.test(typed) ? typed.replaceAll(/\s/g, "") : typed;
  return PLAIN.test(digits) && !UNCLEAR.test(digits) ? digits.replace(",", ".") : null;
}

/**
 * Reads a typed or pasted number, with or without a pound sign; empty text is null. A space only separates
 * thousands: "12 50" isn't 1,250.
 */
export function parseNumber(text: string, decimals: number): Parsed<number | null> {
  const bare = text
    .replace(/^[\s£]+/, "")
    .trimEnd()
    .replace(/\s?£$/, "");
  if (bare === "") return { ok: true, value: null };
  const number = decimalText(bare.replace(/^[-−][\s£]*/, ""));
  if (number === null) return { ok: false };
  const fraction = (number.split(".")[1] ?? "").replace(/0+$/, "");
  const value = Number(number);
  if (fraction.length > decimals || value >= 1e12) return { ok: false };
  return { ok: true, value: value !== 0 && /^[-−]/.test(bare) ? -value : value };
}

const DAY_FORMS = [
  /^(?<day>\d{1,2})[/.\- ](?<month>\d{1,2})[/.\- ](?<year>[12]\d{3})$/,
  /^(?<day>\d{2})(?<month>\d{2})(?<year>[12]\d{3})$/,
  /^(?<year>[12]\d{3})-(?<month>\d{2})-(?<day>\d{2})$/,
];

/** Reads dd/mm/yyyy, ddmmyyyy or YYYY-MM-DD into YYYY-MM-DD; empty text stays empty. */
export function parseDay(text: string): Parsed<string> {
  const bare = text.trim();
  if (bare === "") return { ok: true, value: "" };
  const parts = DAY_FORMS.map((form) => form.exec(bare)?.groups).find(Boolean);
  if (!parts) return { ok: false };
  const value = `${parts.year}-${parts.month?.padStart(2, "0")}-${parts.day?.padStart(2, "0")}`;
  const date = new Date(value);
  const exists = !Number.isNaN(date.getTime()) && date.toISOString().startsWith(value);
  return exists ? { ok: true, value } : { ok: false };
}

export function dayText(day: string) {
  return day.slice(0, 10).split("-").toReversed().join("/");
}
