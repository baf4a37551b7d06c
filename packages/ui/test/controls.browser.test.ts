/** The gallery in a real browser. Its screenshots are saved in `.screenshots/ui`. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { launchBrowser, openPage, type WatchedPage } from "@quorvex/test-kit/browser";
import { serveBuild } from "@quorvex/test-kit/serveBuild";
import { inspectStop, LOOKS } from "@quorvex/test-kit/tour";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import type { Browser, Locator, Page } from "playwright-core";
import { build } from "vite";
import { afterEach, beforeAll, beforeEach, expect, test } from "vitest";

/**
 * The browser and the address are set once and shared by the tests. `watched` and `page` are
 * replaced before each test, so no form state passes from one to the next.
 */
let browser: Browser;
let address: string;
let watched: WatchedPage;
let page: Page;

// Builds the gallery once into a temporary folder and serves the result. `emptyOutDir` is set
// explicitly because that folder lies outside `root`, where Vite doesn't empty it by default.
beforeAll(async () => {
  const outDir = await mkdtemp(join(tmpdir(), "quorvex-gallery-"));
  const root = join(import.meta.dirname, "gallery");
  await build({
    configFile: false,
    root,
    logLevel: "error",
    plugins: [react(), tailwindcss()],
    build: { outDir, emptyOutDir: true, minify: false },
  });
  const server = await serveBuild(root, outDir);
  address = server.origin;
  browser = await launchBrowser();
  // Vitest runs a function returned from `beforeAll` after the last test, so what was opened here
  // is also closed here.
  return () => Promise.all([browser.close(), server.close(), rm(outDir, { recursive: true })]);
});

beforeEach(async () => {
  watched = await openPage(browser);
  page = watched.page;
  await page.goto(address);
});

// A test that passed its own checks still fails if the page had problems. They are thrown only
// after the page is closed, so a failure doesn't leave it open.
afterEach(async () => {
  const problems = watched.takeProblems();
  await watched.close();
  if (problems.length > 0) throw new Error(problems.join("\n"));
});

/**
 * These helpers match names exactly. By default Playwright accepts part of a name, so "Delete"
 * would also fit "Delete pay run", and a locator that fits two elements makes an action throw.
 */
const field = (name: string) => page.getByRole("textbox", { name, exact: true });
const select = (name: string) => page.getByRole("combobox", { name, exact: true });
const button = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * The gallery's `pre` lists what was sent as a JSON array, oldest first, and `[]` before the first
 * save. This reads it once without waiting for a change, so poll it where the entry arrives later.
 */
const saved = async () => JSON.parse((await page.locator("pre").textContent()) ?? "") as object[];
/**
 * An input is named by its label. A button without a label falls back to its own text, which is
 * how "Edit" is found.
 */
const focusedName = () =>
  page.evaluate(() => {
    const focused = document.activeElement as HTMLInputElement;
    return focused.labels?.[0]?.textContent ?? focused.textContent;
  });

test.for(LOOKS)("the controls are accessible in the $theme theme", async (look) => {
  await page.goto(`${address}?${new URLSearchParams(look).toString()}`);
  await page.setViewportSize({ width: 1360, height: 1560 });
  const inspect = (name: string) => inspectStop(watched, { app: "ui", name, look });
  // Saving the empty form brings up its error messages, so the inspection covers them along with
  // the open list.
  await button("Save").click();
  await select("Frequency").click();
  expect(await inspect("controls")).toEqual([]);
  await page.keyboard.press("Escape");
  await select("Company").fill("2");
  // An open combobox hides the rest of the page from screen readers, and closes on Tab. axe can't know that.
  const whileOpen = await inspect("combobox");
  expect(whileOpen.filter((problem) => !problem.includes("aria-hidden-focus"))).toEqual([]);
  await page.keyboard.press("Escape");
  await page.setViewportSize({ width: 1000, height: 600 });
  await button("Delete").click();
  expect(await inspect("confirm")).toEqual([]);
});

