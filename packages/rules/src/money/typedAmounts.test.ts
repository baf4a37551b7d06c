/*
 * Checks that typed amounts become whole pence, and that fractions of a penny, a billion pounds
 * and non-decimal input give null.
 */
import { expect, test } from "vitest";
import { penceTyped } from "./typedAmounts.ts";

test.each([
  ["1.005", null],
  ["10.50", 1050],
  ["-120.5", -12_050],
  [" .5 ", 50],
  [0.1 + 0.2, 30],
  [999_999_999.99, 99_999_999_999],
  [1_000_000_000, null],
  ["1,000", null],
  ["0x10", null],
  [true, null],
  [null, 0],
])("%j typed is %s pence", (value, pence) => {
  expect(penceTyped(value)).toBe(pence);
});
