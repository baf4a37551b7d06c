/*
 * Checks that parts compare as numbers, not as text, and what odd parts count as.
 */
import { expect, test } from "vitest";
import { compareVersions } from "./compareVersions";

test.each([
  ["1.10.0", "1.9.9", 1],
  ["1.2", "1.2.0", 0],
  ["1.2.3-beta", "1.2.1", -1],
])("%s against %s", (a, b, order) => {
  expect(compareVersions(a, b)).toBe(order);
});
