/** Drives the document editor. In test HTML, "«" and "»" mark the selection and "|" the caret. */
import type { ClientWindow } from "./window.ts";

/** Runs in the page. */
function fill(page: HTMLElement, html: string): void {
  // A caret is a selection whose ends meet: "Dear |you" becomes "Dear «»you". Only the first "|"
  // is replaced.
  page.innerHTML = html.replace("|", "«»");
  page.focus();
  // A new range lies at the very start of the document, so HTML without marks leaves the selection
  // outside the editor.
  const range = new Range();
  const walker = document.createTreeWalker(page, NodeFilter.SHOW_TEXT);
  const emptied: Text[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    // The start comes first, because setting it past the current end would drag the end along.
    // Deleting "«" also shifts the text before "»" is looked up: "a«bc»d" gives start 1, then
    // "abc»d" gives end 3, which selects "bc".
    for (const [mark, set] of [
      ["«", "setStart"],
      ["»", "setEnd"],
    ] as const) {
      const at = text.data.indexOf(mark);
      if (at < 0) continue;
      text.deleteData(at, 1);
      range[set](text, at);
    }
    if (!text.data) emptied.push(text);
  }
  // Text that held nothing but marks, as in `<p>|</p>`, would leave an empty node behind. It is
  // removed after the walk, since the walker can't go on from a node that was taken out, and the
  // range then moves to the parent by itself.
  for (const text of emptied) text.remove();
  // addRange does nothing while the selection already has a range, so the old one must go first.
  getSelection()?.removeAllRanges();
  getSelection()?.addRange(range);
}

/** Runs in the page. A variable is shortened to `{name}`, and the page's own buttons are left out. */
function read(page: HTMLElement): string {
  // Works on a copy, so that reading never changes the document being edited.
  const copy = page.cloneNode(true) as HTMLElement;
  for (const control of copy.querySelectorAll("button, .table-controls")) control.remove();
  for (const span of copy.querySelectorAll<HTMLElement>(".variable-highlight")) {
    // A variable with a style or with elements inside stays in full, so that a test can see its
    // formatting. An empty style attribute counts as none.
    const isPlain = !span.getAttribute("style") && span.childElementCount === 0;
    if (isPlain) span.replaceWith(`{${span.dataset["variable"]}}`);
  }
  return copy.innerHTML.replaceAll(' style=""', "");
}

/** Runs in the page. */
function selectWords(page: HTMLElement, words: string): void {
  // Looks in one text node at a time and takes the first match. Words that markup divides, as in
  // `due <b>monthly</b>`, are not found and end in the error below.
  const walker = document.createTreeWalker(page, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const at = (walker.currentNode as Text).data.indexOf(words);
    if (at < 0) continue;
    page.focus();
    getSelection()?.setBaseAndExtent(walker.currentNode, at, walker.currentNode, at + words.length);
    return;
  }
  throw new Error(`"${words}" is not on the page`);
}

/** Runs in the page. The system's clipboard is shared between tests, so the event is made here. */
function firePaste(page: HTMLElement, content: Record<string, string>): void {
  const clipboardData = new DataTransfer();
  for (const [type, text] of Object.entries(content)) clipboardData.setData(type, text);
  // Cancelable, so that a handler can call preventDefault. The browser inserts nothing for an
  // event made by script, so whatever appears comes from the editor's own handler. The event
  // doesn't bubble either.
  page.dispatchEvent(new ClipboardEvent("paste", { clipboardData, cancelable: true }));
}

export function variableHtml(name: string, value: string): string {
  // The name and value go in unescaped, so neither may contain a double quote. The name "city" is
  // shown as `{{city}}`, which `read` shortens to `{city}`.
  return `<span class="variable-highlight" data-variable="${name}" data-value="${value}" contenteditable="false" draggable="true">{{${name}}}</span>`;
}

export function editorOf(app: ClientWindow) {
  const { page } = app;
  const content = page.locator(".page-content");
  const toolbarButton = (name: string | RegExp) =>
    page.getByRole("group", { name: "Formatting" }).getByRole("button", { name, exact: true });
  return {
    content,
    // Playwright sends the function's source to the page, so the functions passed to evaluate here
    // can use only their arguments and the browser's globals, nothing from this module.
    fill: (html: string) => content.evaluate(fill, html),
    html: () => content.evaluate(read),
    select: (words: string) => content.evaluate(selectWords, words),
    paste: (html: string) => content.evaluate(firePaste, { "text/html": html }),
    pasteText: (text: string) => content.evaluate(firePaste, { "text/plain": text }),
    /** Types at the caret. "\n" is the Enter key. */
    async type(text: string): Promise<void> {
      await content.waitFor();
      await page.keyboard.type(text);
    },
    press: (key: string) => page.keyboard.press(key),
    /** Clicks a toolbar button and, if given, an entry of its menu. */
    async use(tool: string | RegExp, entry?: string | RegExp): Promise<void> {
      // A button's name may go on with a colon and its current value. "Font" therefore finds
      // "Font" and "Font: Arial" but not "Font size". The string becomes part of a pattern, so
      // special characters in it need escaping.
      await toolbarButton(
        typeof tool === "string" ? new RegExp(`^${tool}(:|$)`, "u") : tool,
      ).click();
      if (!entry) return;
      const menu = page.getByRole("dialog", { name: tool });
      await menu.getByRole("button", { name: entry, exact: true }).click();
      // Waits for the menu to go, so that the next step doesn't meet it still open.
      await menu.waitFor({ state: "hidden" });
    },
    /** Clicks a button that closes its dialog. */
    async confirm(name: string): Promise<void> {
      await app.button(name).click();
      await page.getByRole("dialog").waitFor({ state: "hidden" });
    },
  };
}

/**
 * Clipboard header lines stand before the markup, and the style sheet would hide the whole body if
 * it were applied. There are also fragment marks, `o:p` tags, unquoted attributes, an mso style
 * and a paragraph with nothing but a non-breaking space.
 */
export const WORD_PROCESSOR_HTML = `Version:0.9\r\nStartHTML:0000000105\r\nEndFragment:0000001250\r\n<html xmlns:o="urn:office"><head><style>p.BodyText{color:red} body{display:none}</style></head><body><!--StartFragment--><h2>Terms of business</h2><p class=BodyText style='margin:24pt 0 8px;mso-line-height-rule:exactly;font-family:"Times New Roman",serif'>Fees are <strong>due monthly</strong> and <em>reviewed each April</em>.<o:p></o:p></p><p class=BodyText><o:p>&nbsp;</o:p></p><ul><li>Payslips by email</li><li>Year-end forms</li></ul><table border=1 width="60%"><tr><th align=left>Service</th><td width=120>Included</td></tr></table><!--EndFragment--></body></html>`;