test("a form focuses its first error, never sends unreadable text, and sends once", async () => {
  await button("Save").click();
  await expect.poll(focusedName).toBe("Name");
  await field("Name").fill("Ada");
  await field("Start date").fill("31/02/2026");
  await field("Start date").press("Enter");
  await page.getByText("Enter a real date").waitFor();
  await expect.poll(focusedName).toBe("Start date");
  // The form sent nothing, and the impossible date is still there as typed for the user to
  // correct.
  expect([await field("Start date").inputValue(), await saved()]).toEqual(["31/02/2026", []]);

  // From here the input is readable but untidy: a date with dots and no leading zeros, day first,
  // an amount with a currency sign and a space, and "y 17", which matches the middle of "Company
  // 17".
  await field("Start date").fill("1.5.2026");
  await field("Salary").pressSequentially("£ 31,800.5");
  await select("Company").fill("y 17");
  await page.getByRole("option", { name: "Company 17" }).click();
  await page.getByLabel("P45").setInputFiles({ name: "a.pdf", mimeType: "", buffer: Buffer.of(1) });
  // `toMatchObject` also compares the length of an array, so a second entry from the double click
  // would fail the check below.
  await button("Save").dblclick();
  expect(await saved()).toMatchObject([
    { name: "Ada", salary: 31_800.5, start: "2026-05-01", company: "c17", note: "a.pdf" },
  ]);
  // The amount is reformatted once the field is left: "31,800.5" gains its second decimal.
  expect(await field("Salary").inputValue()).toBe("31,800.50");
});

// The help button comes just before its field in the tab order. Each key pressed on it also moves
// the focus into the field, so every step starts with Shift+Tab to get back to the button.
test("what is typed, pasted or deleted on a field's help reaches the field", async () => {
  const help = page.getByRole("button", { name: "More information" });
  await help.first().focus();
  await page.keyboard.type("Ada");
  expect(await field("Name").inputValue()).toBe("Ada");
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Control+c");
  // The text is selected, as after Tab, so the next one replaces it.
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.type("Bea");
  expect(await field("Name").inputValue()).toBe("Bea");
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Control+v");
  expect(await field("Name").inputValue()).toBe("Ada");
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Delete");
  expect(await field("Name").inputValue()).toBe("");

  // The second help belongs to a select, where a letter picks the option that starts with it: "p"
  // gives "Paid weekly". Enter is not passed on, because it has to open the help itself.
  await help.nth(1).focus();
  await page.keyboard.press("p");
  await select("Frequency").getByText("Paid weekly").waitFor();
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Enter");
  await page.getByText("How often they are paid.").waitFor();
});

test("a dialog submits only its own form, stays while busy, and gives the focus back", async () => {
  // A name is all the outer form needs to be valid. If the dialog's submit reached that form as
  // well, it would add a second entry to `saved`.
  await field("Name").fill("Ada");
  await button("Edit").click();
  await expect.poll(focusedName).toBe("New rate");
  await select("New client").click();
  await page.getByRole("option", { name: "Company 3", exact: true }).click();
  await button("Apply").click();
  // The save is still pending, because the gallery waits for an "answer" event. Until then Escape
  // must do nothing and Cancel must be disabled.
  await page.keyboard.press("Escape");
  expect(await button("Cancel").isDisabled()).toBe(true);
  expect(await saved()).toEqual([{ dialog: true }]);
  expect(await page.getByRole("dialog").isVisible()).toBe(true);

  await page.evaluate(() => dispatchEvent(new Event("answer")));
  await button("Cancel").click();
  await expect.poll(focusedName).toBe("Edit");
});

// The first half closes the dialog without a question: once untouched, and once after a "7" was
// typed and deleted again. What counts is whether the values differ, not whether a key was
// pressed.
test("a dialog asks before Escape or a click beside it throws away a change, and only then", async () => {
  const dialog = page.getByRole("dialog", { name: "Edit the rate" });
  const rate = field("New rate");
  const escape = () => page.keyboard.press("Escape");
  const clickBeside = () => page.mouse.click(5, 5);
  async function openDialog() {
    await button("Edit").click();
    await expect.poll(focusedName).toBe("New rate");
  }

  await openDialog();
  await clickBeside();
  await dialog.waitFor({ state: "detached" });
  await openDialog();
  await rate.press("End");
  await rate.pressSequentially("7");
  await rate.press("Backspace");
  await escape();
  await dialog.waitFor({ state: "detached" });

  async function choose() {
    await select("New client").click();
    await page.getByRole("option", { name: "Company 3", exact: true }).click();
  }
  // Each kind of change is paired with a way to close: a number, text with words in it, and a
  // choice from a list. All three must bring up the question.
  const losses: [change: () => Promise<void>, close: () => Promise<void>][] = [
    [() => rate.fill("7"), clickBeside],
    [() => rate.fill("7 or so"), escape],
    [choose, escape],
  ];
  for (const [change, close] of losses) {
    await openDialog();
    await change();
    await close();
    await button("Keep editing").click();
    expect(await dialog.isVisible()).toBe(true);
    // Closing again after "Keep editing" must ask again, which shows that the change survived the
    // first answer.
    await close();
    await button("Close without saving").click();
    await dialog.waitFor({ state: "detached" });
  }
});

