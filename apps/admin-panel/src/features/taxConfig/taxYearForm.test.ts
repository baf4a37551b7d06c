/*
 * Checks the label, tax year and edit helpers of the tax year form on small plain values, without
 * rendering the editor.
 */
import { expect, test } from "vitest";
import { emptiedNumbers, humanize, withEditedLeaves, withLeaf } from "./blocks.ts";
import { isTaxYear, suggestNextYear } from "./taxYearForm.ts";

test.each([
  ["basicBandLimit", "Basic Band Limit"],
  ["belowPT", "Below PT"],
  ["PTtoUEL", "PTto UEL"],
  ["plan1_rate-x", "Plan1 rate x"],
])("the label of %s", (key, label) => {
  expect(humanize(key)).toBe(label);
});

test.each([
  ["26-27", "27-28"],
  ["99-00", "00-01"],
  ["2026", ""],
])("the year after %s", (taxYear, next) => {
  expect(suggestNextYear([{ taxYear }])).toBe(next);
});

test("a tax year ends in the year after its first", () => {
  // "99-00" passes because (99 + 1) % 100 is 0, while "28-30" and "28-28" fail because only 29 may
  // follow 28.
  expect(["28-29", "99-00", "28-30", "2028", "28-28"].filter(isTaxYear)).toEqual([
    "28-29",
    "99-00",
  ]);
});

test("an edit keeps the order and the original, and only an emptied number is reported", () => {
  const loaded = { a: { rate: 0.2, note: "x" }, list: [1, 2], b: 1 };
  const edited = withLeaf(withLeaf(loaded, ["a", "note"], ""), ["list", "1"], "");
  // Compared as text, because `toEqual` would overlook a changed order of the keys.
  expect(JSON.stringify(edited)).toBe('{"a":{"rate":0.2,"note":""},"list":[1,""],"b":1}');
  // `note` was emptied too, but it held text when loaded, so only the path of the former 2 comes
  // back.
  expect(emptiedNumbers(loaded, edited)).toEqual([["list", "1"]]);
});

test("an edited figure is laid over what a colleague has saved meanwhile", () => {
  const loaded = { nic: { threshold: 1, rates: [8, 2] }, note: "x" };
  const edited = withLeaf(loaded, ["nic", "rates", "1"], 3);
  const stored = { nic: { threshold: 5, rates: [9, 2] }, note: "y" };
  // Only the second rate was edited, so 2 becomes 3; the other figures are the stored ones.
  expect(withEditedLeaves(stored, loaded, edited)).toEqual({
    nic: { threshold: 5, rates: [9, 3] },
    note: "y",
  });
});
