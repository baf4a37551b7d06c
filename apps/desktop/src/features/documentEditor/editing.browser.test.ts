/*
 * Drives the real editor in a browser and compares the HTML that it ends up with. Each test opens
 * its own editor, fills it with marked HTML, presses keys or uses tools, and reads the result
 * back. In that HTML, "|" is the caret and "«" and "»" enclose the selection; in results, a
 * variable reads as its name in braces. The desktop is shared by all the tests, and within a test
 * the cases run one after another in the same editor.
 */
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { editorOf, variableHtml } from "../../../test/documentEditor.ts";

const desktop = setUpDesktop();
const CITY = variableHtml("city", "Leeds");
const END = "<p><br></p>";

async function openEditor() {
  const app = await desktop.open("/document-editor");
  return { app, ...editorOf(app) };
}

/** Without the classes and styles of lists and tables, which one case checks. */
const shapeOf = (html: string) => html.replaceAll(/<(ol|ul|li|table|td) [^>]*>/gu, "<$1>");

// Each case is the HTML before, the key, and the HTML after an "x" is typed. The "x" shows where
// the caret went, which the HTML alone wouldn't.
test("Enter splits blocks, and typing goes on in the right place", async () => {
  const editor = await openEditor();
  // In a table cell, Enter gives a line break, as a cell isn't split. At the very start of a table
  // or card it puts a paragraph above, where there would otherwise be no place to type. In an
  // empty sub-item it removes the item and goes back to the end of its parent.
  const cases = [
    ["<h1>Title|</h1>", "Enter", "<h1>Title</h1><p>x</p>"],
    [
      '<h2 align="right">One| two</h2>',
      "Enter",
      '<h2 align="right">One</h2><h2 align="right">xtwo</h2>',
    ],
    ["<p>|Text</p>", "Enter", "<p><br></p><p>xText</p>"],
    ["<p>a«b</p><p>c»d</p>", "Enter", "<p>a</p><p>xd</p>"],
    [`<p>a|${CITY}</p>`, "Enter", "<p>a</p><p>x{city}</p>"],
    ["<p>Line|</p>", "Shift+Enter", "<p>Line<br>x</p>"],
    ["<ul><li>a|</li></ul>", "Enter", "<ul><li>a</li><li>x</li></ul>"],
    ["<ul><li>a<ul><li>|<br></li></ul></li></ul>", "Enter", "<ul><li>ax</li></ul>"],
    [
      `<table><tr><td>a«b»</td></tr></table>${END}`,
      "Enter",
      `<table><tbody><tr><td>a<br>x</td></tr></tbody></table>${END}`,
    ],
    [
      `<table><tr><td>|a</td></tr></table>${END}`,
      "Enter",
      `<p>x</p><table><tbody><tr><td>a</td></tr></tbody></table>${END}`,
    ],
    [
      `<div class="company-card"><div>|a</div></div>${END}`,
      "Enter",
      `<p>x</p><div class="company-card"><div>a</div></div>${END}`,
    ],
  ] as const;
  for (const [before, key, after] of cases) {
    await editor.fill(before);
    // Soft, so that one failing case doesn't hide the ones after it.
    await editor.press(key);
    await editor.type("x");
    expect.soft(await editor.html(), `${key} in ${before}`).toBe(after);
  }

  // The first Backspace empties the paragraph and the second meets an empty one. The block must
  // survive both, or the typing would land outside any paragraph.
  await editor.fill("<p>a|</p>");
  for (const key of ["Backspace", "Backspace", "x", "y"]) await editor.press(key);
  expect(await editor.html()).toBe("<p>xy</p>");
});

