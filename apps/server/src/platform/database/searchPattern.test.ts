/*
 * Holds the database's pattern and a page's own filter to the same answer. Each row of the table
 * goes through `containing` and through `containsText` with one expected result, so a folding rule
 * that changes on one side only can fail here. The last test covers the pattern's size and the
 * length limit.
 */
import { containsText } from "@quorvex/rules/text/search";
import { expect, test } from "vitest";
import { containing, MAX_SEARCH_LENGTH, SearchTooLong } from "./searchPattern.ts";

/** What the database does with the pattern, which is UTF-8 text there. */
function isFoundInDatabase(text: string, search: string): boolean {
  const { $regex, $options } = containing(search);
  return new RegExp($regex, `${$options}u`).test(text);
}

test.each([
  ["izin", "İzin formu", true],
  ["İZİN", "yıllık izin", true],
  ["istanbul", "İstanbul", true],
  ["ISTANBUL", "ıstanbul", true],
  ["yillik", "YILLIK İZİN", true],
  ["iban", "IBAN", true],
  ["IBAN", "iban", true],
  ["sukru", "Şükrü", true],
  ["Şükrü", "s\u0327u\u0308kru\u0308", true],
  ["s\u0327ükrü", "ŞÜKRÜ", true],
  ["sian", "Siân", true],
  ["wyn", "Ẁyn", true],
  ["GWYR", "Gẃyr", true],
  ["ẅ", "W", true],
  ["Nguyễn", "NGUYEN", true],
  ["lukasz", "Łukasz Wałęsa", true],
  ["WAŁĘSA", "walesa", true],
  ["soren", "SØREN", true],
  ["андрей", "Андрей", true],
  ["가나", "가나다", true],
  ["a.b", "a.b", true],
  ["a.b", "axb", false],
  ["[x]*", "x", false],
  ["sun", "Şükrü", false],
  ["1", "2", false],
])("%j in %j: %s, for the database as for a page's own filter", (search, text, isFound) => {
  expect(isFoundInDatabase(text, search)).toBe(isFound);
  expect(containsText(text, search)).toBe(isFound);
});

test("the longest search is still a pattern that MongoDB takes, and a longer one is refused", () => {
  // Vowels have many accented forms, which a letter's class lists. The size is taken in bytes
  // because such letters need more than one in UTF-8.
  const longest = Array.from("aeiouy", (letter) => containing(letter.repeat(MAX_SEARCH_LENGTH)));
  expect(Math.max(...longest.map(({ $regex }) => Buffer.byteLength($regex)))).toBeLessThan(32_764);
  expect(() => containing("a".repeat(MAX_SEARCH_LENGTH + 1))).toThrow(SearchTooLong);
});
