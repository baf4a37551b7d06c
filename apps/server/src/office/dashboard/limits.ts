import { wholeNumber } from "../../platform/requests/paging.ts";

/** The summary asks each card for its default, so it has the same rows as the card's own route. */
export const LIMITS = {
  activity: { byDefault: 20, max: 50 },
  pendingPayrolls: { byDefault: 6, max: 9 },
  news: { byDefault: 5, max: 20 },
} as const;

export function clampLimit(raw: unknown, card: keyof typeof LIMITS): number {
  return wholeNumber(raw, LIMITS[card].byDefault, LIMITS[card].max);
}
