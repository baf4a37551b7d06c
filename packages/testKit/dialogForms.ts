/** Checks that a dialog asks before a change in it is lost, and only then. */
import type { Locator, Page } from "playwright-core";

/** Clicks the first of them that isn't disabled. False if there is none. */
async function clickFirst(controls: Locator): Promise<boolean> {
  const control = controls.and(controls.page().locator(":enabled, [tabindex='0']")).first();
  if (!(await control.isVisible())) return false;
  await control.click();
  return true;
}

const TEXTS =
  "input:is([type=text], [type=email], [type=tel], [type=password], :not([type])), textarea";

const firstText = (form: Locator) =>
  form
    .locator(TEXTS)
    .and(form.page().locator(":enabled:not([readonly], [role=combobox], [aria-hidden]):visible"))
    .first();

/** Types a character and deletes it again. False if the form then still counts as changed. */
async function forgetsTextPutBack(form: Locator): Promise<boolean> {
  const field = firstText(form);
  if (!(await field.isVisible())) return true;
  const before = await field.inputValue();
  await field.press("End");
  await field.pressSequentially("7");
  if ((await field.inputValue()) === before) return true;
  await field.press("Backspace");
  if ((await field.inputValue()) !== before) return true;
  const unchanged = form.and(form.page().locator("[data-changed=false]"));
  return unchanged.waitFor({ timeout: 5_000 }).then(
    () => true,
    () => false,
  );
}

const LOST_VALUES = "[data-changed=true], [data-unreadable]";

/**
 * Types in each field of a dialog, and deletes it again. Gives the fields that keep their text to themselves: neither
 * the form nor a `Draft` counts it, so it would be lost without a question.
 */
async function fieldsKeptApart(dialog: Locator): Promise<string[]> {
  const page = dialog.page();
  const fields = dialog
    .locator(TEXTS)
    .and(
      page.locator(
        ":enabled:not([readonly], [role=combobox], [aria-hidden], [type=search]):visible",
      ),
    );
  const apart: string[] = [];
  for (const field of await fields.all()) {
    const before = await field.inputValue();
    await field.press("End");
    await field.pressSequentially("7");
    if ((await field.inputValue()) === before) continue;
    const isCounted = await dialog
      .locator(LOST_VALUES)
      .first()
      .waitFor({ state: "attached", timeout: 2_000 })
      .then(
        () => true,
        () => false,
      );
    if (!isCounted)
      apart.push(
        await field.evaluate((box) => (box as HTMLInputElement).labels?.[0]?.textContent ?? ""),
      );
    await field.fill(before);
  }
  return apart;
}

/** Changes one choice, or else a text. False if the form has nothing to change. */
async function changeSomething(form: Locator): Promise<boolean> {
  const page = form.page();
  if (await clickFirst(form.getByRole("radio", { checked: false }))) return true;
  for (const list of await form.locator("button[role=combobox]:enabled").all()) {
    await list.click();
    await page.getByRole("option").first().waitFor();
    const others = page.getByRole("option", { selected: false, disabled: false });
    if ((await others.count()) > 0) {
      await others.first().click();
      return true;
    }
    await page.keyboard.press("Escape");
    await page.getByRole("listbox").waitFor({ state: "hidden" });
  }
  if (await clickFirst(form.getByRole("checkbox", { checked: false }))) return true;
  const field = firstText(form);
  if (!(await field.isVisible())) return false;
  await field.press("End");
  await field.pressSequentially("7");
  return true;
}

/** Changes something in the topmost dialog, if it has a form, and clicks beside the dialog. For a page in English. */
export async function lostChange(page: Page): Promise<string[]> {
  const form = page
    .locator("[data-dialog]")
    .last()
    .locator("form:not([data-changed=never]):visible");
  if (!(await form.first().isVisible())) return [];
  const isChanged = (await form.and(page.locator("[data-changed=true]")).count()) > 0;
  if (!isChanged && !(await forgetsTextPutBack(form.first())))
    return [
      "a text that was typed and deleted again counts as a change: see `isChanged` of `Dialog`",
    ];
  const apart = isChanged ? [] : await fieldsKeptApart(page.locator("[data-dialog]").last());
  if (apart.length > 0)
    return [`no form knows of what is typed in: ${apart.join(", ")}. See \`Draft\``];
  if (!isChanged && !(await changeSomething(form.first()))) return [];
  await page.mouse.click(5, 300);
  const isAsked = await page
    .getByRole("button", { name: "Close without saving" })
    .waitFor({ timeout: 5_000 })
    .then(
      () => true,
      () => false,
    );
  return isAsked
    ? []
    : ["a stray click loses a change in this dialog: see `isChanged` of `Dialog`"];
}
