import { expect, test } from "vitest";
import { type MergedRange, sharedCells, tallHeadings } from "./mergedCells.ts";

const over = (column: number, first: number, last: number, lastColumn = column): MergedRange => ({
  s: { r: first, c: column },
  e: { r: last, c: lastColumn },
});

test.each<[string, string[], MergedRange[], [number, number[]][]]>([
  ["a name beside three days", ["A1", " 2", " 3"], [over(0, 0, 2)], [[0, [0, 1, 2]]]],
  ["without the row that is blank otherwise", ["A1", "  ", " 3"], [over(0, 0, 2)], [[0, [0, 2]]]],
  ["rows that are only two lines tall", ["A1", "  "], [over(0, 0, 1), over(1, 0, 1)], []],
  ["what a covered cell hides doesn't count", ["A1", "B "], [over(0, 0, 1)], []],
  ["a title across the columns", ["A ", "B2"], [over(0, 0, 0, 1)], []],
  ["a range that goes on below the last row", ["A1", " 2"], [over(0, 0, 1e9)], [[0, [0, 1]]]],
  ["an empty range", [" 1", " 2"], [over(0, 0, 1)], []],
  ["ranges that overlap", ["A1", " 2", " 3"], [over(0, 0, 1), over(0, 1, 2)], [[0, [0, 1]]]],
])("%s", (_case, texts, ranges, expected) => {
  const rows = texts.map((text) => text.split(""));
  const shared = sharedCells(rows, ranges, (cell) => cell !== undefined && cell !== " ");
  expect(shared.map(({ column, rows: sharing }) => [column, sharing])).toEqual(expected);
});

test("headings over two rows are read together", () => {
  const rows = [
    ["Rota", "", "", "", ""],
    ["ID", "Hours", "", "", "Rate"],
    ["ID", "Mon", "Tue", "Total", "Rate"],
    ["1001", "8", "7", "15", "12"],
  ];
  const title = over(0, 0, 0, 4);
  const grouped = [title, over(0, 1, 2), over(1, 1, 1, 3), over(4, 1, 2)];
  expect(tallHeadings(rows, grouped, 1)).toEqual({
    last: 2,
    headings: ["ID", "Hours Mon", "Hours Tue", "Hours Total", "Rate"],
  });
  const weeks = [
    ["Staff", "", "Hours", "", "Overtime"],
    ["No", "Name", "Wk 1", "Wk 2", "x1.5"],
    ["1001", "Joan Baker", "37.5", "30", "4"],
  ];
  const pairs = [over(0, 0, 0, 1), over(2, 0, 0, 3)];
  expect(tallHeadings(weeks, pairs, 0)).toEqual({
    last: 1,
    headings: ["Staff No", "Staff Name", "Hours Wk 1", "Hours Wk 2", "Overtime x1.5"],
  });
  const rota = [weeks[0] ?? [], ["Joan", "Baker", "off", "off", "ill"], ["Sam", "Low", "8", "7"]];
  expect(tallHeadings(rota, pairs, 0)).toBeNull();
  // "Name" is merged above the first names and the surnames.
  const people = [
    ["Name", "", "ID"],
    ["Joan", "Baker", "1001"],
  ];
  expect(tallHeadings(people, [over(0, 0, 0, 1)], 0)).toBeNull();
});
