/** What a person does on many screens, and on the way into the app. */
import { MAILED_CODE, type PhoneLogin } from "@quorvex/server/test/testPhone";
import type { Locator, Page } from "playwright-core";
import { button, field, type PhoneApp, PIN, pressKeys, shown } from "./app.ts";

export const reaches = (page: Page, path: string) =>
  page.waitForURL((url) => url.pathname === path);

/** False if it has to be scrolled to. */
export const isInView = (text: Locator) =>
  text.evaluate((element) => {
    const { left, top } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(left + 2, top + 2));
  });

export async function signIn(page: Page, { email, password }: PhoneLogin): Promise<void> {
  await field(page, "Email").fill(email);
  await field(page, "Password").fill(password);
  await button(page, "Sign in").click();
}

export async function enterMailedCode(app: PhoneApp, page: Page, login: PhoneLogin): Promise<void> {
  await shown(page, "We sent a code to").waitFor();
  await pressKeys(page, await app.servers.phone(login).mailed());
}

export async function choosePin(page: Page, pin = PIN): Promise<void> {
  await field(page, "New PIN").fill(pin);
  await field(page, "Repeat PIN").fill(pin);
  await button(page, "Continue").click();
}

export async function finishFirstRun(page: Page): Promise<void> {
  await choosePin(page);
  await shown(page, "Know when you’re paid").waitFor();
  await button(page, "Continue").click();
}

export async function createAccount(page: Page, { email, password }: PhoneLogin): Promise<void> {
  await field(page, "Email").fill(email);
  await field(page, "Password").fill(password);
  await field(page, "Repeat password").fill(password);
  await page.getByRole("checkbox").click();
  await button(page, "Create account").click();
}

/** Presses `opener`, runs `choose` in the sheet that it opens, and waits until the sheet has closed. */
export async function inSheet(
  opener: Locator,
  choose: (sheet: Locator) => Promise<void>,
): Promise<void> {
  const sheet = opener.page().getByRole("dialog");
  await opener.click();
  // A sheet gets its role only when it has finished opening: until then it would count as closed.
  await sheet.waitFor();
  await choose(sheet);
  await sheet.waitFor({ state: "detached" });
}

/** The service gets the next `times` requests to these addresses, but their answers are lost. */
export const loseAnswers = (page: Page, address: string | RegExp, times = 1) =>
  page.route(address, (route) => route.fetch().then(() => route.abort()), { times });

const CODE_LABEL = "Code from your email";

/** Presses `opener`, which asks for a step-up, and returns the code that was mailed for it. */
export async function openStepUp(
  { system }: Pick<PhoneApp, "system">,
  opener: Locator,
  email: string,
): Promise<string> {
  // An earlier code can be unread, or be delivered a second time.
  const earlier = new Set(system.mail.messages().map(({ text }) => text));
  await opener.click();
  await opener.page().getByRole("dialog").getByLabel(CODE_LABEL).waitFor();
  for (;;) {
    const { text } = await system.mail.next(email);
    const code = MAILED_CODE.exec(text)?.[1];
    if (code && !earlier.has(text)) return code;
  }
}

/** Presses `opener`, and enters the password and the mailed code in the step-up sheet. */
export async function stepUp(
  app: Pick<PhoneApp, "system">,
  opener: Locator,
  { email, password }: PhoneLogin,
): Promise<void> {
  const code = await openStepUp(app, opener, email);
  const sheet = opener.page().getByRole("dialog");
  await sheet.getByLabel("Password", { exact: true }).fill(password);
  // The sixth digit sends the form.
  await sheet.getByLabel(CODE_LABEL).fill(code);
  await sheet.waitFor({ state: "detached" });
}
