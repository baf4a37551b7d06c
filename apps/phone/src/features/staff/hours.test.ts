import { expect, test } from "vitest";
import { periodDates, storedEntry, withKey, withoutLastKey } from "./hours";

test.each([
  [null, "744", "744"],
  [null, "745", "74"],
  [null, "1000", "100"],
  [null, "37.255", "37.25"],
  [null, "3..5", "3.5"],
  [null, ".5", "0.5"],
  [150, "8", "8"],
  [150, "<", "15"],
  [150, "<2", "152"],
])("with %s hours stored, the keys %s give %s", (stored, keys, expected) => {
  const entry = keys
    .split("")
    .reduce(
      (was, key) => (key === "<" ? withoutLastKey(was) : withKey(was, key)),
      storedEntry(stored),
    );
  expect(entry.text).toBe(expected);
});

test("a period's dates name the year once", () => {
  expect(periodDates({ start: "2026-11-06", end: "2026-12-05" })).toBe("6 Nov – 5 Dec 2026");
});
