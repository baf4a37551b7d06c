/*
 * Checks that variable spans become their values as escaped text, and that other spans and huge
 * input with nothing to replace stay unchanged.
 */
import { expect, test } from "vitest";
import { resolveDocumentHighlights } from "./highlights.ts";

/**
 * The upper-case closing tag and the line break must not stop a match.
 */
const span = (value: string, classes = "a variable-highlight") =>
  `<span class="${classes}" data-value="${value}">{{name}}\n</SPAN>`;

test.each([
  ["a value", `<p>${span("A &amp; B")}, ${span("C")}</p>`, "<p>A &amp; B, C</p>"],
  ["markup in a value", span("&lt;b> &quot;x&#39;"), `&lt;b&gt; "x'`],
  ["an entity that was escaped", span("&amp;lt;"), "&amp;lt;"],
  ["replacement patterns", span("$& $1"), "$&amp; $1"],
  ["a variable inside another span", `<span id="a">${span("A")}</span>`, '<span id="a">A</span>'],
  ["no value", span(""), span("")],
  ["another class", span("A", "variable-highlighted"), span("A", "variable-highlighted")],
])("%s", (_name, html, expected) => {
  expect(resolveDocumentHighlights(html)).toBe(expected);
});

// A quadratic scan of any of these would run for hours.
test.each(["<span ", '<span "', '<span class="variable-highlight" data-value="ş">', span("")])(
  "10 MB of %j come back unchanged",
  (piece) => {
    // `repeat` drops the fraction: a piece of 6 characters gives 1,666,666 copies.
    const html = piece.repeat(10_000_000 / piece.length);
    // Comparing first keeps a failure from printing two 10 MB strings.
    expect(resolveDocumentHighlights(html) === html).toBe(true);
  },
);
