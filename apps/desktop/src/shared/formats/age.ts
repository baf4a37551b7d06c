const MINUTE_MS = 60_000;

export interface Age {
  unit: "justNow" | "minutes" | "hours" | "days" | "weeks" | "months";
  n: number;
}

/** How long ago an instant was, rounded down in the largest unit that fits. Null for an invalid date. */
export function ageOf(instant: string | undefined, nowMs: number): Age | null {
  const minutes = Math.floor((nowMs - Date.parse(instant ?? "")) / MINUTE_MS);
  if (Number.isNaN(minutes)) return null;
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return { unit: "justNow", n: 0 };
  if (minutes < 60) return { unit: "minutes", n: minutes };
  if (hours < 24) return { unit: "hours", n: hours };
  if (days < 7) return { unit: "days", n: days };
  if (days < 30) return { unit: "weeks", n: Math.floor(days / 7) };
  return { unit: "months", n: Math.floor(days / 30) };
}