test("a format covers the whole selection, and goes around a variable", async () => {
  const editor = await openEditor();
  const span = (style: string, text: string) => `<span style="${style};">${text}</span>`;
  const red = (text: string) => span("color: #b91c1c", text);
  // Each case names a tool and, if the tool opens a list, the entry to choose. Bold wraps text and
  // variable in one span, while a colour wraps them one by one. Bold on text that is bold already
  // takes it off. The entry "18pt" is stored as 18px. A selection that ends at the start of a
  // paragraph leaves that paragraph alone, so two of the three are aligned.
  const cases = [
    [`<p>a«b${CITY}c»d</p>`, ["Bold"], `<p>a${span("font-weight: bold", "b{city}c")}d</p>`],
    [`<p>a«${CITY}»d</p>`, ["Italic"], `<p>a${span("font-style: italic", "{city}")}d</p>`],
    [
      `<p>«b${CITY}»</p>`,
      ["Underline"],
      `<p>${span("text-decoration-line: underline", "b{city}")}</p>`,
    ],
    [`<p>«${span("font-weight: bold", `b${CITY}`)}»</p>`, ["Bold"], "<p>b{city}</p>"],
    [`<p>a«b${CITY}»d</p>`, ["Text colour", "#b91c1c"], `<p>a${red("b")}${red("{city}")}d</p>`],
    ["<p>a«b»c</p>", ["Font size", "18pt"], `<p>a${span("font-size: 18px", "b")}c</p>`],
    ["<p>a« »c</p>", ["Font size", "18pt"], "<p>a c</p>"],
    [
      "<p>«b»</p>",
      ["Font", "Aa Bb Cc (Courier New)"],
      `<p><span class="font-['Courier_New']" style="font-family: &quot;Courier New&quot;, monospace;">b</span></p>`,
    ],
    [
      "<p>«a</p><p>a</p><p>»a</p>",
      ["Alignment", "Align right"],
      `${'<p style="text-align: right;">a</p>'.repeat(2)}<p>a</p>`,
    ],
    [
      `<p>«a${CITY}</p><p>b»</p>`,
      ["Lists", "Numbered list"],
      "<ol><li>a{city}</li><li>b</li></ol>",
    ],
    [
      "<ul><li>«a</li><li>b»</li></ul>",
      ["Lists", "Bulleted list"],
      "<p><span>a</span></p><p><span>b</span></p>",
    ],
    ["<ul><li>a|</li></ul>", ["Lists", "Add sub-list"], "<ul><li>a</li></ul>"],
    [
      "<ol><li>a «<b>b</b>»</li></ol>",
      ["Lists", "Add sub-list"],
      '<ol><li>a <span class="sublist-container" style="display: block; width: 100%;"><ol><li>b</li></ol></span></li></ol>',
    ],
  ] as const;
  for (const [before, [tool, entry], after] of cases) {
    await editor.fill(before);
    await editor.use(tool, entry);
    expect.soft(shapeOf(await editor.html()), `${tool} on ${before}`).toBe(after);
  }

  // With only a caret there is nothing to wrap, so the format has to wait for the text typed next.
  await editor.fill(`<p>${CITY} |</p>`);
  await editor.press("Control+b");
  await editor.type("bold");
  expect(await editor.html()).toContain(span("font-weight: bold", "bold"));
});

test("the numbers of a list follow its items' size and weight", async () => {
  const editor = await openEditor();
  // The size is set twice on purpose: the list must end with the class for 24px alone, not with
  // one for 18px beside it.
  await editor.fill("<p>«Item»</p>");
  await editor.use("Lists", "Numbered list");
  await editor.use("Font size", "18pt");
  await editor.use("Font size", "24pt");
  await editor.use("Bold");
  // The number is drawn by the `::marker` pseudo-element, which has no node of its own, so its
  // style is read as computed.
  const marker = await editor.content.locator("li").evaluate((item) => {
    const { fontSize, fontWeight } = getComputedStyle(item, "::marker");
    return [fontSize, fontWeight, item.parentElement?.className];
  });
  expect(marker).toEqual([
    "24px",
    "700",
    "list-decimal ml-6 [&>li::marker]:text-[24px] [&>li::marker]:font-bold",
  ]);
});

