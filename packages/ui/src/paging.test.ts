import { expect, test } from "vitest";
import { fivePages, getPageWindow, itemRange } from "./paging.ts";

test.for([
  [7, 4, "1 2 3 4 5 6 7"],
  [8, 1, "1 2 ... 8"],
  [8, 3, "1 2 3 4 ... 8"],
  [8, 4, "1 ... 3 4 5 ... 8"],
  [8, 8, "1 ... 7 8"],
] as const)("%i pages on page %i show %s", ([pages, current, shown]) => {
  expect(getPageWindow(pages, current).join(" ")).toBe(shown);
});

test.for([
  [3, 2, "1 2 3"],
  [8, 1, "1 2 3 4 5"],
  [8, 5, "3 4 5 6 7"],
  [8, 8, "4 5 6 7 8"],
] as const)("five of %i pages on page %i: %s", ([pages, current, shown]) => {
  expect(fivePages(pages, current).join(" ")).toBe(shown);
});

test("the range of an empty list and of a short last page", () => {
  expect([itemRange(0, 10, 1), itemRange(25, 10, 3)]).toEqual(["0–0", "21–25"]);
});
