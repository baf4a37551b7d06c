/** A week. Hardly anybody works longer. */
const MOST_IN_WEEK = 60;

/** The most hours that anybody usually works in so many days. */
export function mostUsualHours(days: number): number {
  return (days * MOST_IN_WEEK) / 7;
}
