/*
 * Checks canPick at the edges of what it accepts: 29 February in a leap and a common year, a 31st
 * that April lacks, and the days on and just outside both bounds.
 */
import { expect, test } from "vitest";
import { canPick, yearsToOffer } from "./calendar";

test.each([
  [29, 2, 2000, true],
  [29, 2, 2019, false],
  [31, 4, 2000, false],
  [1, 1, 1990, true],
  [31, 12, 1989, false],
  [1, 1, 2020, true],
  [2, 1, 2020, false],
])(
  "%i/%i/%i can be picked between 1990-01-01 and 2020-01-01: %s",
  (day, month, year, isAllowed) => {
    expect(
      canPick({ day, month, year }, { minimumDate: "1990-01-01", maximumDate: "2020-01-01" }),
    ).toBe(isAllowed);
  },
);

test("a date of birth offers no future year", () => {
  expect(yearsToOffer("2026-10-26", true).at(-1)).toBe(2026);
  // Other dates run six years past today: 2026 + 6 = 2032.
  expect(yearsToOffer("2026-10-26", false).at(-1)).toBe(2032);
});
