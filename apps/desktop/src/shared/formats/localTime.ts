/** Between instants and the computer's wall clock, for date and time inputs. */

const twoDigits = (value: number): string => String(value).padStart(2, "0");

/** "YYYY-MM-DD". */
export function localDay(instant: Date | string): string {
  const date = new Date(instant);
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** "HH:MM" of a number of minutes after midnight. */
export function clockTime(minutes: number): string {
  return `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

export function localMinutes(instant: Date | string): number {
  const date = new Date(instant);
  return date.getHours() * 60 + date.getMinutes();
}

export const localTime = (instant: Date | string): string => clockTime(localMinutes(instant));

export const localInstant = (day: string, time: string): Date => new Date(`${day}T${time}`);