test("a draft asks before it is lost, and is taken once the form around it is saved", async () => {
  await button("Edit").click();
  // Ends the pending save. With "failed" as its detail the save fails, and without a detail it
  // succeeds.
  const answer = (detail?: string) =>
    page.evaluate((text) => dispatchEvent(new CustomEvent("answer", { detail: text })), detail);
  await field("Top-up").fill("5");
  for (const close of [() => page.keyboard.press("Escape"), () => button("Cancel").click()]) {
    await close();
    await button("Keep editing").click();
  }
  await button("Apply").click();
  await answer("failed");
  await expect.poll(() => button("Apply").isEnabled()).toBe(true);
  // The failed attempt was sent, but the top-up wasn't taken: there is no `topUp` entry yet, so
  // the draft isn't lost with the failure.
  expect(await saved()).toEqual([{ dialog: true }]);
  await button("Apply").click();
  await answer();
  // The second attempt adds another `dialog` entry, and only then comes the draft. The order
  // matters: the top-up must follow the successful save.
  await expect.poll(saved).toEqual([{ dialog: true }, { dialog: true }, { topUp: 5 }]);

  await field("Top-up").fill("7");
  // Once its own button has taken the draft, nothing is left to lose, so Escape closes the dialog
  // without a question.
  await button("Use the top-up").click();
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect((await saved()).at(-1)).toEqual({ topUp: 7 });
});

test("a name typed in full is chosen when the field is left, and other text stops the form", async () => {
  const company = select("Company");
  await field("Name").fill("Ada");
  // Case, doubled spaces and a trailing space are ignored when the text is compared with the
  // names, and leaving the field writes the name in its proper form.
  await company.fill("company  17 ");
  await company.press("Tab");
  expect(await company.inputValue()).toBe("Company 17");
  // Enter takes it too, though an earlier name ends with the same words.
  await company.fill("company 7");
  await page.getByRole("option", { name: "A Company 7" }).waitFor();
  await company.press("Enter");
  expect(await company.inputValue()).toBe("Company 7");
  await company.click();
  await page.keyboard.type("Company 99");
  await page.keyboard.press("Tab");
  await page.getByText("Choose one from the list").waitFor();
  await button("Save").click();
  await expect.poll(focusedName).toBe("Company");
  expect([await company.inputValue(), await saved()]).toEqual(["Company 99", []]);
  // Escape clears text that matches nothing. The field is then empty, which is allowed, so the
  // same Save that was stopped before now goes through.
  await company.press("Escape");
  expect(await company.inputValue()).toBe("");
  await button("Save").click();
  expect(await saved()).toMatchObject([{ company: "" }]);
});

test("a question resolves with the answer, and the wait dialog can't be closed", async () => {
  await button("Delete").click();
  await button("Cancel").click();
  await page.getByText("Nothing was changed.").waitFor();
  await button("Delete").click();
  await button("Delete pay run").click();
  await page.getByText("Deleted", { exact: true }).waitFor();
  await page.getByText("Deleted", { exact: true }).waitFor({ state: "detached" });

  await button("Wait").click();
  await page.keyboard.press("Escape");
  await page.mouse.click(5, 5);
  expect(await page.getByRole("dialog", { name: "Loading..." }).isVisible()).toBe(true);
});

// Playwright's own click and key press would leave time for the focus to move, so both events are
// sent from inside the page in a single call. `click()` from script doesn't move the focus, so
// Escape starts in the dialog beneath. `includeHidden` is needed because the open dialog hides the
// Delete button from the accessibility tree.
test("Escape declines a question that hasn't got the focus yet, and the dialog beneath stays", async () => {
  await button("Edit").click();
  await expect.poll(focusedName).toBe("New rate");
  // In one task, before the question can take the focus.
  await page.getByRole("button", { name: "Delete", includeHidden: true }).evaluate((remove) => {
    (remove as HTMLElement).click();
    const escape = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(escape);
  });
  await page.getByText("Nothing was changed.").waitFor();
  expect(await page.getByRole("dialog", { name: "Edit the rate" }).isVisible()).toBe(true);
});

