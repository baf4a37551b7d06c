/** A keystroke in a 30-page document: in the editor, and in a bare editable element with the same HTML. */
import type { DocumentView } from "@quorvex/contracts/api/documents";
import { compared, median, type Report } from "@quorvex/server/bench/report";
import type { Page } from "playwright-core";
import { variableHtml } from "../test/documentEditor.ts";
import { withClient } from "./withClient.ts";

const CLAUSE = `<p>The bureau runs the payroll of ${variableHtml("companyName", "Pennine")} from the details that it is given, <b>reports each payment</b> to HMRC on or before payday, and keeps the records.</p>`;
/**
 * Enough to fill the 30 pages that the bench waits for below. Another length of clause needs
 * another number here.
 */
const CLAUSES = 650;
/**
 * 44 characters twice, so 88 keystrokes a round.
 */
const TYPED = "the quick brown fox jumps over the lazy dog ".repeat(2);
const ROUNDS = 7;

/** The main thread's CPU time a keystroke, including the timers that typing leaves behind. */
async function timeKeystrokes(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  // With thread ticks the durations count the CPU time of the thread, not the time on the clock,
  // so the pauses between keys cost nothing.
  await devTools.send("Performance.enable", { timeDomain: "threadTicks" });
  async function busySeconds(): Promise<number> {
    const { metrics } = await devTools.send("Performance.getMetrics");
    // A missing metric gives NaN, which carries through to the result, where a 0 would look like a
    // very fast editor.
    return metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN;
  }
  // Counted from 0, so this is paragraph 325, in the middle of the document, with as much text
  // after it as before.
  const paragraph = page.locator("[contenteditable=true] > p").nth(CLAUSES / 2);
  const textLength = async () => (await paragraph.textContent())?.length ?? 0;
  const lengthBefore = await textLength();
  await paragraph.click({ position: { x: 2, y: 5 } });
  // Lets the work that the click set off finish before the first reading.
  await page.waitForTimeout(1100);
  const before = await busySeconds();
  await page.keyboard.type(TYPED, { delay: 20 });
  // The second reading waits as well, so that work put off until typing stops is counted.
  await page.waitForTimeout(400);
  const busyMs = ((await busySeconds()) - before) * 1000;
  // Compared with the length at the start of this round, since the paragraph keeps the 88
  // characters of earlier rounds. A lost key would make the average too low.
  if ((await textLength()) !== lengthBefore + TYPED.length) throw new Error("keystrokes were lost");
  return busyMs / TYPED.length;
}

export default function bench(report: Report): Promise<void> {
  return withClient(async ({ browser, session, open }) => {
    const document = { title: "Handbook", html: CLAUSE.repeat(CLAUSES) };
    const { data } = await session.api.call<{ data: DocumentView }>("POST", "/documents", document);
    const app = await open();

    // The listener has to be in place before the Documents page opens. The list keeps growing, so
    // `hasEditor` can turn from false to true but not back.
    const scripts: string[] = [];
    app.page.on("request", (request) => scripts.push(request.url()));
    const hasEditor = () => scripts.some((url) => url.includes("DocumentEditorPage"));
    const { data: modules } = await session.api.call<{ data: { _id: string }[] }>(
      "GET",
      "/modules",
    );
    const preferences = modules.map(({ _id }) => ({ moduleId: _id, isActive: true }));
    await session.api.call("PUT", "/users/me/modules", { preferences });
    await app.goto("/documents");
    report("the Documents page loads the editor", hasEditor() ? "yes" : "no", {
      text: "no",
      isMet: !hasEditor(),
    });
    await app.goto(`/document-editor?id=${data._id}`);
    // Proves that the name looked for is right. Without this, a renamed script would make the "no"
    // above true for the wrong reason.
    if (!hasEditor()) throw new Error("the editor's script has another name");
    await app.page.getByText("30 pages").waitFor();

    // The same viewport and the HTML that the API returned, so that the two pages differ in the
    // editor and not in the content.
    const bare = await browser.newPage({ viewport: app.page.viewportSize() });
    await bare.setContent(
      `<style>p{margin:0}</style><div contenteditable="true" style="width:618px;font:14px/1.5 Arial;text-rendering:geometricPrecision">${data.html}</div>`,
    );
    const [inEditor, inBare]: [number[], number[]] = [[], []];
    // Taking turns spreads other load on the machine over both, and the text grows equally in
    // both.
    for (let round = 0; round < ROUNDS; round++) {
      inEditor.push(await timeKeystrokes(app.page));
      inBare.push(await timeKeystrokes(bare));
    }
    report(
      "a keystroke in 30 pages: a bare element, and the editor",
      ...compared(median(inBare), median(inEditor), 2),
    );
  });
}
