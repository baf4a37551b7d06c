import { ukToday } from "@quorvex/rules/calendar/days";
import { ageOn, reachedStatePensionAge } from "@quorvex/rules/ni/niLetters";

/** Whole years on the computer's own day; null without a readable date. */
export function ageFrom(dateOfBirth: unknown, now = new Date()): number | null {
  const localDay = new Date(Date.UTC(now.getFullYear(), now.getMonth(), now.getDate()));
  return ageOn(dateOfBirth, localDay);
}

export function AgeStatePension(dateOfBirth: unknown, now = new Date()): boolean {
  return reachedStatePensionAge(dateOfBirth, ukToday(now));
}