test("a paste keeps only what is allowed", async () => {
  const editor = await openEditor();
  // Chromium reports a handler when it parses the attribute, even in a document that runs nothing.
  editor.app.allowProblem(/inline event handler violates/u);
  // Builds a list item as a word processor copies it: each item in a list of its own, with its
  // number given by `start` and the pattern of its level.
  const listItem = (start: number, level: string, text: string) =>
    `<div class="ListContainerWrapper"><ol class="NumberListStyle1" start="${start}"><li data-leveltext="${level}">${text}</li></ol></div>`;
  // Links and images go, but the link's text stays, and a script goes with its text. Of the
  // classes and styles, "BodyText" and the colour stay, while the positioning and the background
  // go. A top margin of 24pt comes down to 0.4em, but 12px stays. Line breaks at the end are
  // dropped, and three in a row become two. A pasted block splits the paragraph around it, so each
  // bracket gets its own.
  const cases = [
    [
      '<a href="https://example.com">link</a><img src="x" onerror="console.error(1)">',
      "<p>(link)</p>",
    ],
    ["a<style>p{color:red}</style><font><script>alert(1)</script>b</font>", "<p>(ab)</p>"],
    [
      '<span class="fixed hidden BodyText" onclick="x()" style="position:fixed;color:red;background:url(x)">a</span>',
      '<p>(<span class="BodyText" style="color:red">a</span>)</p>',
    ],
    [
      "<strong>a</strong><br><br><br>b<br>",
      '<p>(<span style="font-weight: bold">a</span><br><br>b)</p>',
    ],
    [
      '<p style="margin-top:24pt;margin-bottom:12px">a</p><p><o:p>&nbsp;</o:p></p>',
      '<p>(</p><p style="margin-top: 0.4em; margin-bottom: 12px">a</p><p>)</p>',
    ],
    ["<div>own<div>a</div><div>b</div></div>", "<p>(own</p><div>a</div><div>b</div><p>)</p>"],
    [
      '<table><tr><td width="200" valign="top">a</td></tr></table>',
      '<p>(</p><table><tbody><tr><td width="200" valign="top" style="width: 200px; vertical-align: top">a</td></tr></tbody></table><p>)</p>',
    ],
    [variableHtml("city", "Stale"), "<p>({city})</p>"],
  ] as const;
  for (const [pasted, after] of cases) {
    // The selected "old" has to be replaced, and the brackets show what happens to the text on
    // both sides.
    await editor.fill("<p>(«old»)</p>");
    await editor.paste(pasted);
    expect.soft(await editor.html(), `paste of ${pasted}`).toBe(after);
  }
  // The last case is still in the editor. Its variable was pasted with the value "Stale", and must
  // take its value from this letter instead, where no company is chosen.
  expect(await editor.content.getByText("{{city}}").getAttribute("data-value")).toBe(
    "No company selected",
  );

  await editor.fill("<p>|<br></p>");
  // Plain text must not be read as HTML: the address in angle brackets stays as text, and the
  // Windows line end becomes one line break.
  await editor.pasteText("Jo <jo@example.com>\r\nVersion:1.0");
  await editor.type("!");
  // The browser may keep a line break at the end of the block, so the pattern allows one.
  expect(await editor.html()).toMatch(
    /^<p>Jo &lt;jo@example.com&gt;<br>Version:1.0!(?:<br>)?<\/p>$/u,
  );

  await editor.fill("<p>|<br></p>");
  // The items come in separate lists, so the numbers have to be carried from one to the next:
  // level one starts at 3, and the items below it become 3.1 and 3.2.
  await editor.paste(listItem(3, "%1.", "a") + listItem(1, "%2.", "b") + listItem(2, "%2.", "c"));
  expect(await editor.content.locator("li").allTextContents()).toEqual(["3.a", "3.1.b", "3.2.c"]);
});

