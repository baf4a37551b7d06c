/*
 * Pins down what the sanitiser keeps, rewrites and removes, and what is refused before or during
 * parsing. The first two groups compare exact output for the rich and the mail profile. The third
 * calls `tooComplex` directly, since the sanitising functions turn its refusal into an empty
 * string. It then covers input that passes this estimate but fails in the rebuild, and input
 * shaped to make scanning slow.
 */
import { describe, expect, test } from "vitest";
import {
  MAX_ATTRS,
  MAX_DEPTH,
  MAX_HTML_CHARS,
  MAX_TAGS,
  tooComplex,
} from "@quorvex/rules/html/complexity";
import { sanitizeMailHtml, sanitizeRichHtml } from "./htmlSanitize.ts";

/**
 * The attributes that a link with an accepted address gets, in the order in which they are written
 * out. A link that loses its address gets neither of them.
 */
const LINK = 'target="_blank" rel="noopener noreferrer"';
/**
 * The line break inside the data must survive: the profile checks only how the address begins, and
 * the output is compared character by character.
 */
const PIXEL = "data:image/png;base64,iVBO\nRw0=";

describe("documents and payslips", () => {
  test.each([
    ["a script goes with its text", "a<script>alert(1)</script>b", "ab"],
    ["also when it hides in a comment or a picture", "<!--<p>--><svg><text>x</text></svg>y", "y"],
    ["an unknown element leaves its content", "<blink>a<b>b</b></blink>", "a<b>b</b>"],
    ["handlers go", '<p onclick="x()" class="c">a</p>', '<p class="c">a</p>'],
    ["a script address goes, the link stays", '<a href="javascript:x()">a</a>', "<a>a</a>"],
    ["also one in disguise", '<a href="java&#10;script:x()">a</a>', "<a>a</a>"],
    [
      "a link can't reach back",
      '<a href="https://a.b">a</a>',
      `<a href="https://a.b" ${LINK}>a</a>`,
    ],
    [
      "a link keeps no target of its own",
      '<a href="#a" target="_top">a</a>',
      `<a href="#a" ${LINK}>a</a>`,
    ],
    [
      "a button sends nothing",
      '<button type="submit">x</button>',
      '<button type="button">x</button>',
    ],
    ["an inserted image stays", `<img src="${PIXEL}">`, `<img src="${PIXEL}">`],
    ["an image that runs or shows nothing goes", '<img src="data:image/svg+xml,x"><img>', ""],
    ["style that loads goes", '<p style="background:URL (x)">a</p>', "<p>a</p>"],
    ["harmless style stays", '<p style="color:red">a</p>', '<p style="color:red">a</p>'],
    ["a style sheet loses its comments", "<style>a{/* b */c:d}</style>", "<style>a{ c:d}</style>"],
    ["which can't hide anything", "<style>a{b:url/**/(c)}</style>", ""],
    ["not even an open one", "<style>a{b:c}/*</style>", ""],
    [
      "the editor finds its variables again",
      '<span class="variable-highlight" data-value="A&amp;B" contenteditable="false">{{a}}</span>',
      '<span class="variable-highlight" data-value="A&amp;B" contenteditable="false">{{a}}</span>',
    ],
    ["text stays text", "<xmp><img src=x onerror=y></xmp>a &lt;b&gt; c", "a &lt;b&gt; c"],
    ["nothing gives nothing", "", ""],
  ])("%s", (_what, html, clean) => {
    expect(sanitizeRichHtml(html)).toBe(clean);
    // Clean output must come through a second run unchanged, so that HTML which is stored, opened
    // and saved again doesn't drift.
    expect(sanitizeRichHtml(clean)).toBe(clean);
  });
});

