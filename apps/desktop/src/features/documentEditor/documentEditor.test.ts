/*
 * Checks the editor's pure helpers without opening a window: file names, printed values, font
 * families, typed links, page counts, the company search, chips and a member's own-company values.
 * Many tests are tables of an input and its result, so a new edge case is one more row. No test
 * shares state with another.
 */
import { expect, test } from "vitest";
import { type CardCompany, chipsOf, memberOwnValues, searchCompanies } from "./companies.ts";
import { inlineFamily } from "./fonts.ts";
import { pageCountOf } from "./page/geometry.ts";
import { linkAddress } from "./page/links.ts";
import { pdfFileName } from "./pdfName.ts";
import { printedValue } from "./printHtml.ts";

// Forbidden characters vanish without a substitute, and runs of spaces shrink to one. A title with
// nothing left takes the default name. The limit of 80 characters doesn't count the extension.
test.for([
  ["Offer: A/B", "Offer AB.pdf"],
  ["  Two   words ", "Two words.pdf"],
  ['<>:"?', "Document.pdf"],
  ["x".repeat(90), `${"x".repeat(80)}.pdf`],
] as const)("the PDF of %j is called %j", ([title, name]) => {
  expect(pdfFileName(title, "Document")).toBe(name);
});

test("a printed value is cut at 1,000 characters and loses its angle brackets", () => {
  expect(printedValue("x".repeat(1200))).toBe(`${"x".repeat(1000)}...`);
  expect(printedValue("<b>x</b>")).toBe("bx/b");
});

test.for([
  ["mb-2 font-['Times_New_Roman']", '"Times New Roman", serif'],
  ["font-['Menlo']", "Menlo, monospace"],
  ["font-['system-ui']", "system-ui, sans-serif"],
  ["font-bold", ""],
] as const)("the class %j gives the family %j", ([fontClass, family]) => {
  expect(inlineFamily(fontClass)).toBe(family);
});

test.for([
  [" www.example.com ", "https://www.example.com"],
  ["http://example.com", "http://example.com"],
  ["tel:0113496000", "tel:0113496000"],
  ["javascript:alert(1)", "https://javascript:alert(1)"],
  ["{{documentLink}}", "{{documentLink}}"],
] as const)("the typed address %j links to %j", ([typed, address]) => {
  expect(linkAddress(typed)).toBe(address);
});

test("a page holds 930 px", () => {
  // 930 is the last height that fits one page and 931 starts the second; 2,325 is two and a half
  // pages, so 3. An empty page still counts as 1.
  expect([0, 930, 931, 2325].map(pageCountOf)).toEqual([1, 1, 2, 3]);
});

test("the company search looks at the director, but not at the postcode", () => {
  // The empty company matches only the blank term, which keeps the whole list.
  const companies = [{ directorName: "Ann Lee", postcode: "LS1 4AP" }, {}];
  const counts = ["  ", " ANN ", "ls1"].map((term) => searchCompanies(companies, term).length);
  expect(counts).toEqual([2, 1, 0]);
});

test.for<[CardCompany, string[]]>([
  [
    { companyNo: "1", vat: "2", utr: "3", city: "York", postcode: "YO1" },
    ["1", "VAT 2", "York, YO1"],
  ],
  [{ taxNo: " ", city: " ", postcode: "YO1" }, ["YO1"]],
])("%j has the chips %j", ([company, chips]) => {
  expect(chipsOf(company).map(({ text }) => text)).toEqual(chips);
});

test("a member's letter names the firm as it is now, and keeps what else it holds, but no missing value", () => {
  // The blank phone must not replace the held "0113". The two held placeholders are in different
  // languages, and both must go.
  const sender = { companyName: "Harbour", companyTelephone: " ", companyCity: "Leeds" };
  const held = {
    ownCompanyName: "Old name",
    ownPhone: "0113",
    ownUtr: "Bilgi yok",
    ownTaxNo: "No information",
    ownCompanyNo: "7",
  };
  const known = { ownCompanyName: "Harbour", ownPhone: "0113", ownCompanyNo: "7" };
  expect(memberOwnValues(sender, held)).toEqual({ ...known, ownCity: "Leeds" });
  expect(memberOwnValues(sender, { ...held, ownCity: "York" })).toEqual({
    ...known,
    ownCity: "York",
  });
});