test("undo takes back one step at a time", async () => {
  const editor = await openEditor();
  // Pasting, inserting text, formatting and adding a table each have to be a step of their own,
  // even where one follows directly on another.
  const steps = [
    () => editor.paste("one"),
    () => editor.app.page.keyboard.insertText(" two"),
    () => editor.paste(" three"),
    () => editor.select("two").then(() => editor.use("Bold")),
    () => editor.use("Table", "1 × 1 table"),
  ];
  const states: string[] = [];
  for (const step of steps) {
    // Newest first, so the list is already in the order in which undo walks back.
    states.unshift(await editor.html());
    await step();
  }
  // Changes nothing outside a list, so it is no step.
  await editor.use("Lists", "Add sub-list");
  // The five states take five undos. The sixth has nothing left to take back and must leave the
  // empty paragraph as it is.
  for (const state of [...states, END]) {
    await editor.press("Control+z");
    expect(await editor.html()).toBe(state);
  }
});

test("undo takes back a word at a time, and redo brings it back", async () => {
  const editor = await openEditor();
  const { page } = editor.app;
  /** From the latest state back to the first, and forward again. "|" is a line's end. */
  async function expectStates(...lines: string[]): Promise<void> {
    const states = lines.map((line) => `<p>${line.replace("|", "</p><p>")}</p>`);
    for (const [key, expected] of [
      ["Control+z", states],
      ["Control+y", states.toReversed()],
    ] as const) {
      for (const [index, state] of expected.entries()) {
        if (index > 0) await editor.press(key);
        expect(await editor.html()).toBe(state);
      }
    }
  }

  await editor.fill("<p>|<br></p>");
  await editor.type("Fees are due");
  // A space belongs to the word after it, so undo leaves "Fees are" and not "Fees are " with a
  // space at the end.
  await expectStates("Fees are due", "Fees are", "Fees", "<br>");

  // The caret moves within a word, the kind of edit changes, and a line ends.
  await editor.fill("<p>|<br></p>");
  await editor.type("abcd");
  // The caret goes between "b" and "c", so "xy" makes "abxycd". Three Backspaces then remove "y",
  // "x" and "b" in one step, Enter splits "acd" after the "a", and "z" opens the second line.
  for (const key of ["ArrowLeft", "ArrowLeft"]) await editor.press(key);
  await editor.type("xy");
  for (const key of ["Backspace", "Backspace", "Backspace", "Enter"]) await editor.press(key);
  await editor.type("z");
  await expectStates("a|zcd", "a|cd", "acd", "abxycd", "abcd", "<br>");

  // After a change there is nothing to redo.
  await editor.press("Control+z");
  // The undo has left "a" and "cd". Typing here drops the step that could be redone, so Control+y
  // must do nothing.
  await editor.type("!");
  await editor.press("Control+y");
  expect(await editor.html()).toBe("<p>a</p><p>!cd</p>");

  // The caret comes back to the change, wherever it was moved.
  await editor.fill("<p>Top</p><p>|<br></p>");
  await editor.type("end");
  // The click puts the caret in the other paragraph. If undo and redo didn't move it back, the "!"
  // would land in "Top".
  await editor.content.getByText("Top").click();
  await editor.use("Undo");
  await editor.use("Redo");
  await editor.type("!");
  expect(await editor.html()).toBe("<p>Top</p><p>end!</p>");

  // An accent that is typed before its letter stays in its word.
  const session = await page.context().newCDPSession(page);
  await editor.fill("<p>|<br></p>");
  await editor.type("k");
  // A composition can't be made with plain key presses, so it is sent over the browser's debugging
  // protocol: first the accent alone, then the finished letter that replaces it.
  await session.send("Input.imeSetComposition", { text: "^", selectionStart: 1, selectionEnd: 1 });
  await session.send("Input.insertText", { text: "â" });
  await editor.type("r");
  expect(await editor.html()).toBe("<p>kâr</p>");
  // One undo empties the paragraph, which shows that the composition didn't split the word into
  // several steps.
  await editor.press("Control+z");
  expect(await editor.html()).toBe("<p><br></p>");
});

