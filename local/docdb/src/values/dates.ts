/*
 * Formats instants as text and finds where a year, month or day began, both on the clocks of a
 * named time zone. Each first shifts the instant by the zone's offset, so that the UTC getters of
 * the shifted date read local time. Such a date isn't the real instant, so `startOf` must take the
 * offset off again before it returns.
 */
import { DatabaseError } from "../errors.ts";

const zones = new Map<string, Intl.DateTimeFormat>();

function zoneFormat(zone: string): Intl.DateTimeFormat {
  let format = zones.get(zone);
  if (!format) {
    try {
      format = new Intl.DateTimeFormat("en-GB", {
        timeZone: zone,
        hourCycle: "h23",
        dateStyle: "short",
        timeStyle: "medium",
      });
    } catch {
      throw new DatabaseError(40485, `unrecognized time zone identifier: "${zone}"`);
    }
    // Reached only if the constructor accepted the zone, so names it rejects never fill the map.
    zones.set(zone, format);
  }
  return format;
}

/** How far the zone's clocks are ahead of UTC at an instant. */
function offsetMs(instant: Date, zone: string): number {
  const part = new Map<string, number>();
  for (const { type, value } of zoneFormat(zone).formatToParts(instant)) {
    // Separators have the type "literal" and become NaN, but no field below reads them.
    part.set(type, Number(value));
  }
  const field = (name: string) => part.get(name) ?? 0;
  const shown = Date.UTC(
    field("year"),
    field("month") - 1,
    field("day"),
    field("hour"),
    field("minute"),
    field("second"),
  );
  // The format shows no milliseconds, so they are dropped here too: 12:00:00.250 UTC shown as
  // 14:00:00 gives exactly 7,200,000. `Math.floor` also rounds down before 1970, as a clock does.
  return shown - Math.floor(instant.getTime() / 1000) * 1000;
}

/** A shifted date whose UTC fields equal the local date and time in `zone` at `instant`. */
function shownIn(zone: string, instant: Date): Date {
  return new Date(instant.getTime() + offsetMs(instant, zone));
}

function padded(value: number, width = 2): string {
  return String(value).padStart(width, "0");
}

const formats: Record<string, (shown: Date) => string> = {
  "%Y": (shown) => padded(shown.getUTCFullYear(), 4),
  "%m": (shown) => padded(shown.getUTCMonth() + 1),
  "%d": (shown) => padded(shown.getUTCDate()),
  "%H": (shown) => padded(shown.getUTCHours()),
  "%M": (shown) => padded(shown.getUTCMinutes()),
  "%S": (shown) => padded(shown.getUTCSeconds()),
  "%L": (shown) => padded(shown.getUTCMilliseconds(), 3),
  "%%": () => "%",
};

export function formatDate(instant: Date, format: string, zone: string): string {
  const shown = shownIn(zone, instant);
  // Pairs are consumed from left to right, so "%%Y" gives the text "%Y" and not a year.
  return format.replaceAll(/%./g, (letter) => {
    const part = formats[letter];
    if (!part)
      throw new DatabaseError(18536, `Invalid format character '${letter}' in format string`);
    return part(shown);
  });
}

const starts: Record<string, (shown: Date) => number> = {
  year: (shown) => Date.UTC(shown.getUTCFullYear(), 0),
  month: (shown) => Date.UTC(shown.getUTCFullYear(), shown.getUTCMonth()),
  day: (shown) => Date.UTC(shown.getUTCFullYear(), shown.getUTCMonth(), shown.getUTCDate()),
};

/** The instant at which the year, month or day around an instant began in the zone. */
export function startOf(unit: string, instant: Date, zone: string): Date {
  const start = starts[unit];
  if (!start) throw new DatabaseError(9, `unknown time unit value: ${unit}`);
  const shown = start(shownIn(zone, instant));
  // The first offset is read at local midnight taken as UTC, which can lie beyond a clock change.
  // If clocks go from +11 to +10 at 03:00, it reads +10 and guesses 14:00 UTC the day before; the
  // offset there is +11, which gives the right 13:00.
  const guess = new Date(shown - offsetMs(new Date(shown), zone));
  return new Date(shown - offsetMs(guess, zone)); // again, in case the clocks changed in between
}
