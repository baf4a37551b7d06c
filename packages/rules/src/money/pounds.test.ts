import { expect, test } from "vitest";
import { addPounds, penceOf, subtractPounds, sumPounds, toPenny } from "./pounds.ts";

test.each([
  // Half a penny goes up, also where the number is stored as slightly less.
  [1.005, 1.01],
  [0.145, 0.15],
  [2.675, 2.68],
  [1.0049, 1],
  [-1.005, -1],
  [-1.006, -1.01],
  [0.1 + 0.2, 0.3],
  [null, 0],
  [undefined, 0],
  [Number.NaN, 0],
  [Infinity, 0],
])("%d to the penny is %d", (amount, pounds) => {
  expect(toPenny(amount)).toBe(pounds);
});

test("amounts are added in whole pence, each rounded first", () => {
  expect(sumPounds([0.1, 0.2, undefined, 1.005])).toBe(1.31);
  expect(addPounds(0.1, 0.2)).toBe(0.3);
  expect(subtractPounds(0.3, 0.1)).toBe(0.2);
  expect(Object.is(penceOf(-0.001), 0)).toBe(true);
});