test("the undo steps of a huge table don't fill the memory", async () => {
  const editor = await openEditor();
  // A quarter of a million hidden elements make each stored state of the page very large, while
  // the visible text stays short.
  const cells = `<span hidden>${"<i></i>".repeat(250_000)}</span>`;
  await editor.fill(`<div>x|${cells}</div>${END}`);
  await editor.type("a b c d e f g");
  // Seven words make seven steps, but only the last three can be undone: "e", "f" and "g" go and
  // "a b c d" stays. The older steps have been given up to bound the memory.
  for (let presses = 0; presses < 7; presses += 1) await editor.press("Control+z");
  expect(await editor.content.textContent()).toBe("xa b c d");
});

test("Tab goes through a table's cells, and the keyboard can leave the page", async () => {
  const editor = await openEditor();
  const { page } = editor.app;
  const cells = () => editor.content.locator("td").allTextContents();
  await editor.use("Table", "2 × 2 table");
  // The Tab after "d" has no cell left to go to, so it leaves the table, and "below" goes into the
  // paragraph after it.
  for (const text of ["a", "b", "c", "d"]) {
    await editor.type(text);
    await editor.press("Tab");
  }
  await editor.type("below");
  expect(await editor.content.locator("> p").last().textContent()).toBe("below");
  // The two undos take back "below" and "d". The caret is then in the last cell again, so
  // Shift+Tab leads to the cell with "c".
  await editor.press("Control+z");
  await editor.press("Control+z");
  expect(await cells()).toEqual(["a", "b", "c", ""]);
  await editor.press("Shift+Tab");
  await editor.type("!");
  expect(await cells()).toEqual(["a", "b", "c!", ""]);

  const isInPage = () =>
    editor.content.evaluate((element) => element.contains(document.activeElement));
  // The limit of ten presses ends the loop if the focus never leaves, so the test fails instead of
  // hanging.
  for (let presses = 0; presses < 10 && (await isInPage()); presses += 1)
    await page.keyboard.press("Tab");
  expect(await isInPage()).toBe(false);
});

test("variables: typed ones convert, a company fills them, and a drop only moves", async () => {
  const editor = await openEditor();
  const { page } = editor.app;
  const values = () =>
    editor.content
      .locator("[data-value]")
      .evaluateAll((spans) => spans.map((span) => span.getAttribute("data-value")));
  // `toString` is a name that any object inherits. It must become a variable without a value, not
  // break the look-up.
  await editor.fill(`<p>${CITY} {{companyName}} {{toString}}|</p>`);
  await editor.content.click({ position: { x: 300, y: 300 } });
  await editor.type("!");
  expect(await editor.html()).toBe("<p>{city} {companyName} {toString}!</p>");
  await editor.use("Choose company", /Pennine Joinery/u);
  // The city is left out here, and only the two typed variables are compared. One undo then has to
  // restore all three values and the label of the company button.
  expect((await values()).slice(1)).toEqual(["Pennine Joinery Ltd", "No information"]);
  await editor.use("Undo");
  expect(await values()).toEqual(["Leeds", "No company selected", "No company selected"]);
  await editor.app.button("Choose company").waitFor();

  await editor.fill(`<p>${CITY} typed {{city}}</p><p>Here|</p>`);
  // The drop moves the one real variable. The typed "{{city}}" in the paragraph that it leaves
  // must not be converted along the way.
  await page.locator(".variable-highlight").dragTo(editor.content.getByText("Here"));
  expect(await editor.html()).toBe("<p> typed {{city}}</p><p>Here{city}</p>");
});

