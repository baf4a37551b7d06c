export type Parsed<Value> = { ok: true; value: Value } | { ok: false };

/** Commas must separate thousands: "12,5" is refused, because reading it as 125 would overpay. */
const NUMBER = /^-?(\d+|[1-9]\d{0,2}(,\d{3})+|(?=\.\d))(\.\d*)?$/;

/** Reads a typed or pasted number. Spaces and a pound sign are ignored; empty text is null. */
export function parseNumber(text: string, decimals: number): Parsed<number | null> {
  const bare = text.replace(/[\s£]/g, "").replace("−", "-");
  if (bare === "") return { ok: true, value: null };
  if (!NUMBER.test(bare)) return { ok: false };
  const fraction = (bare.split(".")[1] ?? "").replace(/0+$/, "");
  const value = Number(bare.replaceAll(",", ""));
  if (fraction.length > decimals || Math.abs(value) >= 1e12) return { ok: false };
  return { ok: true, value: value === 0 ? 0 : value };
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