test("only a list that scrolls shows the scroll hint, until it is scrolled", async () => {
  const hint = page.locator("[data-scroll-hint]:visible");
  await select("Frequency").click();
  await page.getByRole("option", { name: "Paid weekly" }).waitFor();
  expect(await hint.count()).toBe(0);
  await page.keyboard.press("Escape");
  await select("Client").click();
  await hint.waitFor();
  await page.getByRole("listbox", { name: "Client" }).evaluate((list) => list.scrollBy(0, 50));
  await hint.waitFor({ state: "detached" });
});

test("a help bubble and a list stay at their trigger on a scrolled page", async () => {
  async function expectTogether(trigger: Locator, popup: Locator) {
    // The vertical space between the two boxes, whichever is on top. A trigger at 100 that is 20
    // high and a popup at 124 that is 60 high give max(-84, 4) = 4. An overlap gives a negative
    // number. `Infinity` keeps the poll going while one of them has no box.
    const gap = async () => {
      const [one, other] = await Promise.all([trigger.boundingBox(), popup.boundingBox()]);
      if (!one || !other) return Infinity;
      return Math.max(one.y - other.y - other.height, other.y - one.y - one.height);
    };
    await trigger.evaluate((element) => element.scrollIntoView({ block: "center" }));
    await trigger.click();
    // Makes sure that the page really has scrolled, since otherwise the test would prove nothing.
    // The low viewport set below leaves it room to do so.
    expect(await page.evaluate(() => scrollY)).toBeGreaterThan(50);
    await expect.poll(gap).toBeLessThan(16);
    // Scrolls while the popup is open, which must then follow its trigger.
    await page.evaluate(() => scrollBy(0, -40));
    await expect.poll(gap).toBeLessThan(16);
    await page.keyboard.press("Escape");
    await popup.waitFor({ state: "hidden" });
  }
  await page.setViewportSize({ width: 1000, height: 300 });
  await expectTogether(
    page.getByRole("table", { name: "Paged" }).getByLabel("More information").first(),
    page.getByRole("dialog", { name: "More information" }),
  );
  await expectTogether(select("Frequency"), page.getByRole("listbox", { name: "Frequency" }));
});

test("a table sorts, pages and selects; a row's own controls don't open the row", async () => {
  const table = page.getByRole("table", { name: "Paged" });
  // The help bubble, the menu and the checkbox are all used before any row is clicked. Had one of
  // those clicks reached the first row, "Opened Person 1" would be on the page, which the count of
  // 0 rules out.
  await table.getByRole("button", { name: "More information" }).first().click();
  await page.getByRole("dialog", { name: "More information" }).click();
  await page.keyboard.press("Escape");
  await table.getByRole("button", { name: "Actions for Person 1" }).click();
  await page.getByRole("menuitem", { name: "Rename" }).click();
  await table.getByLabel("Select all").check();
  await page.getByText("2000 selected").waitFor();
  await table.getByText("£1,502.00").click();
  await page.getByText("Opened Person 3").waitFor();
  expect(await page.getByText("Opened Person 1").count()).toBe(0);

  // The second click reverses the order. With four rows to a page, the first page then holds 2000
  // to 1997 and the next one starts at 1996.
  await table.getByRole("button", { name: "Pay", exact: true }).dblclick();
  await button("Next page").click();
  await table.getByLabel("Select Person 1996").waitFor();
  await page.getByText("Showing 5–8 of 2000").waitFor();
  // The search leaves a single match while the second page is showing, so the table has to go back
  // to a page that exists.
  await page.getByRole("searchbox").fill("Person 2000");
  await table.getByLabel("Select Person 2000").waitFor();
});

test.for([
  ["table", "Virtual", "row"],
  ["list", "List", "listitem"],
] as const)("a virtual %s renders a few of its 2,000 rows", async ([role, name, rowRole]) => {
  const view = page.getByRole(role, { name });
  await view.getByText("Person 3", { exact: false }).first().waitFor();
  // The scroll is repeated inside the poll because the height of a virtual list is partly an
  // estimate. It can grow as rows are measured, and one jump could stop short of the last row.
  await expect
    .poll(async () => {
      await view.evaluate((element) => element.parentElement?.scrollTo(0, 1e6));
      return view.getByText("Person 2000").count();
    })
    .toBe(1);
  expect(await view.getByRole(rowRole).count()).toBeLessThan(40);
});