test("a card is added once, follows the card type, and is removed by its button", async () => {
  const editor = await openEditor();
  const { app } = editor;
  const card = editor.content.locator("> .company-card");
  // The button is matched by the word "company" alone, as its label changes once a company is
  // chosen. The dialog stays open after a type is picked, so Escape has to close it before the
  // page is used again.
  async function chooseType(name: string): Promise<void> {
    await editor.use(/company/iu, /Card type/u);
    await app.button(name).click();
    await editor.press("Escape");
    await app.page.getByRole("dialog").waitFor({ state: "hidden" });
  }
  await editor.fill("<p>Before|after</p>");
  await chooseType("Minimal card");
  await editor.use(/company/iu, /Pennine Joinery/u);
  await editor.use(/company/iu);
  // A company that isn't pressed is one other than Pennine Joinery. One card without that name
  // shows that the second choice replaced the card instead of adding another.
  await app.page.getByRole("dialog").locator("[aria-pressed=false]").first().click();
  await app.page.getByRole("dialog").waitFor({ state: "hidden" });
  expect(await card.allTextContents()).toEqual([expect.not.stringContaining("Pennine")]);
  await chooseType("Modern card");
  expect(await card.locator("h2").count()).toBe(1);
  await card.hover();
  await app.button("Remove card").click();
  // The card was put in at the caret and split the paragraph. Removing it doesn't join the halves
  // again, and leaves the empty paragraph that follows a card.
  expect(await editor.html()).toBe(`<p>Before</p>${END}<p>after</p>`);
});

test("a link is made, and changed without losing its text", async () => {
  const editor = await openEditor();
  const { app } = editor;
  // With nothing selected there is no text to link, so an address alone must not enable the
  // button.
  await editor.fill("<p>See |this</p>");
  await editor.use("Link");
  await app.enter({ "Web address": "example.com" });
  expect(await app.button("Add link").isDisabled()).toBe(true);
  // A click beside the dialog closes it.
  await app.page.mouse.click(10, 400);
  await app.page.getByRole("dialog").waitFor({ state: "detached" });

  // Only "new" is selected, yet the whole link has to change: its old address is offered in the
  // field, and all three words end up in the new link.
  await editor.fill('<p>See <a href="https://old.example">our «new» fees</a></p>');
  await editor.use("Link");
  expect(await app.field("Web address").inputValue()).toBe("https://old.example");
  await app.enter({ "Web address": "mailto:jo@example.com" });
  await editor.confirm("Add link");
  expect(await editor.content.locator('a[href="mailto:jo@example.com"]').allTextContents()).toEqual(
    ["our new fees"],
  );
  await editor.type(" today");
  // The space typed after the link can be a non-breaking one, so any white space is accepted.
  expect(await editor.content.textContent()).toMatch(/^See our new fees\stoday$/u);
});

test("an image of a kind that the server drops is refused, and resizing stops at 50 px", async () => {
  const editor = await openEditor();
  const { page } = editor.app;
  const chooser = page.locator("input[type=file]").first();
  await chooser.setInputFiles({
    name: "a.svg",
    mimeType: "image/svg+xml",
    buffer: Buffer.from("<svg/>"),
  });
  await editor.app.toast("Choose a PNG, JPEG, GIF or WebP image.");
  // A screenshot of the page is a handy real PNG, so no image file is needed.
  const buffer = await page.screenshot({ clip: { x: 0, y: 0, width: 60, height: 40 } });
  await chooser.setInputFiles({ name: "a.png", mimeType: "image/png", buffer });
  await page.locator(".resize-handle").hover();
  await page.mouse.down();
  // This is far left of the image, so the width would go below the limit if nothing stopped it.
  await page.mouse.move(10, 400);
  await page.mouse.up();
  const width = () => page.getByAltText("a.png").evaluate((image) => image.style.width);
  expect(await width()).toBe("50px");
  // The whole drag has to be one step: a single undo brings back the 300px that the image had when
  // it was inserted.
  await editor.press("Control+z");
  expect(await width()).toBe("300px");
});
