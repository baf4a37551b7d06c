/*
 * Checks how xmllint's text becomes errors: source lines are kept, lone carets are dropped, and a
 * summary line on its own still gives one error.
 */
import { expect, test } from "vitest";
import { parseXmllintErrors } from "./toolReports.ts";

test.each([
  ["", []],
  [
    "a.xml:12: element B: wrong\n<B>\n  ^\n",
    [{ line: 12, message: "B: wrong" }, { message: "<B>" }],
  ],
  ["a.xml fails to validate\n", [{ message: "a.xml fails to validate" }]],
])("xmllint's output %j", (output, errors) => {
  expect(parseXmllintErrors(output)).toEqual(errors);
});