// Only what differs from the rich profile: there `http:` links, inserted images and style sheets
// stay, here they go.
describe("mails", () => {
  test.each([
    ["http:", '<a href="http://a.b">a</a>', "<a>a</a>"],
    ["mailto:", '<a href="mailto:a@b.c">a</a>', `<a href="mailto:a@b.c" ${LINK}>a</a>`],
    ["images in the text itself", `<img src="${PIXEL}">`, ""],
    ["style sheets and pages", "<style>a{}</style><iframe src='https://a.b'></iframe>a", "a"],
    ["variables", '<a href="{{payslipUrl}}">a</a>', "<a>a</a>"],
  ])("%s", (_what, html, clean) => {
    expect(sanitizeMailHtml(html)).toBe(clean);
  });

  test("a draft may leave an address to a variable, and to nothing else", () => {
    const draft = '<a href="{{url}}">a</a><img src="{{logo}}"><a href="http://{{url}}">b</a>';
    expect(sanitizeMailHtml(draft, { allowPlaceholderUrls: true })).toBe(
      `<a href="{{url}}" ${LINK}>a</a><img src="{{logo}}"><a>b</a>`,
    );
  });
});

describe("what a parser shouldn't see", () => {
  // One level more than allowed if each tag nests in the one before. The rows that expect false
  // use the same count, so they show which tags must not add depth: a `<li>` ends the previous
  // `<li>`, `<br>` has no content, and tags in comments, scripts or attribute values are text.
  const deep = (tag: string) => tag.repeat(MAX_DEPTH + 1);
  test.each([
    ["a long text", "a".repeat(MAX_HTML_CHARS + 1), true],
    ["many tags", "<br>".repeat(MAX_TAGS + 1), true],
    ["many comments", "<!---->".repeat(MAX_TAGS + 1), true],
    ["many attributes", `<p ${"a ".repeat(MAX_ATTRS + 1)}`, true],
    ["deep nesting", deep("<div>"), true],
    ["deep nesting behind a picture that has ended", `<svg><p></p>${deep("<g/>")}`, true],
    ["deep nesting inside a picture's text", `<svg><desc>${deep("<g/>")}`, true],
    ["as deep as may be", "<div>".repeat(MAX_DEPTH), false],
    ["elements that end each other", deep("<li>"), false],
    ["elements without an end", deep("<br>"), false],
    ["self-closing parts of a picture", `<svg>${deep("<path/>")}</svg>`, false],
    ["tags in a script's text", `<script>${deep("<div>")}</SCRIPT >`, false],
    ["tags in a comment", `<!--${deep("<div>")}-->`, false],
    ["tags behind a comment that never ends", `<!-- ${deep("<div>")}`, false],
    ["tags in a value", `<p title='${deep("<div>")}'>`, false],
    ["signs that are text", deep("< 3 </ >"), false],
  ])("%s: refused %s", (_what, html, refused) => {
    expect(tooComplex(html)).toBe(refused);
  });

  test("a few open tags that the parser repeats for ever", () => {
    // The titles differ because an HTML parser keeps at most three identical open formatting
    // elements to repeat. With 200 different ones, it opens all of them again in each later
    // paragraph.
    const open = Array.from({ length: 200 }, (_, n) => `<b title=${n}>`).join("");
    const html = `<p>${open}</p>${"<p>x</p>".repeat(50_000)}`;
    // The source has only about 100,000 tags, but 200 elements in each of 50,000 paragraphs would
    // make 10 million. The estimate doesn't see this, so the rebuild has to stop by itself and
    // throw.
    expect(tooComplex(html)).toBe(false);
    expect(() => sanitizeRichHtml(html)).toThrow(
      expect.objectContaining({ code: "HTML_TOO_COMPLEX" }),
    );
  });

  // The input is so long that a quadratic algorithm would exceed the test timeout.
  test("hostile shapes cost no more than their length", () => {
    // Each shape opens something that is never closed. A scanner that searches to the end of the
    // text for each of the million openings would take quadratic time.
    for (const shape of ["<!--", '<p a="', "<script>", "</", "<a ", "<p a=", "<![CDATA["]) {
      expect(() => tooComplex(shape.repeat(1_000_000))).not.toThrow();
    }
    // The final "a" proves that the style sheet was really processed: had `tooComplex` refused the
    // input, the result would be an empty string.
    expect(sanitizeRichHtml(`<style>${"/*".repeat(2_000_000)}</style>a`)).toMatch(/a$/u);
  });
});
