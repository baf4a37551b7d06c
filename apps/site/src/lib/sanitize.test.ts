import { expect, test } from "vitest";
import { sanitizeHtml } from "./sanitize.ts";
import { utilityCssFor } from "./utilityCss.ts";

test.for([
  ["<style>p{color:red}</style><p>a</p>", "<style>p{color:red}</style><p>a</p>"],
  ["<style>p{color:red}/* a */</style>a", "a"],
  ["<style>p{background:url (x)}</style>a", "a"],
  ['<p class="b" style="background:URL(x)" onclick="x()">a</p>', '<p class="b">a</p>'],
  ['<form action="/x">a<input><button>Pay</button><select><option>b</select></form>', "a"],
  ["</template><svg><script>x()</script></svg>a", "a"],
  ["<div>".repeat(300), ""],
] as const)("%s is cleaned to %j", ([html, clean]) => {
  expect(sanitizeHtml(html)).toBe(clean);
});

test("a utility class can't load anything, end the style element or reach another document", async () => {
  const hostile = "bg-[url(//x.example)] [background:url_(//x.example)] content-['</style>']";
  const css = await utilityCssFor(`<p class="underline ${hostile}">a</p>`);
  expect(css).toContain(".underline");
  expect(css).not.toMatch(/x\.example|<\//u);
  expect(await utilityCssFor('<p class="italic">a</p>')).not.toContain("underline");
});
