/*
 * Checks the rules that depend on a birthday: the letter a payment gets, who may hold a letter,
 * whether NICs are due and when State Pension age is reached. Most cases sit on the day of a
 * change or the day before it, because each limit includes the day itself. Missing or unreadable
 * dates are covered too.
 */
import { describe, expect, test } from "vitest";
import {
  ageOn,
  effectiveLetter,
  letterAllowed,
  niLiableOn,
  reachedStatePensionAge,
  statePensionAge,
} from "./niLetters.ts";

// Month and day are compared as text: "02-28" sorts before "02-29", so that birthday counts from 1
// March.
test.each([
  ["2004-02-29", "2025-02-28", 20],
  ["2004-02-29", "2025-03-01", 21],
  ["2005-10-01T00:00:00.000Z", new Date("2026-10-01T00:00:00Z"), 21],
  ["2005-10-01", new Date(Number.NaN), null],
  ["1 October 2005", "2026-10-01", null],
])("born %s, on %s: %s years old", (born, day, age) => {
  expect(ageOn(born, day)).toBe(age);
});

// Born on 1 October 2005: 21 on 1 October 2026, 25 on 1 October 2030.
test.each([
  ["M", "2026-09-30", "M"],
  ["M", "2026-10-01", "A"],
  ["z ", "2026-10-01", "J"],
  ["H", "2029-10-01", "H"],
  ["H", "2030-10-01", "A"],
  ["A", "2024-10-01", "A"],
  ["V", "2030-10-01", "V"],
  ["", "2026-10-01", "A"],
])("letter '%s' paid on %s is %s", (letter, payDate, effective) => {
  // V stays V at 25 because `effectiveLetter` applies age limits, not limits counted from the
  // start of a job.
  expect(effectiveLetter({ letter, dateOfBirth: "2005-10-01", payDate })).toBe(effective);
});

test("without a date of birth the letter is unchanged and NICs are due", () => {
  expect(effectiveLetter({ letter: "M", payDate: "2026-10-01" })).toBe("M");
  expect(niLiableOn({ payDate: "2026-10-01" })).toBe(true);
});

// 5 April 1961 is the last accepted birth date. A missing one refuses T but not A, which has no
// such condition.
test.each([
  ["B", "Male", "1960-01-01", false],
  ["B", "male ", "1960-01-01", false],
  ["E", "M", "1960-01-01", false],
  ["b", "female", "1961-04-05", true],
  ["I", "female", "1961-04-06", false],
  ["T", "female", null, false],
  ["A", "male", null, true],
])("letter %s for %s, born %s: allowed %s", (letter, gender, dateOfBirth, allowed) => {
  expect(letterAllowed({ letter, gender, dateOfBirth })).toBe(allowed);
});

// An explicit `false` wins over age; otherwise liability starts on the 16th birthday itself.
test.each([
  [true, "2010-10-02", false],
  [true, "2010-10-01", true],
  [false, "1980-10-01", false],
])("liable %s, born %s, paid on 1 October 2026: %s", (niLiable, dateOfBirth, due) => {
  expect(niLiableOn({ niLiable, dateOfBirth, payDate: "2026-10-01" })).toBe(due);
});

describe("State Pension age", () => {
  // Birth on 31 July 1960 falls in band 4, so 66 years and 4 months would end on 31 November,
  // which becomes the 30th.
  test.each([
    ["1960-02-29", "2026-03-01"],
    ["1960-04-05", "2026-04-05"],
    ["1960-04-06", "2026-05-06"],
    ["1960-05-05", "2026-06-05"],
    ["1960-05-06", "2026-07-06"],
    ["1960-07-31", "2026-11-30"],
    ["1961-01-31", "2027-11-30"],
    ["1961-03-05", "2028-02-05"],
    ["1961-03-06", "2028-03-06"],
    ["1964-02-29", "2031-03-01"],
    ["1977-04-05", "2044-04-05"],
    ["1977-04-06", "2044-05-06"],
    ["1977-05-05", "2044-05-06"],
    ["1977-05-06", "2044-07-06"],
    ["1978-01-05", "2045-09-06"],
    ["1978-04-05", "2046-03-06"],
    ["1978-04-06", "2046-04-06"],
    ["1980-02-29", "2048-02-29"],
    ["", null],
  ])("born %s: reached on %s", (born, reached) => {
    expect(statePensionAge(born)).toBe(reached);
  });

  test("is reached on the day itself", () => {
    expect(reachedStatePensionAge("1960-07-31", "2026-11-29")).toBe(false);
    expect(reachedStatePensionAge("1960-07-31", "2026-11-30")).toBe(true);
    expect(reachedStatePensionAge(null, "2026-11-30")).toBe(false);
  });
});
