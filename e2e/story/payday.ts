/** From the owner's hours to a pay run that HMRC has accepted. */
import type { Page } from "playwright-core";
import { pick } from "../../apps/desktop/test/library.ts";
import { sendReviewedRun } from "../../apps/desktop/test/payRun.ts";
import type { ClientWindow } from "../../apps/desktop/test/window.ts";
import { button, shown } from "../../apps/phone/test/app.ts";
import { EMPLOYEE, LEAVER, type Month, OCTOBER_HOURS, type Totals } from "./cast.ts";
import { openCompany, openTab, penceBeside, sees } from "./screens.ts";

/**
 * Carries a month's pay run from hours typed on the owner's phone to a submission that HMRC
 * accepts. In the desktop wizard each step continues on the screen where the last one stopped, and
 * `startRun` and `takeHoursFromPhone` leave the following "Next" to the caller, while
 * `reviewAndSend` presses its own. After a rejection, `mendAndResend` corrects the address and
 * submits again. REJECTION is what the test makes HMRC answer, and MENDED_ADDRESS is what it then
 * looks for in the FPS.
 */
export const REJECTION = { number: "7829", text: "The address is incomplete" };
export const MENDED_ADDRESS = "8a Moor Road";

export async function enterHours(page: Page): Promise<void> {
  await openTab(page, "Employees");
  await shown(page, EMPLOYEE.name).click();
  await button(page, "Enter hours").click();
  await sees(page, `${EMPLOYEE.name} · Monthly`);
  // The keypad is pressed one character at a time: "7.5" would become 7, Decimal point, 5.
  for (const key of OCTOBER_HOURS) await button(page, key === "." ? "Decimal point" : key).click();
  await button(page, "Save").click();
  await sees(page, `${OCTOBER_HOURS} hours for this month.`);
  await button(page, "Done").click();
  await button(page, "Back").click();
}

export async function markLeaver(app: ClientWindow): Promise<void> {
  await openCompany(app, "Employees");
  await pick(app, `Actions for ${LEAVER.name}`, "Mark as leaver");
  await app.enter({ "Leaving date": "30/10/2026" });
  await app.choose("Reason for leaving", "Resignation");
  await app.button("Mark as leaver").click();
  await app.toast("Marked as a leaver");
}

export async function startRun(app: ClientWindow): Promise<void> {
  await openCompany(app, "Payroll");
  await app.page.getByText("New pay run").click();
  await app.button("Select all").click();
}

export async function takeHoursFromPhone(app: ClientWindow): Promise<void> {
  await app.button("Use these hours").click();
  await app.button("Add to the pay run").click();
}

export async function markFinalPayment(app: ClientWindow): Promise<void> {
  await app.button(LEAVER.name).click();
  await app.field(/^This is the final payment/u).check();
}

/** Returns the totals that the review showed. */
export async function reviewAndSend(app: ClientWindow): Promise<Totals> {
  await app.button("Next").click();
  await app.button("Send to HMRC").waitFor();
  // The amounts are read once the screen has settled, and before sending, which leaves the review.
  await app.settle();
  const total = (label: string) =>
    penceBeside(app.page.getByRole("term").getByText(label, { exact: true }));
  const totals = { netPence: await total("Net pay"), hmrcPence: await total("PAYE and NI") };
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  return totals;
}

export async function mendAndResend(app: ClientWindow): Promise<void> {
  await app.button("Edit an employee").click();
  await app.choose("Employee", EMPLOYEE.name);
  await app.enter({ Address: MENDED_ADDRESS });
  await app.button("Finish").click();
  await app.toast("FPS is valid");
  await app.button("Send to HMRC").click();
}

/**
 * Gives a locator without waiting, so the caller has to call `waitFor`. The row must start with
 * the pay date and have "Accepted" after it, so another month's run doesn't match.
 */
export const acceptedRun = (app: ClientWindow, { payDate }: Month) =>
  app.page.getByRole("row", { name: new RegExp(`^${payDate}.*Accepted`, "u") });
